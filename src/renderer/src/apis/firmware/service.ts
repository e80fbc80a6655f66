import { getZentioBaseUrl } from '@/apis/service/addresses';
import { isObject, parseJson } from '@/lib/json';

/** In milliseconds. */
const serviceLimit = { ms: 10_000 };

/** The `data` of an answer. Fails also for what only looks like one: during maintenance a page may come with status 200. */
export async function zentioPost(path: string, body: unknown): Promise<unknown> {
  const base = getZentioBaseUrl();
  if (!base) throw new Error('The device service has no address');
  const response = await fetch(`${base}/${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(serviceLimit.ms),
  });
  if (!response.ok) throw new Error(`The device service answered with status ${response.status}`);
  const reply = parseJson(await response.text());
  if (!isObject(reply) || !('status' in reply)) throw new Error('The device service answered with something else');
  if (reply.status === 0) return reply.data;
  throw new Error(String(reply.msg || '请求失败'));
}

const fieldsOf = (value: unknown) => (isObject(value) ? value : {});
const text = (value: unknown) => (typeof value === 'string' ? value : '');

interface UpgradeQuery {
  /** The product id in decimal digits. */
  pid: string;
  /** What is installed; "0" asks for the newest firmware whatever that is. */
  version: string;
  type: 1;
}

interface UpgradeOffer {
  /** Where the image is; empty when nothing is offered. */
  url: string;
  version: string;
  explain: string;
}

export async function fetchDeviceUpgradeInfo(body: UpgradeQuery): Promise<UpgradeOffer> {
  const { url, version, explain } = fieldsOf(await zentioPost('device/upgrade', body));
  return { url: text(url), version: text(version), explain: text(explain) };
}

interface HistoryQuery {
  pid: string;
  type: 1;
  /** Counted from 0. */
  page: number;
  limit: number;
}

export interface FirmwareRelease {
  version: string;
  created_at: string;
  explain: string;
}

interface HistoryPage {
  list: FirmwareRelease[];
  /** Of all pages. */
  totalData: number;
}

/** Fails for a release without a version: nobody could say whether it is newer. */
export async function fetchDeviceHistoryVersions(body: HistoryQuery): Promise<HistoryPage> {
  const { list, totalData } = fieldsOf(await zentioPost('device/historyVersion', body));
  return {
    list: (Array.isArray(list) ? list : []).map((entry) => {
      const { version, created_at, explain } = fieldsOf(entry);
      if (typeof version !== 'string') throw new Error('The device service names a release without its version');
      return { version, created_at: text(created_at), explain: text(explain) };
    }),
    totalData: typeof totalData === 'number' ? totalData : 0,
  };
}
