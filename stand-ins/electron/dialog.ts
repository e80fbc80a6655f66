/*
 * Answers the program's dialogs without a native one. The three that ask share one path: the
 * dialog is logged in the shared record, a queued answer is taken or else the person chooses in
 * window 0, and the result is laid over the cancelled one. Message boxes have nobody to ask, so
 * without a queued answer they return button 0. Error boxes are only logged and written to stderr.
 */
import path from 'node:path';
import { BrowserWindow } from './browserWindow';
import type { ChromiumWindow } from './chromiumScreen';
import { record } from './record';

/** A dialog's window may be left out. */
type Ask<Options, Answer> = (
  ...args: [options: Options] | [window: BrowserWindow, options: Options]
) => Promise<Answer>;

interface Dialog extends Pick<Electron.Dialog, 'showErrorBox'> {
  showOpenDialog: Ask<Electron.OpenDialogOptions, Electron.OpenDialogReturnValue>;
  showSaveDialog: Ask<Electron.SaveDialogOptions, Electron.SaveDialogReturnValue>;
  showMessageBox: Ask<Electron.MessageBoxOptions, Electron.MessageBoxReturnValue>;
}

type Options = Partial<Electron.OpenDialogOptions & Electron.SaveDialogOptions>;
/** How the person before the window answers. */
type AskPerson = (view: ChromiumWindow, options: Options) => Promise<string | null>;

/** A dialog takes the next answer that waits for it, then asks in the window, and counts as cancelled without one. */
async function ask<T extends object>(
  type: 'open' | 'save' | 'message',
  args: unknown[],
  cancelled: T,
  askPerson?: AskPerson,
): Promise<T> {
  // The window is told from the options by its class, so both call forms work; the window passed
  // in is not used further.
  const options = (args.find((arg) => !(arg instanceof BrowserWindow)) ?? {}) as Options;
  const shown: (typeof record.dialogs)[number] = { type, options, answer: record.answers.shift() };
  record.dialogs.push(shown);
  // Only undefined means that no answer was queued. A queued null skips the person and ends as
  // cancelled.
  const view = shown.answer === undefined && askPerson ? await BrowserWindow.fromId(0)?.view : null;
  if (view) shown.answer = await askPerson!(view, options).catch((error) => console.warn('No file was chosen:', error));
  // The later keys win: "/a/b.txt" turns canceled to false and sets the paths, while null changes
  // nothing.
  return { ...cancelled, ...chosen(shown.answer) };
}

const chooseFile: AskPerson = (view, { filters = [] }) => {
  const endings = filters.flatMap(({ extensions }) => extensions);
  // The extensions png and jpg become ".png,.jpg"; one "*" in any filter lifts the limit
  // altogether.
  return view.chooseFile(endings.includes('*') ? '' : endings.map((ending) => `.${ending}`).join());
};
const choosePlace: AskPerson = (view, { defaultPath = 'file' }) => view.choosePlace(path.basename(defaultPath));

/** A text is a chosen file; a record is the dialog's result itself. */
function chosen(answer: unknown): object {
  if (typeof answer === 'string') return { canceled: false, filePath: answer, filePaths: [answer] };
  return typeof answer === 'object' && answer ? answer : {};
}

export const dialog: Dialog = {
  showOpenDialog: (...args) => ask('open', args, { canceled: true, filePaths: [] }, chooseFile),
  showSaveDialog: (...args) => ask('save', args, { canceled: true, filePath: '' }, choosePlace),
  showMessageBox: (...args) => ask('message', args, { response: 0, checkboxChecked: false }),
  showErrorBox: (title, content) => {
    record.dialogs.push({ type: 'error', options: { title, content } });
    process.stderr.write(`${title}\n${content}\n`);
  },
};
