/*
 * Measures live light in two ways. First it times single packets in this process, through the pump
 * and the service and then straight on the handle of a virtual keyboard. Then it lets the page of
 * a running program play frames and counts how many the keyboard shows whole, beside a bare loop
 * of the same length. Both bare figures come from the same exchange, which differs only in when it
 * is told to stop.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { FramePump } from '../../src/main/light/FramePump';
import { HIDService } from '../../src/main/hid/HIDService';
import { KeyboardRack, type VirtualKeyboard } from '../../stand-ins/keyboard';
import { request } from '../../stand-ins/keyboard/host.fixture';
import { startApp } from '../harness';
import { median, type Report } from './report';

const LIGHTS = 87;
const CHUNK = 24;
/**
 * 87 lights take 261 bytes: ten packets of 24 and an eleventh with the remaining 21.
 */
const PACKETS = Math.ceil((3 * LIGHTS) / CHUNK);
const TURNS = 9;
const FRAMES = 60;
/** As a keyboard on a cable. */
const ANSWER = 2;
const WATCHED = 8000;
const TICK = 16;

const frame = (level: number) => new Array<number>(3 * LIGHTS).fill(level);

/** Live light beside the same packets sent and answered without the program. */
export default async function liveLight(report: Report): Promise<void> {
  const print = console.log;
  // The figures still appear, since the report writes to stdout itself.
  console.log = () => {};
  try {
    for (const count of [1, 4]) await reportPackets(report, count);
  } finally {
    console.log = print;
  }
  await reportFrames(report);
}

async function reportPackets(report: Report, count: number): Promise<void> {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let turn = 0; turn < TURNS; turn++) {
    // Both ways take turns, so a slow spell of the machine does not fall on one of them alone.
    times.ours.push(await timeAPacket(count, pumped));
    times.bare.push(await timeAPacket(count, exchanged));
  }
  const what = `a packet of live light, ${count === 1 ? 'one keyboard' : `${count} keyboards`}`;
  report({
    what,
    ours: median(times.ours),
    bare: median(times.bare),
    unit: 'ms',
    added: true,
    budget: 'at most 0.2 more',
  });
}

type Send = (rack: KeyboardRack, keyboards: VirtualKeyboard[], frames: number) => Promise<void>;

async function timeAPacket(count: number, send: Send): Promise<number> {
  const rack = new KeyboardRack();
  const keyboards = Array.from({ length: count }, () => rack.plugIn({ productId: 12924, timing: { answer: 0 } }));
  const start = performance.now();
  await send(rack, keyboards, FRAMES);
  // The time is shared out over the packets of all keyboards: 660 for one, 2640 for four. Opening
  // the devices is part of it on both sides.
  return (performance.now() - start) / (count * FRAMES * PACKETS);
}

async function pumped(rack: KeyboardRack, keyboards: VirtualKeyboard[], frames: number): Promise<void> {
  const service = new HIDService(rack.facility, () => {});
  const pump = new FramePump();
  pump.setHIDService(service);
  await Promise.all(keyboards.map(async (keyboard) => {
    const path = keyboard.path('command');
    await service.openDevice(path);
    pump.addDevice({ deviceId: path, path, dataLength: CHUNK + 7, maxIndex: 3 * LIGHTS, keyPositions: [] });
    for (let at = 1; at <= frames; at++) {
      pump.syncLightData(frame(at), path);
      // The division above counts each frame as sent, so it relies on this wait lasting until the
      // frame is out.
      await pump.pauseDeviceSync(path);
      pump.resumeDeviceSync(path);
    }
  }));
  await service.dispose();
}

async function exchanged(rack: KeyboardRack, keyboards: VirtualKeyboard[], frames: number): Promise<void> {
  await Promise.all(keyboards.map((keyboard) => exchange(rack, keyboard, (at) => at < frames)));
}

/** Whole frames, packet after packet, as long as it shall go on. */
async function exchange(
  rack: KeyboardRack,
  keyboard: VirtualKeyboard,
  goesOn: (frame: number) => boolean,
): Promise<void> {
  const handle = await rack.facility.open(keyboard.path('command'));
  // The handler is registered once and calls whatever stands here, so each packet can put in its
  // own resolve.
  let answered = () => {};
  handle.onData(() => answered());
  const packets = Array.from({ length: PACKETS }, (_, at) => {
    const colours = frame(1).slice(at * CHUNK, (at + 1) * CHUNK);
    return [...Buffer.from(request(0x1d, at * CHUNK, colours.length, colours).replaceAll(' ', ''), 'hex')];
  });
  for (let at = 0; goesOn(at); at++) {
    for (const packet of packets) {
      // The promise is made before the write: an answer that came during the write would otherwise
      // go to the packet before, and the loop would wait for ever.
      const answer = new Promise<void>((resolve) => {
        answered = resolve;
      });
      await handle.write(packet);
      await answer;
    }
  }
  await handle.close();
}

/** The page hands over a frame every 16 ms; a keyboard shows what its answers allow. */
async function reportFrames(report: Report): Promise<void> {
  const app = await startApp({ route: '/light-sync/music' });
  try {
    const keyboard = await app.plugIn({ productId: 12924, timing: { answer: ANSWER } });
    const connected = () => app.page.evaluate(async () => (await window.hidBridge!.getOpenedDevices()).length > 0);
    // Frames played before the program has opened the keyboard would find no device.
    while (!await connected()) await wait(100);
    await wait(1000);
    const before = await keyboard.light();
    const last = await app.page.evaluate(playFrames, {
      watched: WATCHED,
      tick: TICK,
      length: 3 * LIGHTS,
      dataLength: CHUNK + 7,
    });
    // Counted before the wait, so that frames arriving late do not raise the rate.
    const after = await keyboard.light();
    await wait(200);
    // A frame has one level in all its bytes, so the first byte tells which frame is shown. A good
    // rate alone would not prove that the last one arrived.
    const shown = Buffer.from((await keyboard.light()).colours.replaceAll(' ', ''), 'hex')[0];
    if (shown !== last) throw new Error(`The keyboard shows frame ${shown}, but the last one was ${last}`);

    const rack = new KeyboardRack();
    const bare = rack.plugIn({ productId: 12924, timing: { answer: ANSWER } });
    const end = performance.now() + WATCHED;
    // The clock is asked between frames, so the last one is still sent whole.
    await exchange(rack, bare, () => performance.now() < end);
    report({
      what: 'whole frames on a keyboard that answers after 2 ms',
      ours: (after.whole - before.whole) / (WATCHED / 1000),
      bare: bare.light.whole / (WATCHED / 1000),
      unit: 'a second',
      budget: 'at least 0.9 times',
    });
  } finally {
    await app.stop();
  }
}

/** Runs in the page; tells the level of the last frame. */
async function playFrames(
  { watched, tick, length, dataLength }: { watched: number; tick: number; length: number; dataLength: number },
) {
  // Playwright carries this function into the page as text, so the constants above are out of
  // reach and come in as an argument.
  const opened = await window.hidBridge!.getOpenedDevices();
  const { path } = opened.find(({ usagePage }) => usagePage === 0xff87)!;
  await window.lightEngine!.addDevice({ deviceId: 'bench', path, dataLength, maxIndex: length, keyPositions: [] });
  let level = 0;
  const timer = setInterval(() => {
    // Runs from 1 to 255 and then back to 1, so it fits a byte and differs from the frame before.
    // After 500 ticks it stands at 245.
    level = (level % 255) + 1;
    window.lightEngine!.syncLightData(new Array<number>(length).fill(level), 'bench');
  }, tick);
  await new Promise((resolve) => {
    setTimeout(resolve, watched);
  });
  clearInterval(timer);
  return level;
}
