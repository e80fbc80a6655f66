const chinese = new Intl.DateTimeFormat('zh-CN', { year: 'numeric', month: 'short', day: 'numeric' });

/** The day in its Chinese form, whatever the language of the program; empty when there is none. */
export function formatDate(time: number | string | null | undefined): string {
  const date = time ? new Date(time) : null;
  return date && !Number.isNaN(date.getTime()) ? chinese.format(date) : '';
}
