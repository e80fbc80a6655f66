import { format } from 'node:util';

export type Level = 'info' | 'warn' | 'error' | 'debug';

/** More of one message helps nobody, and filtering it would hold up the host. */
const LONGEST = 20_000;

const secrets = [
  /(\bbearer\s+)[\w.~+/=-]+/gi,
  /(\b(?:set-)?cookie["']?\s*[:=]\s*["']?)[^"'\n]+/gi,
  /((?:token|password|secret|authorization)["']?\s*[:=]\s*["']?)(?!bearer\s)[^\s"',;&}]+/gi,
];

/** The text of a console call, with the values of tokens, cookies and passwords struck out. */
export function messageText(parts: unknown[]): string {
  const text = format(...parts);
  const shown = text.length > LONGEST ? `${text.slice(0, LONGEST)} ... (${text.length} characters)` : text;
  return secrets.reduce((left, secret) => left.replace(secret, '$1***'), shown);
}

const digits = (value: number, length = 2) => String(value).padStart(length, '0');

export function fileLine(level: Level, text: string, now = new Date()): string {
  const day = `${digits(now.getFullYear(), 4)}-${digits(now.getMonth() + 1)}-${digits(now.getDate())}`;
  const time = `${digits(now.getHours())}:${digits(now.getMinutes())}:${digits(now.getSeconds())}`;
  return `[${day} ${time}.${digits(now.getMilliseconds(), 3)}] [${level}] ${text}\n`;
}
