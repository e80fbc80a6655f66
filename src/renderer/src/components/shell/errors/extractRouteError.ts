import { isRouteErrorResponse } from 'react-router';

export interface ErrorSummary {
  name: string;
  message: string;
  stack?: string;
}

/** Whatever was thrown, as a text: a screen that reports an error must never fail itself. */
function textOf(value: unknown): string {
  try {
    return typeof value === 'object' ? JSON.stringify(value) : String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

export function extractRouteError(error: unknown): ErrorSummary {
  if (isRouteErrorResponse(error)) {
    return { name: String(error.status), message: error.statusText || textOf(error.data) };
  }
  if (error instanceof Error) return { name: error.name, message: error.message, stack: error.stack };
  return { name: 'Error', message: textOf(error) };
}
