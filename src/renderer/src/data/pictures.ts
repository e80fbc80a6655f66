import type { PictureName } from './pictureNames';

const files = import.meta.glob<string>('./pictures/*.png', { eager: true, query: '?url', import: 'default' });

/** The address of a product picture, or nothing while the application has no such file. */
export const pictureUrl = (name: PictureName): string | undefined => files[`./pictures/${name}.png`];
