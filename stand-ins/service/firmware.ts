import { randomBytes } from 'node:crypto';
import { makeImage } from '../keyboard/firmware/image';
import type { ServiceCall } from './calls';

interface Release {
  minor: number;
  created_at: string;
  explain: string;
}

const MAJOR = 1;
const IMAGE_SIZE = 72_857;
const MODELS = ['12913', '12700'];

/** The newest first. The virtual keyboards come with 1.05. */
const releases: readonly Release[] = ([
  [10, 'The keyboard wakes up faster.\nFixed: the Fn layer was lost after waking from sleep.'],
  [9, 'Smoother colours at low brightness.'],
  [8, 'Fixed: a macro that ends with a pause no longer repeats its last key.'],
  [7, 'Less power in standby.\nThe sleep timers keep their values when the cable is pulled.'],
  [6, 'Fixed: two keys pressed at the same moment could arrive in the wrong order.'],
  [5, 'More accurate key travel after calibration.'],
  [4, 'New light effect: ripple.'],
  [3, 'Fixed: the Windows key stayed locked after a restart.'],
  [2, 'Faster change between profiles.'],
  [1, 'Better battery reading.'],
  [0, 'First release.'],
] as const).map(([minor, explain]) => ({
  minor,
  explain,
  created_at: new Date(Date.UTC(2025, minor, 12, 8)).toISOString(),
}));

const versionOf = ({ minor }: Release) => `${MAJOR}.${String(minor).padStart(2, '0')}`;

interface FirmwareReply {
  type: string;
  data: Buffer;
}

const json = (data: unknown, status = 0): FirmwareReply => ({
  type: 'application/json',
  data: Buffer.from(JSON.stringify({ status, data, msg: status ? 'unknown product' : '' })),
});

/**
 * The device service: what there is for each keyboard, with made-up images. Its path is new in every run and known to
 * that run's page alone, which reaches no real keyboard: none may ever get such an image.
 */
export class FirmwareShelf {
  readonly path = `/${randomBytes(12).toString('hex')}/api`;

  /** Nothing for a call that is meant for another part of the service. */
  answer(pathname: string, { address, body }: Pick<ServiceCall, 'address' | 'body'>): FirmwareReply | null {
    if (!pathname.startsWith(`${this.path}/`)) return null;
    const call = pathname.slice(this.path.length + 1);
    const { pid, version, page = 0, limit = 10 } = body;
    const [, productId, minor] = /^images\/(\d+)-(\d+)$/.exec(call) ?? [];
    if (productId) {
      const image = makeImage({ productId: Number(productId), major: MAJOR, minor: Number(minor) }, IMAGE_SIZE);
      return { type: 'application/octet-stream', data: Buffer.from(image) };
    }
    if (!MODELS.includes(String(pid))) return json(null, 1);
    if (call === 'device/historyVersion') {
      const [from, count] = [Number(page) * Number(limit), Number(limit)];
      const list = releases.slice(from, from + count).map((release) => ({ ...release, version: versionOf(release) }));
      return json({ list, totalData: releases.length });
    }
    const [newest] = releases;
    if (call !== 'device/upgrade' || !newest) return null;
    if (version === versionOf(newest)) return json({});
    const url = `${address}${this.path}/images/${String(pid)}-${newest.minor}`;
    return json({ url, version: versionOf(newest), explain: newest.explain });
  }
}
