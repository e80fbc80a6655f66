/** How wide letters are in the narrow cut of the font, in em; the others are `LETTER`. */
const widths: readonly (readonly [letters: RegExp, em: number])[] = [
  [/[ ./:ijlí]/, 0.26],
  [/[Ifrt]/, 0.34],
  [/[MWmw]/, 0.78],
  [/[A-Z]/, 0.58],
  [/[\u3000-\u9fff\uac00-\ud7af]/, 1],
];
const LETTER = 0.51;

const widthOf = (text: string) =>
  [...text].reduce((sum, letter) => sum + (widths.find(([letters]) => letters.test(letter))?.[1] ?? LETTER), 0);

/** What a line can't be broken in: a word with the sign behind it, or one Chinese character. */
const wordsOf = (text: string) => text.split(/(?<=[-/])|\s(?![-+]$)|(?=[\u3000-\u9fff])/);

/** In pixels: what a cap of no width would lack for its legend, for a text that uses its edges, and for marks. */
const LEGEND = 17;
const TEXT = 11;
const MARKS = { dot: 7, bar: 7, tick: 13 };

const isTight = (text: string, width: number) => wordsOf(text).some((word) => 10 * widthOf(word) > 16 * width - TEXT);

/** Whether a caption of several words stands on more than one line. */
export const needsLines = (text: string, width: number) =>
  text.includes(' ') && 10 * widthOf(text) > 16 * width - TEXT - 1;

/** How a text stands on a cap that is `width` rem wide: as one letter, as a word, or small and on several lines. */
export function legendClass(text: string, width: number, mark?: keyof typeof MARKS): string {
  if (text.length < 2) return 'legend';
  const room = 16 * width - LEGEND;
  if (11 * widthOf(text) <= room - (mark ? MARKS[mark] : 0)) return 'legend is-word';
  if (mark && 10 * widthOf(text) <= room - MARKS.dot) return 'legend is-word is-small';
  return isTight(text, width) ? 'legend is-long is-tight' : 'legend is-long';
}

export const captionClass = (text: string, width: number) => (isTight(text, width) ? 'caption is-tight' : 'caption');
