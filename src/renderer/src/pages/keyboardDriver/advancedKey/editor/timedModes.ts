/*
 * Holds, for each mode that depends on time, the drop targets and text keys its editor needs.
 * TimedContent draws one slot per entry, and useMissingText takes its prompts from the same
 * entries. The order of the slots matters, since the position is the index into the editor's keys:
 * for mt, 0 is hold and 1 is click.
 */
import type { TextKey } from '@/locales';

export interface SlotOptions {
  /** Names it as a drop target. */
  id: string;
  /**
   * A key into the translations, not the text itself; whoever draws the slot translates it.
   */
  label: TextKey;
  /**
   * Also the prompt shown when this action is still missing.
   */
  tip: TextKey;
  /** The accessible name, where the slot does not make its own. */
  name?: TextKey;
}

/** What the editors of the functions differ in that depend on time. */
export const timedModes = {
  tgl: {
    physicalName: undefined,
    slots: [{
      id: 'advanced-drop-tgl-tgl',
      label: 'keyboardDriver.advancedKey.tgl.tglKeyLabel',
      tip: 'keyboardDriver.advancedKey.tgl.tglKeyTooltip',
    }],
  },
  mt: {
    physicalName: 'keyboardDriver.advancedKey.mt.physicalDropZone',
    slots: [
      {
        id: 'advanced-drop-mt-hold',
        label: 'keyboardDriver.advancedKey.mt.hold',
        tip: 'keyboardDriver.advancedKey.mt.holdTooltip',
        name: 'keyboardDriver.advancedKey.mt.holdDropZone',
      },
      {
        id: 'advanced-drop-mt-click',
        label: 'keyboardDriver.advancedKey.mt.click',
        tip: 'keyboardDriver.advancedKey.mt.clickTooltip',
        name: 'keyboardDriver.advancedKey.mt.clickDropZone',
      },
    ],
  },
  end: {
    physicalName: undefined,
    slots: [
      {
        id: 'advanced-drop-end-down',
        label: 'keyboardDriver.advancedKey.end.pressTrigger',
        tip: 'keyboardDriver.advancedKey.end.pressTooltip',
        name: 'keyboardDriver.advancedKey.end.pressDropZone',
      },
      {
        id: 'advanced-drop-end-up',
        label: 'keyboardDriver.advancedKey.end.releaseTrigger',
        tip: 'keyboardDriver.advancedKey.end.releaseTooltip',
        name: 'keyboardDriver.advancedKey.end.releaseDropZone',
      },
    ],
  },
} as const satisfies Record<string, { physicalName?: TextKey; slots: readonly SlotOptions[] }>;

/**
 * Follows the table, so a mode added there joins this type.
 */
export type TimedMode = keyof typeof timedModes;
