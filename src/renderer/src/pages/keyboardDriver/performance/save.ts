import { changeSettings } from '@/store/device';
import { tell, type Telling } from '@/store/edits';
import type { KeyboardSettings } from '@shared/keyboard';

export const notSaved: Telling = { log: '[Performance] 保存失败:', failure: 'toast.saveFailed' };

/** What the controls of this page do. Says so when it failed. */
export const save = (settings: Partial<KeyboardSettings>) => tell(changeSettings(settings), notSaved);
