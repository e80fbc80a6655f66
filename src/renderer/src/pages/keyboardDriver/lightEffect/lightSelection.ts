import type { LightSelection } from '@shared/keyboard';

export const selectedIds = (selection: LightSelection): string[] =>
  Object.keys(selection).filter((id) => selection[id]);

export const selectionOf = (ids: readonly string[]): LightSelection => Object.fromEntries(ids.map((id) => [id, true]));
const nothing = selectionOf([]);

/** What the next colour is for, which has the frame; and beside it in breathing mode what breathes. */
export interface LightChoice {
  selected: LightSelection;
  /** Null in the other mode. */
  breathing: LightSelection | null;
  /** The next press begins anew, while another colour is for the same lights. */
  isFinished: boolean;
}

/** As long as nothing was pressed, all that breathes is selected. */
export const unpressed = (breathing: LightSelection | null): LightChoice => ({
  selected: breathing ?? nothing,
  breathing,
  isFinished: true,
});

/** What a press on the board adds to, or takes from. */
export const begun = ({ selected, isFinished }: LightChoice) => (isFinished ? nothing : selected);

/** A press or a sweep: what it selects begins to breathe, what it takes out stops, and all else goes on. */
export function withPressed(before: LightChoice, selected: LightSelection): LightChoice {
  const stopped = Object.fromEntries(selectedIds(begun(before)).map((id) => [id, false]));
  return {
    selected,
    breathing: before.breathing && { ...before.breathing, ...stopped, ...selected },
    isFinished: false,
  };
}

/** A button: in breathing mode that alone breathes, and a press begins anew. */
export const withReplaced = ({ breathing }: LightChoice, selected: LightSelection): LightChoice => ({
  selected,
  breathing: breathing && selected,
  isFinished: breathing !== null,
});
