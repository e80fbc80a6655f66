/*
 * Builds the table from command byte to handler by which a virtual keyboard answers requests. A
 * handler checks the request, works on the shared memory, light or sensors at once, and returns an
 * outcome with a result byte and perhaps data. Nothing is sent from here: reports and steps that
 * must wait for the answer are handed back in the outcome. Commands for memory come from the list
 * of areas, the others are set one by one.
 */
import { AREA, AREAS } from './areas';
import type { LiveLight } from './liveLight';
import type { Memory } from './memory';
import { REFUSED, SUCCESS, type Request } from './packet';
import type { Mode, Sensors } from './sensors';
import { reportOfArea, type SyncReport } from './syncReports';

export interface Outcome {
  result: number;
  data?: ArrayLike<number>;
  /** What no careful host would have asked. */
  violation?: string;
  /** A report that follows the answer. */
  report?: SyncReport;
  /** The same, by keyboards that also report what the host changes. */
  ownReport?: SyncReport;
  /** What the keyboard does once it has answered. */
  then?: () => void;
}

export interface Command {
  writes: boolean;
  run(request: Request): Outcome;
}

interface Insides {
  memory: Memory;
  light: LiveLight;
  sensors: Sensors;
  behindReceiver: boolean;
  isAsleep(): boolean;
  restart(): void;
}

/** Where the settings say whether Windows controls the light. */
const DYNAMIC_LIGHTING = 57;

const MODES: readonly [command: number, mode: Mode][] = [[0x36, 'travelTest'], [0x37, 'calibration']];

const done: Outcome = { result: SUCCESS };
const refused: Outcome = { result: REFUSED };

const readFrom = (memory: Memory, command: number): Command => ({
  writes: false,
  run({ address, length }) {
    const area = memory.area(command)!;
    // A read must end within the area: of 64 bytes, 8 from address 56 are served, 9 are refused.
    if (address + length > area.length) return refused;
    return { result: SUCCESS, data: area.slice(address, address + length) };
  },
});

const writeInto = ({ memory, restart }: Insides, area: number): Command => ({
  writes: true,
  run({ address, payload }) {
    // The lighting byte is taken before the write, to be compared with the new one afterwards.
    const { length, [DYNAMIC_LIGHTING]: former } = memory.area(area)!;
    // Refused as a whole before anything is stored: 8 bytes at address 60 would reach byte 68 of
    // 64.
    if (address + payload.length > length) {
      return { ...refused, violation: `writes up to byte ${address + payload.length} of ${length}` };
    }
    memory.write(area, address, payload);
    const isOther = area === AREA.settings && memory.area(area)![DYNAMIC_LIGHTING] !== former;
    // The restart is left to `then`, so that the host still gets the answer to this write.
    return { ...done, ownReport: reportOfArea(area), then: isOther ? restart : undefined };
  },
});

const write = (run: (request: Request) => Outcome): Command => ({ writes: true, run });
const oneByte = (accepts: (byte: number) => Outcome) =>
  write(({ address, payload }) => address === 0 && payload.length === 1 ? accepts(payload[0]!) : refused);

/** Every command that the keyboard knows, by its byte. */
export function commandsOf(insides: Insides): Map<number, Command> {
  const { memory, light, sensors, behindReceiver, isAsleep } = insides;
  const commands = new Map<number, Command>();
  for (const area of AREAS) {
    commands.set(area.read, readFrom(memory, area.read));
    if (area.factory !== undefined) commands.set(area.factory, readFrom(memory, area.factory));
    // The area goes by its read byte, as memory is looked up by that one; the write byte only
    // names the command.
    if (area.write !== undefined) commands.set(area.write, writeInto(insides, area.read));
  }

  commands.set(
    0x1d,
    write(({ address, payload }) => {
      light.take(address, payload);
      return done;
    }),
  );
  commands.set(
    0x20,
    oneByte((byte) => {
      if (byte !== 1) return refused;
      memory.reset();
      return { ...done, report: 'reset' };
    }),
  );
  commands.set(0x31, oneByte((index) => memory.switchProfile(index) ? { ...done, report: 'profile' } : refused));
  commands.set(0x80, write(({ payload }) => payload.length === 4 ? done : refused));
  // A keyboard whose info block has 0 at byte 7 gets an empty travel area, and then doesn't know
  // the two mode commands at all.
  if (memory.area(AREA.travel)!.length > 0) {
    for (const [command, mode] of MODES)
      commands.set(
        command,
        oneByte((byte) => {
          if (byte > 1) return refused;
          // 0 ends the mode and 1 begins it. A beginning that `sensors` turns down is still
          // answered with success, and only the violation tells of it.
          if (byte === 0) sensors.end(mode);
          else if (!sensors.begin(mode)) return { ...done, violation: `begins the ${mode} while another mode runs` };
          return done;
        }),
      );
  }
  if (behindReceiver) {
    // `isAsleep` is asked at each request, so the byte follows the present state: 0 asleep, 1
    // awake.
    commands.set(0x55, { writes: false, run: () => ({ result: SUCCESS, data: [isAsleep() ? 0 : 1] }) });
  }
  return commands;
}
