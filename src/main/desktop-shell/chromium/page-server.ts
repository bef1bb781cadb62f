import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { DeskQuestion } from '../../../shared/stand-in/desk';
import { PAGE_HOST, PAGE_ORIGIN, programAddressOf } from './addresses';

export type SchemeHandler = (request: Request) => Response | Promise<Response>;

export interface PageServer {
  readonly port: number;
  /**
   * The server only responds to requests with this cookie, because other programs on this computer can reach its port
   * too.
   */
  readonly cookie: { name: string; value: string };
  close(): Promise<void>;
}

export interface PageServerParts {
  handler: () => SchemeHandler | undefined;
  /** Whether the main process handles what a page was about to do. */
  isTaken: (question: DeskQuestion) => boolean;
}

/** Serves the program's pages to the browser, using the handler of the program's own scheme. */
export async function startPageServer(parts: PageServerParts): Promise<PageServer> {
  const cookie = { name: 'velmora-key', value: randomBytes(24).toString('hex') };
  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      // When a page reloads, its unfinished requests are closed. That is not an error.
      if (!response.destroyed) console.error(`${request.url} was not answered:`, error);
      response.destroy();
    });
  });

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const hasKey = (request.headers.cookie ?? '').split('; ').includes(`${cookie.name}=${cookie.value}`);
    // The browser sends no cookies when it fetches a service worker's script. That script is no secret.
    const isServiceWorker =
      request.headers['service-worker'] === 'script' && /^\/[\w-]+\.js$/.test(request.url ?? '');
    if (!(hasKey || isServiceWorker) || request.headers.host !== PAGE_HOST) {
      response.writeHead(403).end();
    } else if (request.url === '/favicon.ico') {
      // Only this browser requests an icon, and a 404 would look like an error in the page.
      response.writeHead(204).end();
    } else if (request.url === '/-/ask') {
      const question = JSON.parse(await textOf(request)) as DeskQuestion;
      response.end(parts.isTaken(question) ? 'taken' : '');
    } else if (request.url?.startsWith('/-/')) {
      // Declares an empty icon, so that the browser does not request one.
      response.writeHead(200, { 'content-type': 'text/html' }).end('<link rel="icon" href="data:,">');
    } else {
      await answerByScheme(request, response, parts.handler());
    }
  }

  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    port: (server.address() as AddressInfo).port,
    cookie,
    close() {
      server.closeAllConnections();
      return new Promise((resolve) => server.close(() => resolve()));
    },
  };
}

async function answerByScheme(
  request: IncomingMessage,
  response: ServerResponse,
  handler: SchemeHandler | undefined,
): Promise<void> {
  const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
  const answered = await handler?.(
    new Request(programAddressOf(`${PAGE_ORIGIN}${request.url}`), {
      method: request.method,
      headers: Object.entries(request.headers).flatMap(([name, value]): [string, string][] =>
        typeof value === 'string' && name !== 'cookie' ? [[name, value]] : [],
      ),
      ...(hasBody ? { body: Readable.toWeb(request) as ReadableStream, duplex: 'half' } : {}),
    }),
  );
  if (!answered) {
    response.writeHead(404).end();
    return;
  }
  const headers = new Headers(answered.headers);
  const policy = headers.get('content-security-policy');
  if (policy) headers.set('content-security-policy', withViewsAllowed(policy));
  // The browser only caches compiled code for files that it caches. The names of these files change with their
  // content, so they can be cached for ever.
  if (answered.ok && request.url?.startsWith('/assets/'))
    headers.set('cache-control', 'max-age=31536000, immutable');
  response.writeHead(answered.status, Object.fromEntries(headers));
  if (answered.body) await pipeline(Readable.fromWeb(answered.body as never), response);
  else response.end();
}

/**
 * In the stand-in, a view over a page is a frame, which the program's policy forbids. This allows frames and changes
 * nothing else.
 */
function withViewsAllowed(policy: string): string {
  return policy.replace(/\b(frame-src|frame-ancestors) 'none'/g, "$1 'self'");
}

async function textOf(request: IncomingMessage): Promise<string> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  return Buffer.concat(pieces).toString('utf8');
}
