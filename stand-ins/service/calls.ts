/** One request as the service's parts see it. */
export interface ServiceCall {
  query: URLSearchParams;
  /** Parsed JSON, or nothing. */
  body: Record<string, unknown>;
  /** The same, when it is a list. */
  list: unknown[];
  /** A picture that came as "file". */
  file: File | null;
  form: FormData | null;
  /** What follows the path that the call is registered under. */
  rest: string;
  /** Whose access token came along. */
  userId: string | null;
  /** The browser's session, from its cookie. */
  sessionId: string | null;
  /** The service as the caller knows it: "http://…", with its path. */
  address: string;
  setCookie(sessionId: string): void;
}

/** What it returns travels as `data`. */
export type Answer = (call: ServiceCall) => unknown;

/** By method and path; a path that ends in "/" takes whatever follows it. */
export type Routes = Record<string, Answer>;

/** Told with HTTP 200, as the service tells its own refusals. */
export class Refused extends Error {
  constructor(message: string, readonly code = 500) {
    super(message);
  }
}

/** No access token, or one that has expired: HTTP 401. */
export class NotSignedIn extends Error {}

/** The user of the access token; a call that names somebody else's id is refused. */
export function ownerOf({ userId, query, body }: ServiceCall): string {
  if (!userId) throw new NotSignedIn();
  const named = query.get('userId') ?? body.userId;
  if (named !== undefined && named !== null && named !== '' && String(named) !== userId)
    throw new Refused('无权访问', 403);
  return userId;
}
