import { WEB_BUILD_CHECK_PATH } from '@velmora/core/web/platform/site-probe';
import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { Hono, type Context, type MiddlewareHandler } from 'hono';
import { cors } from 'hono/cors';
import { TrieRouter } from 'hono/router/trie-router';
import type { IncomingHttpHeaders } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { isAbort } from '../kit/background';
import { Refusal, refusal } from '../kit/refusal';
import type { Route } from '../kit/serve';
import type { Site } from '../kit/site';
import { unfoldBrackets } from '../kit/unfold-brackets';
import { DISTURB_PATH } from './disturb-routes';
import { cannedResponse, type Disturbances } from './disturbances';
import { askerOf, refusalOfBuild, refusalOfPerson, refusalOfScopes } from './guards';
import { parseBody } from './parse-body';
import type { RequestChanges } from './request-changes';
import { leaveSignalOf, responseOf } from './response-of';

export interface AskedRequest {
  method: string;
  path: string;
  query: Record<string, unknown>;
  headers: IncomingHttpHeaders;
  body: Record<string, unknown>;
  status: number;
}

export interface SiteAppParts {
  site: Site;
  routes: Route[];
  disturbances: Disturbances;
  changes: RequestChanges;
  onAnswered(request: AskedRequest): void;
  onUnknown(request: string): void;
  onFault(error: unknown): void;
}

type Env = {
  Bindings: HttpBindings;
  Variables: {
    url: URL;
    query: Record<string, unknown>;
    bytes: Buffer;
    body: Record<string, unknown>;
    losesResponse?: boolean;
  };
};

/** The way of a request: cross-origin headers, the record of requests, disturbances, guards, and then its route. */
export function createSiteApp(parts: SiteAppParts) {
  const { site, routes, disturbances, changes, onAnswered, onUnknown, onFault } = parts;
  const app = new Hono<Env>({
    // Each test starts a site, and this router has nothing to compile first.
    router: new TrieRouter(),
    // Hono's own path is partly decoded.
    getPath: (request) => new URL(request.url).pathname,
  });

  app.use(async (context, next) => {
    await next();
    // Even with this header a browser may write the response to its disk. A client that does not want this has to say
    // so in its request.
    if (!context.res.headers.has('cache-control')) context.header('cache-control', 'no-cache, private');
    if (context.req.header('origin')) context.header('access-control-allow-private-network', 'true');
  });
  // Refusals get these headers too: a page that may not read a 426 takes it for a broken connection.
  app.use(cors({ origin: (origin) => origin, maxAge: 600, exposeHeaders: ['*'] }));
  app.use(parseAndRecord(onAnswered));
  app.use(disturb(disturbances));
  app.use(async (context, next) => {
    const outdated = refusalOfBuild(site, context.env.incoming.headers);
    return outdated ? responseOf(outdated, context, onFault) : next();
  });

  for (const route of routes)
    app.on(route.method, route.path, async (context) =>
      responseOf(await changes.allOrNothing(() => handle(route, context, site), isRefused), context, onFault),
    );

  app.notFound((context) => {
    onUnknown(`${context.req.method} ${context.req.path}`);
    return responseOf(refusal(404, 'Not Found'), context, onFault);
  });
  app.onError((error, context) => {
    if (error instanceof Refusal) return responseOf(error, context, onFault);
    // A client may leave halfway through its upload.
    if (!isAbort(error) && !context.env.incoming.readableAborted)
      onFault(
        new Error(`${context.req.method} ${context.req.path} failed: ${error.message}`, { cause: error }),
      );
    return responseOf(refusal(500, 'Server Error'), context, onFault);
  });
  return app;
}

const parseAndRecord =
  (onAnswered: SiteAppParts['onAnswered']): MiddlewareHandler<Env> =>
  async (context, next) => {
    const { method, path } = context.req;
    const { headers } = context.env.incoming;
    const url = new URL(context.req.url);
    const query = unfoldBrackets(url.searchParams);
    const bytes = Buffer.from(await context.req.arrayBuffer());
    const body = await parseBody(bytes, headers['content-type'] ?? '');
    context.set('url', url);
    context.set('query', query);
    context.set('bytes', bytes);
    context.set('body', body);
    await next();
    if (context.env.incoming.socket.destroyed && context.res.headers.has(ALREADY_SENT)) return;
    onAnswered({ method, path, query, headers, body, status: context.res.status });
    if (context.var.losesResponse) await cutLine(context);
  };

const [ALREADY_SENT = ''] = RESPONSE_ALREADY_SENT.headers.keys();

const disturb =
  (disturbances: Disturbances): MiddlewareHandler<Env> =>
  async (context, next) => {
    if (context.req.path === DISTURB_PATH) return next();
    const { disturbance, hold } = disturbances.take(context.req.method, context.req.path);
    if (hold?.at === 'request') await hold.wait();
    if (disturbance?.lateMs) await setTimeout(disturbance.lateMs);

    if (disturbance?.cut) {
      await cutLine(context);
    } else if (disturbance?.answer) {
      context.res = cannedResponse(disturbance.answer);
    } else {
      await next();
    }
    if (hold?.at === 'response') await hold.wait();
    if (disturbance?.loseResponse) context.set('losesResponse', true);
  };

async function cutLine(context: Context<Env>): Promise<void> {
  const { incoming, outgoing } = context.env;
  await context.res.body?.cancel();
  // If a reused connection closes before any byte of a response, browsers repeat the request by themselves. An interim
  // response prevents that. The check whether the site can be reached gets none, because it would count as a yes.
  const isProbe = context.req.path === WEB_BUILD_CHECK_PATH;
  if (!isProbe && !outgoing.destroyed)
    await new Promise<void>((resolve) => outgoing.writeProcessing(resolve));
  incoming.socket.destroy();
  context.res = new Response(null, RESPONSE_ALREADY_SENT);
}

const isRefused = (reply: unknown) =>
  reply instanceof Refusal || (reply instanceof Response && reply.status >= 400);

function handle(route: Route, context: Context<Env>, site: Site): unknown {
  const { headers } = context.env.incoming;
  const { method, path } = context.req;
  const { person, scopes } = askerOf(site, headers);
  const refused = route.isOpen
    ? null
    : (refusalOfPerson(person, path) ?? refusalOfScopes(scopes, `${method} ${path}`));
  if (refused) return refused;
  const request = {
    ...context.var,
    person,
    params: context.req.param(),
    headers,
    socketId: context.req.header('x-socket-id') ?? null,
    signal: leaveSignalOf(context.env.outgoing),
  };
  return route.handle(request, site);
}
