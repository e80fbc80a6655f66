import { BrowserWindow } from './browserWindow';
import { record } from './record';

/** A dialog's window may be left out. */
type Ask<Options, Answer> = (...args: [options: Options] | [window: BrowserWindow, options: Options]) => Promise<Answer>;

interface Dialog extends Pick<Electron.Dialog, 'showErrorBox'> {
  showOpenDialog: Ask<Electron.OpenDialogOptions, Electron.OpenDialogReturnValue>;
  showSaveDialog: Ask<Electron.SaveDialogOptions, Electron.SaveDialogReturnValue>;
  showMessageBox: Ask<Electron.MessageBoxOptions, Electron.MessageBoxReturnValue>;
}

/** A dialog takes the next answer that waits for it, or counts as cancelled at once. */
function ask<T extends object>(type: 'open' | 'save' | 'message', args: unknown[], cancelled: T): Promise<T> {
  const options = args.find((arg) => !(arg instanceof BrowserWindow)) ?? {};
  const answer = record.answers.shift();
  record.dialogs.push({ type, options, answer });
  return Promise.resolve({ ...cancelled, ...chosen(answer) });
}

/** A text is a chosen file; a record is the dialog's result itself. */
function chosen(answer: unknown): object {
  if (typeof answer === 'string') return { canceled: false, filePath: answer, filePaths: [answer] };
  return typeof answer === 'object' && answer ? answer : {};
}

export const dialog: Dialog = {
  showOpenDialog: (...args) => ask('open', args, { canceled: true, filePaths: [] }),
  showSaveDialog: (...args) => ask('save', args, { canceled: true, filePath: '' }),
  showMessageBox: (...args) => ask('message', args, { response: 0, checkboxChecked: false }),
  showErrorBox: (title, content) => {
    record.dialogs.push({ type: 'error', options: { title, content } });
    process.stderr.write(`${title}\n${content}\n`);
  },
};
