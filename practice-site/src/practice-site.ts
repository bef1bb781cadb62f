import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { announceNotices } from './announce-notices';
import { isAskedFromHere } from './asked-from-here';
import { firstWorkspace } from './first-workspace';
import { createLiveSocket, type LiveSocket } from './live-socket';
import { isOfAnotherUser } from './other-users';
import { matchPath, refusal, type Route, type SiteAnswer } from './route';
import { routes as allRoutes } from './routes';
import { BROADCAST_KEY } from './routes/start-up';
import { createSyncService, type SyncService } from './sync-service/sync-service';
import { createSyncTokens, type SyncTokens } from './sync-service/sync-tokens';
import { createTables, type SiteData, type SiteTables } from './tables';
import { createSiteTokens, type SiteTokens } from './tokens';

export interface PracticeSiteOptions {
  /** A free port is taken when none is named. */
  port?: number;
  data?: SiteData;
  now?(): number;
  /** How long an access token lives. */
  accessSeconds?: number;
}

export interface PracticeSite {
  address: string;
  server: Server;
  tables: SiteTables;
  tokens: SiteTokens;
  syncTokens: SyncTokens;
  /** What keeps the clients' own databases in step with the tables. */
  sync: SyncService;
  /** What tells the clients at once. */
  live: LiveSocket;
  now(): number;
  /** What may be changed while the site runs. */
  settings: { minimumBuild: number; accessSeconds: number };
  /** Every request so far, as it was answered. */
  asked: AskedRequest[];
  /** Requests that no route knows. Whatever is left of them fails the closing, so that every test tells of them. */
  unknown: string[];
  /** Answers matching requests otherwise: late, with a refusal, or never. The answer takes it back. */
  disturb(disturbance: Disturbance): () => void;
  /** Runs when the site ends, for what a part of it holds open. */
  atEnd(work: () => void | Promise<void>): void;
  close(): Promise<void>;
}

export interface AskedRequest {
  method: string;
  path: string;
  headers: IncomingMessage['headers'];
  body: Record<string, unknown>;
  status: number;
}

export interface Disturbance {
  method?: string;
  /** The whole path or its beginning, when it ends in "*". Every path when none is named. */
  path?: string;
  except?: string;
  lateMs?: number;
  answer?: SiteAnswer;
  /** The connection is cut without an answer. */
  cut?: boolean;
  /** How many requests it disturbs; all of them when not named. */
  times?: number;
}

/** A small site to develop and test against, for the programs and pages of one user of one computer. */
export async function startPracticeSite(options: PracticeSiteOptions = {}): Promise<PracticeSite> {
  const now = options.now ?? Date.now;
  const settings = { minimumBuild: 1, accessSeconds: options.accessSeconds ?? 3600 };
  const disturbances = new Set<Disturbance>();
  const endings: (() => void | Promise<void>)[] = [];
  const server = createServer((request, response) => {
    if (!isAskedFromHere(request)) return void response.writeHead(403).end();
    answer(request, response).catch((error: unknown) => {
      console.error('[practice site]', error);
      if (!response.headersSent) response.writeHead(500, corsHeaders(request));
      response.end();
    });
  });
  server.on('connection', (socket) => isOfAnotherUser(socket) && socket.destroy());
  // Before those who serve the sockets, which leave a closed one alone.
  server.on('upgrade', (request) => isAskedFromHere(request) || request.socket.destroy());
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(options.port ?? 0, '127.0.0.1', resolve);
  });

  const tables = createTables(options.data ?? firstWorkspace(now()));
  const syncTokens = createSyncTokens(now);
  const site: PracticeSite = {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    server,
    tables,
    tokens: createSiteTokens({ now, accessSeconds: () => settings.accessSeconds }),
    syncTokens,
    sync: createSyncService({ server, tables, now, check: syncTokens.check }),
    live: createLiveSocket({ server, key: BROADCAST_KEY }),
    now,
    settings,
    asked: [],
    unknown: [],
    disturb(disturbance) {
      disturbances.add(disturbance);
      return () => void disturbances.delete(disturbance);
    },
    atEnd: (work) => void endings.push(work),
    async close() {
      for (const end of endings) await end();
      site.sync.close();
      site.live.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      if (site.unknown.length > 0) throw new Error(`No route knows ${site.unknown.join(', ')}.`);
    },
  };

  announceNotices(tables, site.live);

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? '/', site.address);
    const method = request.method ?? 'GET';
    const bytes = await readBytes(request);
    const body = readBody(bytes, request.headers['content-type'] ?? '');
    const send = (given: SiteAnswer) => {
      const status = given.status ?? 200;
      if (method !== 'OPTIONS')
        site.asked.push({ method, path: url.pathname, headers: request.headers, body, status });
      const isJson = given.text === undefined && given.body !== undefined;
      response.writeHead(status, {
        'cache-control': 'no-store',
        ...(isJson && { 'content-type': 'application/json' }),
        ...(given.text !== undefined && { 'content-type': 'text/html; charset=utf-8' }),
        ...corsHeaders(request),
        ...given.headers,
      });
      response.end(isJson ? JSON.stringify(given.body) : given.text);
    };

    if (method === 'OPTIONS') return send({ status: 204 });

    const disturbance = [...disturbances].find((each) => disturbs(each, method, url.pathname));
    if (disturbance) {
      if (disturbance.times !== undefined && --disturbance.times <= 0) disturbances.delete(disturbance);
      if (disturbance.lateMs) await new Promise((resolve) => setTimeout(resolve, disturbance.lateMs));
      if (disturbance.cut) return void request.socket.destroy();
      if (disturbance.answer) return send(disturbance.answer);
    }

    if (isOutdated(request)) {
      return send({
        status: 426,
        body: {
          message: '這個版本已經停止支援，請更新程式。',
          updateUrl: `${site.address}/download`,
          minimumBuild: settings.minimumBuild,
        },
      });
    }

    const found = find(method, url.pathname);
    if (!found) {
      site.unknown.push(`${method} ${url.pathname}`);
      return send(refusal(404, 'Not Found'));
    }
    const personId = site.tokens.personOf(request.headers.authorization?.replace(/^Bearer /, '') ?? '');
    const person = personId === null ? undefined : site.tables.people.get(personId);
    if (!person && !found.route.open) return send(refusal(401, 'Unauthenticated.'));
    if (person?.phoneVerificationRequired && !found.route.open && !BEFORE_THE_PHONE.test(url.pathname)) {
      const body = { message: '請先驗證手機號碼。', code: 'phone_verification_required' };
      return send({ status: 403, body });
    }
    send(
      await found.route.answer(
        {
          method,
          path: url.pathname,
          parts: found.parts,
          query: url.searchParams,
          headers: request.headers,
          bytes,
          body,
          person: person!,
          socketId: (request.headers['x-socket-id'] as string | undefined) ?? null,
        },
        site,
      ),
    );
  }

  const isOutdated = (request: IncomingMessage) => {
    const platform = request.headers['x-client-platform'];
    const build = Number(request.headers['x-client-build']);
    return platform !== undefined && platform !== 'linux' && build < settings.minimumBuild;
  };

  return site;
}

/** What a person whose phone is still to be verified may ask for: the way in, and the sign-out. */
const BEFORE_THE_PHONE = /^\/(workspace\/api\/|api\/message\/token$)/;

function find(method: string, path: string): { route: Route; parts: Record<string, string> } | undefined {
  for (const route of allRoutes) {
    const parts = route.method === method && matchPath(route.path, path);
    if (parts) return { route, parts };
  }
  return undefined;
}

function disturbs(disturbance: Disturbance, method: string, path: string): boolean {
  const matches = (pattern: string) =>
    pattern.endsWith('*') ? path.startsWith(pattern.slice(0, -1)) : path === pattern;
  if (disturbance.method && disturbance.method !== method) return false;
  if (disturbance.except && matches(disturbance.except)) return false;
  return disturbance.path === undefined || matches(disturbance.path);
}

async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

function readBody(bytes: Buffer, type: string): Record<string, unknown> {
  if (bytes.length === 0) return {};
  if (type.startsWith('application/json')) {
    const value: unknown = JSON.parse(bytes.toString());
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
  }
  if (type.startsWith('application/x-www-form-urlencoded'))
    return Object.fromEntries(new URLSearchParams(bytes.toString()));
  return {};
}

/** Sent on refusals too: a page that may not read a 426 takes it for a broken line. */
function corsHeaders(request: IncomingMessage): Record<string, string> {
  const origin = request.headers.origin;
  if (!origin) return {};
  return {
    'access-control-allow-origin': origin,
    'access-control-allow-methods': 'GET, POST, PATCH, PUT, DELETE',
    'access-control-allow-headers':
      'Accept, Authorization, Content-Type, X-Requested-With, X-Client-Platform, X-Client-Build, X-Socket-ID',
    'access-control-max-age': '600',
    'access-control-allow-private-network': 'true',
    vary: 'Origin',
  };
}
