import * as v from 'valibot';
import { systemTimers } from '../time/timers';
import { bracketQuery, pairsOf } from './bracket-query';
import { ANY_TYPE, type HttpClient, type HttpSendOptions } from './http-client';
import { WrongAnswerError } from './request-failures';
import { writeSurely, type Look } from './write-surely';

/** One request of the site. The client calls it and the practice site serves it, so the two cannot differ. */
export type Endpoint = Declaration & (Read | Write | Post);

interface Declaration {
  /** Each `:name` stands for one part of the path. */
  path: string;
  /** Sent in bracket notation. It arrives as text: declare its numbers with `numberAsText`. */
  query?: v.GenericSchema;
  /** Sent as JSON. */
  body?: v.GenericSchema;
  /** Sent as a multipart form, named like a query. A field may hold a file. */
  form?: v.GenericSchema;
  /** The shape of a JSON response. With "none" it is not read; "bytes" and "events" return the `Response`. */
  answer: v.GenericSchema | 'none' | 'bytes' | 'events';
  /** The site may work on it for minutes, so `call` waits longer for the response. */
  isLong?: boolean;
  /** Other requests wait for it, so `call` gives a silent line up after a few seconds. */
  isUrgent?: boolean;
}

interface Read {
  method: 'GET';
  whenLost?: never;
}

interface Write {
  method: 'PUT' | 'PATCH' | 'DELETE';
  whenLost: WhenLost;
}

/**
 * Sent twice, a POST may make two things. To be sent again it carries a key, or says that it does something else: it
 * asks and changes nothing, or it sets a thing to a state in which a repeat finds it.
 */
type Post = { method: 'POST' } & (
  | { whenLost: 'look' | 'unsure' }
  | { whenLost: 'again'; does: 'ask' | 'set' }
  | { whenLost: 'again'; body: Keyed }
  | { whenLost: 'again'; form: Keyed }
);

type Keyed = v.GenericSchema<{ client_key: string }> | v.GenericSchema<{ client_id: string }>;

/**
 * What `call` does when no response came to a request that writes, so that the site may have done it:
 *
 * - "again": it sends the request once more, since the site then does nothing twice. A POST that sets something is not
 *   sent again after a long silence, when it could undo a later one.
 * - "look": it asks the caller's `look` whether the site has done it.
 * - "unsure": it can only say that nobody knows. Choose it last.
 */
export type WhenLost = 'again' | 'look' | 'unsure';

export const endpoint = <const Declared extends Endpoint>(declared: Declared) => declared;

/**
 * Makes a declared request and checks the response against its shape. Rejects with an `HttpError` when the
 * site refuses, and with a `WrongAnswerError` when the response has another shape. `mayHaveBeenDone` tells whether
 * the site may have done what a rejected request asked for.
 */
export function call<Declared extends Endpoint>(
  http: HttpFor<Declared>,
  declared: Declared,
  ...[given]: object extends CallInput<Declared> ? [CallInput<Declared>?] : [CallInput<Declared>]
): Promise<AnswerOf<Declared>> {
  return request(http as HttpClient, declared, (given ?? {}) as AnyInput) as Promise<AnswerOf<Declared>>;
}

/** Like `call`, at an address that the site or a caller handed over in place of the declared path. */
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
  const whole = address + (address.includes('?') ? query.replace('?', '&') : query);
  return request(http as HttpClient, declared, input, whole) as Promise<AnswerOf<Declared>>;
}

/** The address of a request on the site, for a link or an element that loads it by itself. */
export function addressOf<Declared extends Endpoint>(
  declared: Declared,
  given: ParamsInput<Declared> & InputOf<Declared, 'query'>,
): string {
  return pathWithQuery(declared, given as AnyInput);
}

/** A list that leaves out its rows of a wrong shape. */
export const rowsOf = <Row extends v.GenericSchema>(row: Row) =>
  v.pipe(
    v.custom<v.InferInput<Row>[]>(Array.isArray, 'Expected a list'),
    v.transform((rows) =>
      rows.flatMap((each): v.InferOutput<Row>[] => {
        const parsed = v.safeParse(row, each);
        return parsed.success ? [parsed.output] : [];
      }),
    ),
  );

/** A number in a query or a form, where it travels as text. */
export const numberAsText = v.pipe(v.union([v.number(), v.string()]), v.transform(Number), v.number());

/** An id that the site may send as a number. It is only ever compared and sent back. */
export const idAsText = v.pipe(v.union([v.string(), v.number()]), v.transform(String));

/** A boolean in a query or a form, where it travels as "true", "false", "1" or "0". */
export const booleanAsText = v.pipe(
  v.union([v.boolean(), v.picklist(['true', 'false', '1', '0'])]),
  v.transform((value) => value === true || value === 'true' || value === '1'),
);

/** A field that may be missing, and counts as missing when it has a wrong shape. */
export const orAbsent = <Shape extends v.GenericSchema>(shape: Shape) =>
  v.fallback(v.optional(shape), undefined);

export type ParamsOf<Path extends string> = Record<ParamNames<Path>, string>;

export type AnswerOf<Declared extends Endpoint> = Declared['answer'] extends v.GenericSchema
  ? v.InferOutput<Declared['answer']>
  : Declared['answer'] extends 'none'
    ? void
    : Response;

export type CallInput<Declared extends Endpoint> = ParamsInput<Declared> & AddressedInput<Declared>;

type AddressedInput<Declared extends Endpoint> = InputOf<Declared, 'query'> &
  InputOf<Declared, 'body'> &
  InputOf<Declared, 'form'> &
  LookInput<Declared> &
  CallOptions;

type LookInput<Declared extends Endpoint> = Declared extends { whenLost: 'look' }
  ? { look: Look<AnswerOf<Declared>> }
  : object;

export type CallOptions = Pick<HttpSendOptions, 'signal' | 'keepalive' | 'headers' | 'renews'>;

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

/** A query, body or form may be left out when none of its fields is required. */
type InputOf<Declared, Key extends string> =
  Declared extends Record<Key, infer Shape extends v.GenericSchema>
    ? object extends v.InferInput<Shape>
      ? Partial<Record<Key, v.InferInput<Shape>>>
      : Record<Key, v.InferInput<Shape>>
    : object;

interface AnyInput extends CallOptions {
  params?: Record<string, string | number>;
  query?: object;
  body?: unknown;
  form?: object;
  look?: Look<unknown>;
}

const ACCEPTS = { none: 'application/json', bytes: ANY_TYPE, events: 'text/event-stream' };

async function request(
  http: HttpClient,
  declared: Endpoint,
  given: AnyInput,
  address = pathWithQuery(declared, given),
): Promise<unknown> {
  const { method, answer } = declared;
  const { params: _params, query: _query, body, form, look, ...rest } = given;
  const options: HttpSendOptions = {
    method,
    ...(body !== undefined && { json: body }),
    ...(form && { formData: formDataOf(form) }),
    ...rest,
  };

  const send = async (sent: HttpSendOptions) => {
    if (typeof answer !== 'string') return parsedAnswer(declared, answer, await http.json(address, sent));
    const response = await http.send(address, { ...sent, accept: ACCEPTS[answer] });
    return answer === 'none' ? undefined : response;
  };
  if (method === 'GET') return send(options);
  const { timers = systemTimers } = http;
  return writeSurely(http, declared, { timers, address, options, look, send });
}

function parsedAnswer(declared: Endpoint, shape: v.GenericSchema, answer: unknown): unknown {
  const parsed = v.safeParse(shape, answer);
  if (parsed.success) return parsed.output;
  throw new WrongAnswerError(warnOfWrongAnswer(declared, parsed.issues[0]));
}

/** Logs and returns a line that names the failing place, but not its value, which may be a secret. */
export function warnOfWrongAnswer({ method, path }: Endpoint, issue: v.BaseIssue<unknown>): string {
  const fault = `${method} ${path}: unexpected response at "${v.getDotPath(issue) ?? ''}"`;
  console.warn(`[site] ${fault}`);
  return fault;
}

function pathWithQuery({ path }: Endpoint, { params = {}, query = {} }: AnyInput): string {
  return path.replace(/:(\w+)/g, (_, name: string) => pathPartOf(name, params[name])) + bracketQuery(query);
}

function pathPartOf(name: string, value: string | number | undefined): string {
  const text = String(value ?? '');
  // Even percent-encoded, "." and ".." would lead to another address, and so would an empty part.
  if (text === '' || text === '.' || text === '..')
    throw new RangeError(`"${text}" cannot be the ${name} of a path`);
  return encodeURIComponent(text);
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
