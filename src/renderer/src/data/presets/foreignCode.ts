/** Nothing may stand before the first brace of a preset. In older copies it goes on in other words. */
const MARK = '/* 来自网络素材库：不能使用舞台';

/** Whether it is a copy of a stranger's code. */
export const isForeignCode = (code: string): boolean => code.includes(MARK);

/**
 * For a copy, which the service takes for its user's own work: the mark stays in the code on another computer too, and
 * when the code is edited. Somewhere else it may be part of a name, which goes when its user gives it another one.
 */
export const markAsForeign = (code: string): string =>
  code.startsWith(`{ ${MARK}`) ? code : code.replace('{', () => `{ ${MARK}和摄像头 */`);
