import { isFilledText } from '../text/is-filled-text';
import { isRecord } from '../value/is-record';
import { createOneAfterAnother } from '../async/one-after-another';
import type { Timers } from '../time/timers';
import { type RequestTokens, sendWithToken } from './send-with-token';

export interface HttpSendOptions {
  /** "GET" when none is given. */
  method?: string;
  /** Sent as a JSON body; left aside when a form is given. */
  json?: unknown;
  formData?: FormData;
  signal?: AbortSignal;
  keepalive?: boolean;
  /** The `Accept` header, "application/json" when none is given. */
  accept?: string;
  headers?: Record<string, string>;
  /** False for a request whose refused token is an answer. Otherwise it goes out once more with a renewed one. */
  renews?: boolean;
}

/** The `Accept` header of a request for a file, whose bytes may be of any type. */
export const ANY_TYPE = '*/*';

/** The page's one way to the site. `path` begins with "/" and may carry a query. */
export interface HttpClient {
  /** Answers a 2xx response; rejects with an `HttpError` for any other status. */
  send(path: string, options?: HttpSendOptions): Promise<Response>;
  /** Returns the parsed body, or nothing for a 204 or an empty 202. Requests go through `call`, which checks its shape. */
  json(path: string, options?: HttpSendOptions): Promise<unknown>;
  /** Starts a write to a thing when the one before it has ended. The stand-ins of tests may lack it. */
  inTurn?<Result>(thing: string, write: () => Promise<Result>): Promise<Result>;
  /** Counts the time limits of writes. The system's timers if not given. */
  timers?: Pick<Timers, 'after'>;
}

/** An answer of the site whose status is outside 2xx. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  readonly status: number;
  /** The answer's body, or null when it was no JSON. */
  readonly data: unknown;

  constructor(status: number, message: string, data: unknown = null) {
    super(message);
    this.status = status;
    this.data = data;
  }
}

export interface HttpClientParts {
  /** The site's address, without a "/" at its end. */
  baseUrl: string;
  tokens: RequestTokens;
  fetch: typeof fetch;
}

export function createHttpClient({ baseUrl, tokens, fetch }: HttpClientParts): HttpClient {
  const send = async (path: string, options: HttpSendOptions = {}) => {
    const response = await sendWithToken(
      () => fetch(baseUrl + path, requestOf(options, tokens.token())),
      tokens,
      options.renews,
    );
    if (!response.ok) throw await refusalOf(response);
    return response;
  };

  const inTurn = createOneAfterAnother<string>();

  return {
    send,
    inTurn: (thing, write) => inTurn(write, thing),
    async json(path, options) {
      const response = await send(path, options);
      if (response.status === 204) return undefined;
      if (response.status !== 202) return response.json();
      const body = await response.text();
      return body === '' ? undefined : (JSON.parse(body) as unknown);
    },
  };
}

function requestOf(options: HttpSendOptions, token: string | null): RequestInit {
  const sendsJson = options.json !== undefined && !options.formData;
  const accept = options.accept ?? 'application/json';
  const headers = new Headers({
    Accept: accept,
    'X-Requested-With': 'XMLHttpRequest',
  });
  if (sendsJson) headers.set('Content-Type', 'application/json');
  for (const [name, value] of Object.entries(options.headers ?? {})) headers.set(name, value);
  if (token !== null) headers.set('Authorization', `Bearer ${token}`);

  return {
    method: options.method ?? 'GET',
    headers,
    body: options.formData ?? (sendsJson ? JSON.stringify(options.json) : undefined),
    signal: options.signal,
    // The browser's cache lies on the disk in the clear, and a response may hold a token. Files may be kept.
    ...(accept !== ANY_TYPE && { cache: 'no-store' }),
    ...(options.keepalive === true && { keepalive: true }),
  };
}

async function refusalOf(response: Response): Promise<HttpError> {
  const data: unknown = await response.json().catch(() => null);
  const words = isRecord(data) && isFilledText(data.message) ? data.message : null;
  return new HttpError(response.status, words ?? `Request failed with status ${response.status}`, data);
}
