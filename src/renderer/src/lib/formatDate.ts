const formatIn = (language: string) =>
  new Intl.DateTimeFormat(language, { year: 'numeric', month: 'short', day: 'numeric' });
const chinese = formatIn('zh-CN');

/** The day, in its Chinese form where no other language is asked for; empty for anything that is none. */
export function formatDate(time: unknown, language?: string): string {
  const date = time && (typeof time === 'number' || typeof time === 'string') ? new Date(time) : null;
  if (!date || Number.isNaN(date.getTime())) return '';
  return (language ? formatIn(language) : chinese).format(date);
}
