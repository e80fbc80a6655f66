/*
 * Measures how long the keyboard's light lags behind a beat in made-up sound, beside the time a
 * plain analyser needs to hear it. The page and the keyboard's log have different clocks, so their
 * difference is measured first and taken off the log's times. While the sound plays, the page
 * notes the beats and when they are heard. Afterwards the log is searched for the packets in which
 * the watched key lights up, and the medians are reported.
 */
import { request } from '../../stand-ins/keyboard/host.fixture';
import { elapse, startApp, type TestApp } from '../harness';
import { placeOf } from '../remapPage';
import { makeUpSound } from '../support/madeUpSound';
import { median, type Report } from './report';

const WATCHED = 12_000;
const KEY_H = 0x0b;
const CHUNK = 24;
/** The middle of the keyboard glows faintly between the beats. */
const LIT = 100;

/** From a beat in the sound to the first packet that shows it, beside the moment at which an analyser first hears it. */
export default async function beat(report: Report): Promise<void> {
  const app = await startApp({ keyboards: ['12924'], route: '/light-sync/music', before: makeUpSound });
  try {
    await elapse(app.page, 2000);
    const hostAhead = await clockDifference(app);
    await app.page.getByRole('switch').click();
    await elapse(app.page, 1000);
    const heard = await app.page.evaluate(hearBeats, WATCHED);
    const shown = (await beatsShown(app)).map((time) => time - hostAhead);
    // Pairs a beat with the first event after it. If its light never came, the light of a later
    // beat would be taken for it, so a beat is dropped when nothing shows within 400 ms.
    const beats = heard.beats.flatMap((start) => {
      const next = (times: number[]) => times.find((time) => time > start);
      const [heardAt, shownAt] = [next(heard.analysed), next(shown)];
      return heardAt && shownAt && shownAt < start + 400 ? [{ heard: heardAt - start, shown: shownAt - start }] : [];
    });
    if (beats.length < 10) throw new Error(`Only ${beats.length} beats were shown`);
    report({
      what: 'from a beat to the first packet that shows it',
      ours: median(beats.map(({ shown }) => shown)),
      bare: median(beats.map(({ heard }) => heard)),
      unit: 'ms',
      added: true,
      budget: 'at most 32 more than an analyser needs',
    });
  } finally {
    await app.stop();
  }
}

/** How far the clock of the keyboards' log is ahead of the page's. */
async function clockDifference(app: TestApp): Promise<number> {
  const question = [...Buffer.from(request(0x12, 0, 8).replaceAll(' ', ''), 'hex')];
  const differences: { difference: number; doubt: number }[] = [];
  for (let turn = 0; turn < 20; turn++) {
    const [before, after] = await app.page.evaluate(async (data) => {
      const { path } = (await window.hidBridge!.getOpenedDevices()).find(({ usagePage }) => usagePage === 0xff87)!;
      const start = performance.now();
      await window.hidBridge!.writeAndWaitResponse(path, data, { cmdId: 0x12, addrLow: 0, addrHigh: 0 });
      return [start, performance.now()] as const;
    }, question);
    const { ms } = (await app.keyboard().log()).findLast(({ from }) => from === 'host')!;
    // Takes the middle of the round trip as the moment of the packet: sent at 100, answered at 104
    // and logged at 5102 gives 5000, at most 2 off. The shortest trip therefore gives the best
    // value.
    differences.push({ difference: ms - (before + after) / 2, doubt: after - before });
  }
  return differences.reduce((best, one) => (one.doubt < best.doubt ? one : best)).difference;
}

/** Runs in the page: an analyser of its own on the same sound. */
async function hearBeats(watched: number): Promise<{ beats: number[]; analysed: number[] }> {
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  // Otherwise earlier frames would be blended in, and the silence between beats would be noticed
  // late.
  analyser.smoothingTimeConstant = 0;
  context.createMediaStreamSource(window.madeUpSound.streams[0]!).connect(analyser);
  const bins = new Uint8Array(analyser.frequencyBinCount);
  const analysed: number[] = [];
  const from = performance.now();
  let wasSilent = false;
  const timer = setInterval(() => {
    analyser.getByteFrequencyData(bins);
    const isSilent = bins.every((level) => level === 0);
    if (wasSilent && !isSilent) analysed.push(performance.now());
    wasSilent = isSilent;
  }, 1);
  await new Promise((resolve) => {
    setTimeout(resolve, watched);
  });
  clearInterval(timer);
  await context.close();
  return { beats: window.madeUpSound.beats.filter((time) => time > from), analysed };
}

/** When the middle key lit up, by the log's clock. */
async function beatsShown(app: TestApp): Promise<number[]> {
  const place = await placeOf(app, KEY_H);
  // For a key at byte 129 this is the packet for 120, where its colour has bytes 9 to 11.
  const address = place - (place % CHUNK);
  // Starts bright, so that a key already lit does not count as a beat.
  let last = 255;
  return (await app.keyboard().log()).flatMap(({ ms, from, hex }) => {
    const [, command, low, high, , , , , ...colours] = Buffer.from(hex.replaceAll(' ', ''), 'hex');
    if (from !== 'host' || command !== 0x1d || low! + 256 * high! !== address) return [];
    const level = Math.max(...colours.slice(place - address, place - address + 3));
    // Only the step from dark to bright counts: 20 and then 180 is a beat, 180 and then 200 is
    // not.
    const isBeat = last < LIT && level >= LIT;
    last = level;
    return isBeat ? [ms] : [];
  });
}
