import { execFile, spawn } from 'node:child_process';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { isAskedFromHere } from '../server/asked-from-here';
import { listen } from '../server/listen';
import { sitePage } from '../shared/site-page';

/** Plays GitHub: real git over HTTP on this computer. `allows` decides who may read or write a repository. */
export interface GitServer {
  /** An origin. A repository lies at `<address>/<owner>/<name>.git`. */
  readonly address: string;
  /** Makes an empty repository "owner/name" whose default branch is `main`, and returns its folder. */
  makeRepository(repository: string): Promise<string>;
  close(): Promise<void>;
}

export interface GitServerOptions {
  /** Where the repositories are kept. */
  readonly folder: string;
  /** A free port is taken if none is given. */
  readonly port?: number;
  /** Whether the sockets of the computer's other users are cut. */
  readonly forOneUser?: boolean;
  /** The token is null when the request has none. The response waits for the result. */
  allows(access: { token: string | null; repository: string; writes: boolean }): boolean | Promise<boolean>;
}

const GIT_PATH = /^\/([\w-]+\/[\w.-]+)\.git\/(info\/refs|git-upload-pack|git-receive-pack)$/;
const COMPARE_PATH = /^\/[\w-]+\/[\w.-]+\/compare\/./;
/** The environment of every git command. Without HOME, the developer's own git settings have no effect. */
export const GIT_VARIABLES = { PATH: process.env.PATH, GIT_CONFIG_NOSYSTEM: '1' };

export async function startGitServer({
  folder,
  port = 0,
  forOneUser = false,
  allows,
}: GitServerOptions): Promise<GitServer> {
  const { server, address } = await listen({ port, forOneUser });

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<unknown> {
    const url = new URL(request.url ?? '/', address);
    if (COMPARE_PATH.test(url.pathname)) return sendComparePage(response);
    const repository = GIT_PATH.exec(url.pathname)?.[1];
    if (!repository || !isAskedFromHere(request)) return response.writeHead(404).end();
    const writes =
      url.pathname.endsWith('/git-receive-pack') || url.searchParams.has('service', 'git-receive-pack');
    if (!(await allows({ token: tokenOf(request), repository, writes }))) {
      return response.writeHead(401, { 'WWW-Authenticate': 'Basic realm="git"' }).end();
    }
    return runBackend(folder, url, request, response);
  }
  server.on(
    'request',
    (request, response) => void respond(request, response).catch(() => response.destroy()),
  );

  return {
    address,
    async makeRepository(repository) {
      const path = join(folder, `${repository}.git`);
      const args = ['init', '--quiet', '--bare', '--initial-branch=main', path];
      await promisify(execFile)('git', args, { env: GIT_VARIABLES });
      return path;
    },
    close() {
      server.closeAllConnections();
      return new Promise((resolve) => server.close(() => resolve()));
    },
  };
}

async function sendComparePage(response: ServerResponse): Promise<void> {
  const page = sitePage(
    '建立 pull request',
    '<p>在真正的 GitHub 上，這一頁會比較分支並建立 pull request。練習用的 GitHub 只保存分支。',
  );
  response.writeHead(200, Object.fromEntries(page.headers)).end(await page.text());
}

/** As on GitHub, the token is the password of a Basic sign-in, under any user name. */
function tokenOf({ headers }: IncomingMessage): string | null {
  const credentials = /^Basic (.+)$/i.exec(headers.authorization ?? '')?.[1];
  return credentials
    ? Buffer.from(credentials, 'base64')
        .toString()
        .replace(/^[^:]*:/, '')
    : null;
}

/** `git http-backend` is a CGI program: it reads the request from variables, and prints headers and then the body. */
function runBackend(folder: string, url: URL, request: IncomingMessage, response: ServerResponse): void {
  const backend = spawn('git', ['-c', 'http.receivepack=true', 'http-backend'], {
    stdio: ['pipe', 'pipe', 'ignore'],
    env: {
      ...GIT_VARIABLES,
      GIT_PROJECT_ROOT: folder,
      GIT_HTTP_EXPORT_ALL: '1',
      GIT_PROTOCOL: request.headers['git-protocol']?.toString(),
      REQUEST_METHOD: request.method,
      PATH_INFO: url.pathname,
      QUERY_STRING: url.search.slice(1),
      CONTENT_TYPE: request.headers['content-type'],
      HTTP_CONTENT_ENCODING: request.headers['content-encoding'],
    },
  });
  backend.on('error', () => response.destroy());
  // The backend may respond before it has read everything.
  request.pipe(backend.stdin).on('error', () => {});
  response.on('close', () => backend.kill());

  const printed: Buffer[] = [];
  backend.stdout.on('data', (bytes: Buffer) => printed.push(bytes));
  backend.on('close', () => {
    const whole = Buffer.concat(printed);
    const headEnd = whole.indexOf('\r\n\r\n');
    if (headEnd < 0) return response.destroy();
    const lines = whole.toString('utf8', 0, headEnd).split('\r\n');
    const { Status = '200', ...headers } = Object.fromEntries(
      lines.map((line) => line.split(': ') as [string, string]),
    );
    return response.writeHead(Number.parseInt(Status), headers).end(whole.subarray(headEnd + 4));
  });
}
