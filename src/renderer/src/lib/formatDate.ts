const chinese = new Intl.DateTimeFormat('zh-CN', { year: 'numeric', month: 'short', day: 'numeric' });

/** The day in its Chinese form, whatever the language of the program; empty for anything that is none. */
export function formatDate(time: unknown): string {
  const date = time && (typeof time === 'number' || typeof time === 'string') ? new Date(time) : null;
  return date && !Number.isNaN(date.getTime()) ? chinese.format(date) : '';
}
