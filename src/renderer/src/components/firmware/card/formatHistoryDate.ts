/** A text that names no date is shown as it is. */
export function formatHistoryDate(text: string, locale: string): string {
  const date = new Date(text);
  return Number.isNaN(date.getTime()) ? text : new Intl.DateTimeFormat(locale, { dateStyle: 'medium' }).format(date);
}
