/*
 * Checks that values named like options of i18next, here returnDetails and lng, stay mere values
 * and leave the text alone.
 */
import { toast } from 'sonner';
import { expect, test, vi } from 'vitest';
import { appToast } from './appToast';

vi.mock('sonner', () => ({ toast: { info: vi.fn() } }));

test('the values of a message fill its text, whatever their names are', () => {
  appToast.info('common.close', { returnDetails: 1, lat: 52.5, lng: 13.4 });
  expect(vi.mocked(toast.info).mock.lastCall?.[0]).toBe('Close');
});
