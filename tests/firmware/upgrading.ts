import { expect } from 'vitest';
import { makeImage } from '../../stand-ins/keyboard/firmware/image';
import type { TestApp } from '../harness';

/** What the service offers, as long as it makes it. */
export const newImage = (productId: number) =>
  Buffer.from(makeImage({ productId, major: 1, minor: 10 }, 72_857)).toString('hex');

export const button = ({ page }: TestApp, name: string) => page.getByRole('button', { name, exact: true });
export const said = ({ page }: TestApp, text: string) => page.getByText(text).first().waitFor();

/** By the message that offers it. */
export async function acceptUpgrade(app: TestApp): Promise<void> {
  await button(app, 'Update Now').click();
  await button(app, 'Confirm').click();
}

/** The whole new firmware runs, and the keyboard answers. */
export async function expectUpgraded(app: TestApp, productId: number): Promise<void> {
  await expect.poll(async () => (await app.keyboard().firmware()).state).toBe('keyboard');
  const { version, bytes } = await app.keyboard().firmware();
  expect([version, bytes === newImage(productId)]).toEqual(['1.10', true]);
}
