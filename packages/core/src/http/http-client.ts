import { parseExactJson, printExactJson } from '../json/long-number';
import { isFilledText } from '../text/is-filled-text';
import { isRecord } from '../value/is-record';
import { createOneAfterAnother } from '../async/one-after-another';
import type { Connectivity, PageLocks } from '../platform/platform-interfaces';
import { systemTimers, type Timers } from '../time/timers';
import { type RequestTokens, sendWithToken } from './send-with-token';

export interface HttpSendOptions {
  /** "GET" when none is given. */
  method?: string;
  /** Sent as a JSON body. Ignored if there is a form. */
  json?: unknown;
  formData?: FormData;
  signal?: AbortSignal;
  keepalive?: boolean;
  /** The `Accept` header, "application/json" when none is given. */
  accept?: string;
  headers?: Record<string, string>;
  /**
   * Set this to false if a refused token must not be renewed. Otherwise the request is sent once more with a new token.
   */
  renews?: boolean;
  /**
   * Returns the response without any change, because it contains data that will be sent back: its line breaks stay, and
   * each number that JavaScript would round is a `LongNumber`.
   */
  isExact?: boolean;
  /** Called whenever a part of the response has arrived, except by `send`, which does not read it. */
  onPart?(): void;
}

/** The `Accept` header for a file of any type. */
export const ANY_TYPE = '*/*';

/**
 * The connection that requests use. `isOnline` only tells whether the device is online, but the listeners are also called
 * when the site can no longer be reached, and when it is back.
 */
export interface SiteConnection extends Pick<Connectivity, 'isOnline' | 'subscribe'> {
  /** Whether the page tells the person that it is offline. A short gap does not count. */
  saysOffline?(): boolean;
  /** Finds out whether the site can be reached. If not, the page says that it is offline. */
  siteAnswers?(): Promise<boolean>;
}

/** Sends requests to the site. `path` begins with "/" and may have a query. */
export interface HttpClient {
  /** Resolves with a 2xx response. Rejects with an `HttpError` for any other status. */
  send(path: string, options?: HttpSendOptions): Promise<Response>;
  /**
   * Returns the parsed body, or undefined for a 204 or an empty 202. Use `call` instead, which also checks the shape.
   */
  json(path: string, options?: HttpSendOptions): Promise<unknown>;
  /** Sends a change of `thing` after the previous one has ended. Missing in some fakes of tests. */
  inTurn?<Result>(thing: string, write: () => Promise<Result>): Promise<Result>;
  /** Keeps the other pages from changing a thing between a read of its newest values and the save. */
  locks?: PageLocks | undefined;
  /** Without it, the device always counts as online. */
  connection?: SiteConnection | undefined;
  /**
   * Called with a change that waits for the connection, until it has ended. Closing the page would lose it.
   */
  holdUnsent?(change: Promise<unknown>): void;
  /**
   * Runs reads on which a change depends. Rejects if one of them was answered from the copies on this device, because
   * those may be out of date. Missing in clients without such copies.
   */
  fromSite?<Answer>(read: () => Promise<Answer>): Promise<Answer>;
  /** Runs the time limits of changes. Required, so that a client that wraps another one passes them on. */
  timers: Pick<Timers, 'after'>;
}

/** A response with a status outside 2xx. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  readonly status: number;
  /** The parsed body of the response, or null if it was not JSON. */
  readonly data: unknown;

  constructor(status: number, message: string, data: unknown = null) {
    super(message);
    this.status = status;
    this.data = data;
  }
}

/**
 * The site refused a request because the page's sign-in had ended, such as one that was still on its way when the person
 * signed out.
 */
export class SignInEnded extends HttpError {
  constructor(message = 'The sign-in has ended.', data: unknown = null) {
    super(401, message, data);
  }
}

export interface HttpClientParts {
  /** The address of the site, without a "/" at the end. */
  baseUrl: string;
  tokens: RequestTokens;
  fetch: typeof fetch;
  connection?: HttpClient['connection'];
  locks?: HttpClient['locks'];
}

export function createHttpClient({ baseUrl, tokens, fetch, connection, locks }: HttpClientParts): HttpClient {
  const send = async (path: string, options: HttpSendOptions = {}) => {
    const response = await sendWithToken(
      () => fetch(baseUrl + path, requestOf(options, tokens.token())),
      tokens,
      options.renews,
    );
    if (response.ok) return response;
    const refusal = await refusalOf(response);
    const isOfEndedSignIn = refusal.status === 401 && tokens.signInHasEnded?.();
    throw isOfEndedSignIn ? new SignInEnded(refusal.message, refusal.data) : refusal;
  };

  const inTurn = createOneAfterAnother<string>();

  return {
    send,
    connection,
    locks,
    timers: systemTimers,
    inTurn: (thing, write) => inTurn(write, thing),
    async json(path, options) {
      const response = await send(path, options);
      if (response.status === 204) return undefined;
      const body = await textOf(response, options?.onPart);
      if (body === '' && response.status === 202) return undefined;
      return options?.isExact ? parseExactJson(body) : parseBody(body);
    },
  };
}

async function textOf(response: Response, onPart?: () => void): Promise<string> {
  if (!onPart || !response.body) return response.text();
  const decoder = new TextDecoder();
  let text = '';
  await readParts(response.body, (part) => {
    onPart();
    text += decoder.decode(part, { stream: true });
  });
  return text + decoder.decode();
}

/** Calls `onPart` with each part of a response's body that arrives. */
export async function readParts(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  onPart: (part: Uint8Array<ArrayBuffer>) => void,
): Promise<void> {
  const reader = body.getReader();
  for (let part = await reader.read(); !part.done; part = await reader.read()) onPart(part.value);
}

/**
 * Reads vertical tabs as line breaks. They come from office programs, and the browser would draw them as crossed boxes.
 */
function parseBody(body: string): unknown {
  const hasVerticalTab = /\\u000b/i.test(body);
  return JSON.parse(hasVerticalTab ? body.replaceAll(/\\(?:u000b|.)/gi, withoutVerticalTab) : body);
}

const withoutVerticalTab = (escape: string) => (escape.length > 2 ? String.raw`\n` : escape);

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
    body: options.formData ?? (sendsJson ? printExactJson(options.json) : undefined),
    signal: options.signal,
    // The browser's cache on the disk is not encrypted, and a response may contain a token. Files may be cached.
    ...(accept !== ANY_TYPE && { cache: 'no-store' }),
    ...(options.keepalive === true && { keepalive: true }),
  };
}

async function refusalOf(response: Response): Promise<HttpError> {
  const data: unknown = await response.json().catch(() => null);
  const words = isRecord(data) && isFilledText(data.message) ? data.message : null;
  return new HttpError(response.status, words ?? `Request failed with status ${response.status}`, data);
}
