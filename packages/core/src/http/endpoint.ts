import * as v from 'valibot';
import { LongNumber } from '../json/long-number';
import { systemTimers } from '../time/timers';
import { isPlainRecord } from '../value/is-plain-record';
import { bracketQuery, pairsOf } from './bracket-query';
import { earlyIds } from './early-ids';
import { ANY_TYPE, type HttpClient, type HttpSendOptions, readParts } from './http-client';
import { WrongAnswerError } from './request-failures';
import { rememberMade } from './find-new';
import type { Look } from './repeat-until-known';
import { sendRead } from './send-read';
import { sendWrite } from './send-write';

/** Describes a request to the site. The client sends it and the practice site serves it, so both use the same types. */
export type Endpoint = Declaration & (Read | Write | Post);

interface Declaration {
  /** Each `:name` is a parameter for one part of the path. */
  path: string;
  /** Sent in bracket notation. The server receives texts, so declare numbers with `numberAsText`. */
  query?: v.GenericSchema;
  /** Sent as JSON. */
  body?: v.GenericSchema;
  /** Sent as a multipart form with the names of bracket notation. A field may be a file. */
  form?: v.GenericSchema;
  /**
   * The shape of the JSON response. "none" means that the response is not read. With "bytes", `call` returns the whole
   * file, and with "events" the `Response`.
   */
  answer: v.GenericSchema | 'none' | 'bytes' | 'events';
  /**
   * The response contains data of any shape that may be sent back, so it is read without any change. Each number that
   * JavaScript would round is a `LongNumber`, which `v.number()` does not accept.
   */
  isExact?: boolean;
  /** The site may need minutes for this request, so `call` waits longer for the response. */
  isLong?: boolean;
  /** For a long request: what it makes can be found from its beginning, so a `look` need not go on for minutes. */
  isFoundAtOnce?: boolean;
  /**
   * This POST uses the saved settings of the thing in its address, so it takes its turn among the changes of that thing.
   */
  usesSettings?: boolean;
  /**
   * The request is repeated until the site has responded, however long the connection is lost or the site is busy. This is
   * for what a press or a drag changes on the screen at once, so that nobody waits for the response. A form with a button
   * must tell at last that the device is offline.
   */
  isPatient?: boolean;
}

interface Read {
  method: 'GET';
  whenLost?: never;
}

interface Write {
  method: 'PUT' | 'PATCH' | 'DELETE';
  whenLost: WhenLost;
  does?: 'set' | 'act';
}

/** If a POST is sent twice, two things may be created, started or paid for. So it must say why it may be sent again. */
type Post = { method: 'POST' } & (
  | { whenLost: 'if-missing' | 'look' | 'unsure'; does?: 'set' }
  | { whenLost: 'again'; does: Does }
);

/**
 * - "ask": the request only reads.
 * - "set": it sets a value, also if the site can only toggle that. It waits for earlier changes of the same thing, so it
 *   can be sent again even after half a minute of silence: no newer value is replaced. Without an id in its address, it
 *   waits for nothing, so something that another request can undo, such as a block, is an "act".
 * - "act": sent again at once, it changes nothing, but after a silence it would do harm. For example, it would mark newer
 *   messages as read. It does not wait for other changes.
 */
export type Does = 'ask' | 'set' | 'act';

/**
 * What `call` does if a request that changes something got no response, so that nobody knows whether the site has
 * carried it out. It waits for the connection first.
 *
 * - "again": it sends the request again. This is for what sets a value. With a `look`, it asks that one first, because the
 *   site may refuse to do the same twice.
 * - "if-missing": it calls the `look` of the caller, which finds out whether the site has carried out the request, and
 *   sends it again only if it has not. This is for what creates something without any cost, and for what toggles.
 * - "look": it calls the `look`, but never sends the request again by itself. This is for what pays, starts something or
 *   tells somebody. If the look finds nothing, the site may still be at work, so the person decides.
 * - "unsure": it rejects, and the person is told that nobody knows the outcome. Choose it last.
 */
export type WhenLost = 'again' | 'if-missing' | 'look' | 'unsure';

export const endpoint = <const Declared extends Endpoint>(declared: Declared) => declared;

/**
 * Sends a declared request and checks the shape of the response. Rejects with an `HttpError` if the site refuses, and
 * with a `WrongAnswerError` if the response has another shape. For a rejected request, `mayHaveBeenDone` tells whether
 * the site may have carried it out.
 */
export function call<Declared extends Endpoint>(
  http: HttpFor<Declared>,
  declared: Declared,
  ...[given]: object extends CallInput<Declared> ? [CallInput<Declared>?] : [CallInput<Declared>]
): Promise<AnswerOf<Declared>> {
  return requestBySiteIds(http as HttpClient, declared, (given ?? {}) as AnyInput) as Promise<
    AnswerOf<Declared>
  >;
}

/**
 * Like `call`, but uses an address that the site has sent instead of the declared path. It may be a path or a whole address.
 * The host is left out, because the request contains the person's token and must go to the site.
 */
export function callAt<Declared extends Endpoint>(
  http: HttpFor<Declared>,
  declared: Declared,
  address: string,
  ...[given]: object extends AddressedInput<Declared>
    ? [AddressedInput<Declared>?]
    : [AddressedInput<Declared>]
): Promise<AnswerOf<Declared>> {
  const input = (given ?? {}) as AnyInput;
  const query = bracketQuery(input.query ?? {});
  const { pathname, search } = new URL(address, 'https://site.invalid');
  const path = `/${pathname.replace(/^\/+|\/+$/g, '')}${search}`;
  const whole = path + (search ? query.replace('?', '&') : query);
  return requestBySiteIds(http as HttpClient, declared, input, whole) as Promise<AnswerOf<Declared>>;
}

/** The address of a request, for a link or an element such as a picture. */
export function addressOf<Declared extends Endpoint>(
  declared: Declared,
  given: ParamsInput<Declared> & InputOf<Declared, 'query'>,
): string {
  return pathWithQuery(declared, given as AnyInput);
}

/** A list in which broken rows are left out. */
export const rowsOf = <Row extends v.GenericSchema>(row: Row) =>
  v.pipe(
    v.custom<v.InferInput<Row>[]>(Array.isArray, 'Expected a list'),
    v.transform((rows) =>
      rows.flatMap((each): v.InferOutput<Row>[] => {
        const parsed = v.safeParse(row, each);
        return parsed.success ? [parsed.output] : [];
      }),
    ),
    // For the list of all requests in `docs/site.md`.
    v.metadata({ row }),
  );

/** A number in a query or a form, which is sent as a text. */
export const numberAsText = v.pipe(v.union([v.number(), v.string()]), v.transform(Number), v.number());

/** An id that the site may send as a number. */
export const idAsText = v.pipe(
  v.union([v.string(), v.number(), v.instance(LongNumber)]),
  v.transform(String),
);
export const idOrNull = v.nullish(idAsText, null);

/** An optional field. A value of a wrong shape counts as missing. */
export const lenientOptional = <Shape extends v.GenericSchema>(shape: Shape) =>
  v.fallback(v.optional(shape), undefined);

export type ParamsOf<Path extends string> = Record<ParamNames<Path>, string>;

export type AnswerOf<Declared extends Endpoint> = Declared['answer'] extends v.GenericSchema
  ? v.InferOutput<Declared['answer']>
  : Declared['answer'] extends 'none'
    ? void
    : Declared['answer'] extends 'bytes'
      ? Blob
      : Response;

export type CallInput<Declared extends Endpoint> = ParamsInput<Declared> & AddressedInput<Declared>;

type AddressedInput<Declared extends Endpoint> = InputOf<Declared, 'query'> &
  FreshInputOf<Declared, 'body'> &
  FreshInputOf<Declared, 'form'> &
  LookInput<Declared> &
  CallOptions;

type LookInput<Declared extends Endpoint> = Declared extends { whenLost: 'if-missing' | 'look' }
  ? { look: Look<AnswerOf<Declared>> }
  : Declared extends { whenLost: 'again' }
    ? { look?: Look<AnswerOf<Declared>> | undefined }
    : object;

export interface CallOptions extends Pick<HttpSendOptions, 'signal' | 'keepalive' | 'headers' | 'renews'> {
  /** For a request that only some screens show at once. Otherwise its endpoint tells whether it is patient. */
  isPatient?: boolean | undefined;
}

type HttpFor<Declared extends Endpoint> = Pick<
  HttpClient,
  Declared['answer'] extends string ? 'send' : 'json'
>;

type ParamNames<Path> = Path extends `${string}:${infer Rest}`
  ? Rest extends `${infer Name}/${infer More}`
    ? Name | ParamNames<More>
    : Rest
  : never;

type ParamsInput<Declared extends Endpoint> = [ParamNames<Declared['path']>] extends [never]
  ? object
  : { params: Record<ParamNames<Declared['path']>, string | number> };

/** A query, body or form can be left out if all of its fields are optional. */
type InputOf<Declared, Key extends string> =
  Declared extends Record<Key, infer Shape extends v.GenericSchema>
    ? object extends v.InferInput<Shape>
      ? Partial<Record<Key, v.InferInput<Shape>>>
      : Record<Key, v.InferInput<Shape>>
    : object;

/** A value, or a function that makes it anew for each try, because others may have changed something in between. */
export type Fresh<Value> = Value | (() => Promise<Value>);

/** The whole body may be made anew, or only some of its values. */
type FreshInputOf<Declared, Key extends string> = {
  [Name in keyof InputOf<Declared, Key>]: Fresh<FreshValues<InputOf<Declared, Key>[Name]>>;
};
type FreshValues<Body> = { [Key in keyof Body]: Fresh<Body[Key]> };

interface AnyInput extends CallOptions {
  params?: Record<string, string | number>;
  query?: object;
  body?: unknown;
  form?: object;
  look?: Look<unknown>;
}

const ACCEPTS = { none: 'application/json', bytes: ANY_TYPE, events: 'text/event-stream' };

/** Waits for the ids of things that are on the screen although the site has not created them yet. */
async function requestBySiteIds(
  http: HttpClient,
  declared: Endpoint,
  given: AnyInput,
  address = pathWithQuery(declared, given),
): Promise<unknown> {
  const found = earlyIds.withSiteIds(address, given.body);
  const parts = found instanceof Promise ? await found : found;
  return request(http, declared, { ...given, body: parts.body }, parts.address);
}

async function request(
  // Fakes of tests may have no timers.
  http: Omit<HttpClient, 'timers'> & Partial<Pick<HttpClient, 'timers'>>,
  declared: Endpoint,
  given: AnyInput,
  address = pathWithQuery(declared, given),
): Promise<unknown> {
  const { method, answer, isExact } = declared;
  const { params: _params, query: _query, body, form, look, isPatient = declared.isPatient, ...rest } = given;
  const options: HttpSendOptions = {
    method,
    ...(body !== undefined && !isFresh(body) && { json: body }),
    ...(form && !isFresh(form) && { formData: formDataOf(form) }),
    ...(isExact && { isExact }),
    ...rest,
  };
  const { fromSite = (read) => read() }: Pick<HttpClient, 'fromSite'> = http;
  const makeOptions = () =>
    fromSite(async () => {
      await look?.prepare?.();
      return {
        ...options,
        ...(isFresh(body) && { json: await valuesOf(body) }),
        ...(isFresh(form) && { formData: formDataOf((await valuesOf(form)) as object) }),
      };
    });

  const send = async (sent: HttpSendOptions) => {
    if (typeof answer !== 'string') return parsedAnswer(declared, answer, await http.json(address, sent));
    const response = await http.send(address, { ...sent, accept: ACCEPTS[answer] });
    if (answer === 'bytes') return wholeFile(response, sent.onPart);
    return answer === 'none' ? undefined : response;
  };
  const { timers = systemTimers } = http;
  if (method === 'GET') return sendRead(http, declared, { timers, options, isPatient, send });
  const isReady = !look?.prepare && !isFresh(body) && !isFresh(form);
  const write = {
    timers,
    address,
    options,
    look: look && Object.assign(() => fromSite(look), look),
    isPatient,
    send,
    ...(!isReady && { makeOptions }),
  };
  const result = await sendWrite(http, declared, write);
  if (method === 'POST') rememberMade(declared, result);
  return result;
}

/** Reads the file here, so that the time limit of the request also ends one whose bytes stop arriving. */
async function wholeFile({ body, headers }: Response, onPart = () => {}): Promise<Blob> {
  const parts: BlobPart[] = [];
  const keep = (part: Uint8Array<ArrayBuffer>) => {
    onPart();
    parts.push(part);
  };
  if (body) await readParts(body, keep);
  return new Blob(parts, { type: headers.get('Content-Type') ?? '' });
}

function parsedAnswer(declared: Endpoint, shape: v.GenericSchema, answer: unknown): unknown {
  const parsed = v.safeParse(shape, answer);
  if (parsed.success) return parsed.output;
  throw new WrongAnswerError(warnOfWrongAnswer(declared, parsed.issues[0]));
}

/** Logs and returns a message with the position of the error. The value is left out, because it may be secret. */
function warnOfWrongAnswer({ method, path }: Endpoint, issue: v.BaseIssue<unknown>): string {
  const fault = `${method} ${path}: unexpected response at "${v.getDotPath(issue) ?? ''}"`;
  console.warn(`[site] ${fault}`);
  return fault;
}

function pathWithQuery({ path }: Endpoint, { params = {}, query = {} }: AnyInput): string {
  return path.replace(/:(\w+)/g, (_, name: string) => pathPartOf(name, params[name])) + bracketQuery(query);
}

function pathPartOf(name: string, value: string | number | undefined): string {
  const text = String(value ?? '');
  // The path parts "." and ".." would lead to another address, even if percent-encoded. An empty part would too.
  if (text === '' || text === '.' || text === '..')
    throw new RangeError(`"${text}" cannot be the ${name} of a path`);
  return encodeURIComponent(text);
}

const isMaker = (value: unknown) => typeof value === 'function';

const isFresh = (body: unknown) =>
  isMaker(body) || (isPlainRecord(body) && Object.values(body).some(isMaker));

async function valuesOf(fresh: unknown): Promise<unknown> {
  const body: unknown = typeof fresh === 'function' ? await fresh() : fresh;
  if (!isPlainRecord(body)) return body;
  const made = Object.entries(body).map(async ([key, value]): Promise<[string, unknown]> => [
    key,
    typeof value === 'function' ? await value() : value,
  ]);
  return Object.fromEntries(await Promise.all(made));
}

function formDataOf(fields: object): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields) as [string, unknown][]) {
    if (value instanceof Blob) {
      form.append(name, value);
    } else if (Array.isArray(value) && value.some((item) => item instanceof Blob)) {
      for (const file of value as Blob[]) form.append(`${name}[]`, file);
    } else {
      const pairs: [string, string][] = [];
      pairsOf({ [name]: value }, [], pairs);
      for (const pair of pairs) form.append(...pair);
    }
  }
  return form;
}
