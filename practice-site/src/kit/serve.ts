import type { Endpoint, ParamsOf } from '@velmora/core/http/endpoint';
import type { IncomingHttpHeaders } from 'node:http';
import * as v from 'valibot';
import type { PersonRow } from '../shared/people';
import { EventStream } from './event-stream';
import { leastReply } from './least-reply';
import { invalid, Refusal } from './refusal';
import type { Site } from './site';
import { undeclaredKeys } from './undeclared-keys';

/**
 * Serves one of the client's endpoints to signed-in people. Query, body and form arrive parsed; a request of another
 * shape, or with a key that is not declared, gets a 422. The handler returns the declared answer, a refusal, or a
 * `Response` of its own.
 */
export function serve<Declared extends Endpoint>(
  declared: Declared,
  handler: Handler<NoInfer<Declared>, PersonRow>,
): Route {
  return route(declared.method, declared.path, async (request, site) => {
    const parsed = {
      ...request,
      query: declared.query && parse(declared.query, request.query),
      body: declared.body && parse(declared.body, request.body),
      form: declared.form && parse(declared.form, request.body),
    };
    const reply: unknown = await handler(parsed as RequestOf<Declared>, site);
    const isOwnResponse = [Response, Refusal, EventStream].some((kind) => reply instanceof kind);
    if (isOwnResponse || typeof declared.answer === 'string') return reply;
    const least = leastReply(declared, reply, site.settings.leavesOut);
    // A reply that the client would turn down is the site's fault, and is better found here.
    v.assert(declared.answer, least);
    return least;
  });
}

/** Like `serve`, without asking for a sign-in. */
export const serveOpen = <Declared extends Endpoint>(
  declared: Declared,
  handler: Handler<NoInfer<Declared>, PersonRow | undefined>,
): Route => ({ ...serve(declared, handler), isOpen: true });

/**
 * A route that has no endpoint, because a browser or an element loads it. It replies with a `Response`, a refusal,
 * an event stream, nothing (204), or a value to be sent as JSON.
 */
export const route = <Path extends string>(
  method: Endpoint['method'],
  path: Path,
  handle: (request: SiteRequest<ParamsOf<Path>>, site: Site) => unknown,
): Route => ({ method, path, isOpen: false, handle: handle as Route['handle'] });

/** Like `route`, without asking for a sign-in. */
export const openRoute = <Path extends string>(
  method: Endpoint['method'],
  path: Path,
  handle: (request: SiteRequest<ParamsOf<Path>, PersonRow | undefined>, site: Site) => unknown,
): Route => ({ ...route(method, path, handle), isOpen: true });

export interface Route {
  method: Endpoint['method'];
  path: string;
  isOpen: boolean;
  handle(request: SiteRequest<Record<string, string>, PersonRow | undefined>, site: Site): unknown;
}

export interface SiteRequest<Params = Record<string, string>, Person = PersonRow> {
  person: Person;
  params: Params;
  /** The query with its bracket notation unfolded. */
  query: Record<string, unknown>;
  /** The JSON body, or a form with its bracket notation unfolded; otherwise empty. */
  body: Record<string, unknown>;
  bytes: Buffer;
  url: URL;
  headers: IncomingHttpHeaders;
  /** The live connection of the window that asks, which needs no broadcast of its own change. */
  socketId: string | null;
  /** Aborted when the client leaves. */
  signal: AbortSignal;
}

export type RequestOf<Declared extends Endpoint, Person = PersonRow> = Omit<
  SiteRequest<ParamsOf<Declared['path']>, Person>,
  'query' | 'body'
> & { [Key in 'query' | 'body' | 'form']: Parsed<Declared[Key]> };

/** What the site sends for an endpoint, before the client has parsed it. */
export type ReplyOf<Declared extends Endpoint> = Declared['answer'] extends v.GenericSchema
  ? v.InferInput<Declared['answer']>
  : Declared['answer'] extends 'events'
    ? EventStream
    : Declared['answer'] extends 'none'
      ? void
      : Response;

type Handler<Declared extends Endpoint, Person> = (
  request: RequestOf<Declared, Person>,
  site: Site,
) => Awaitable<ReplyOf<Declared> | Refusal | Response>;

type Awaitable<Value> = Value | Promise<Value>;
type Parsed<Shape> = Shape extends v.GenericSchema ? v.InferOutput<Shape> : undefined;

function parse(shape: v.GenericSchema, given: unknown): unknown {
  const parsed = v.safeParse(shape, given);
  const errors: Record<string, string[]> = {};
  if (parsed.success) {
    for (const key of undeclaredKeys(shape, given)) errors[key] = [`The site does not know "${key}".`];
    if (Object.keys(errors).length > 0) throw invalid(errors);
    return parsed.output;
  }
  for (const issue of parsed.issues) (errors[v.getDotPath(issue) ?? ''] ??= []).push(issue.message);
  throw invalid(errors);
}
