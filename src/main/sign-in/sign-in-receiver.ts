import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Timers } from '@velmora/core/time/timers';
import type { SignInAnswer } from '../../shared/sign-in-answer';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { OpenOutside } from '../open-outside';
import { isFromOtherUser } from './is-from-other-user';
import { returnPage } from './return-page';

/**
 * Signs the person in through the computer's own browser. The page asks for a return address, opens the site's
 * sign-in page with it, and gets what the browser sends to that address. Only one sign-in runs at a time: a newer one
 * ends the previous one.
 */
export interface SignInReceiver {
  openReturnAddress(): Promise<string>;
  open(authorizationUrl: string): Promise<SignInAnswer>;
  cancel(): Promise<void>;
}

export interface SignInReceiverParts {
  readonly siteAddress: string;
  readonly openOutside: OpenOutside;
  /** The user as whom the browser runs, if not that of this program. */
  readonly browserUser?: number | undefined;
  /** Brings the program to the front when the browser has returned. */
  bringToFront(): void;
  readonly timers: Pick<Timers, 'after'>;
  readonly waitMs?: number;
}

interface Wait {
  readonly server: Server;
  readonly returnAddress: string;
  /** What only the site and this sign-in's browser know. Null if the page's request has none. */
  state?: string | null;
  /** Settles the running sign-in. Undefined until the browser was opened. */
  settle?: (answer: SignInAnswer) => void;
  stopTimer?: () => void;
}

const RETURN_PATH = '/oauthredirect';

/** Whether the browser returns to this address from a sign-in. It then contains a code that opens the person's account. */
export function isReturnAddress(address: string): boolean {
  const url = URL.parse(address);
  return url?.hostname === '127.0.0.1' && url.pathname === RETURN_PATH;
}

/** Long enough to find a password, or to create an account first. */
const SIGN_IN_WAIT_MS = 15 * 60_000;

export function createSignInReceiver(parts: SignInReceiverParts): SignInReceiver {
  const { siteAddress, openOutside, browserUser, bringToFront, timers, waitMs = SIGN_IN_WAIT_MS } = parts;
  let current: Wait | undefined;
  // Two windows may request a sign-in at the same time, and starting to listen takes a moment.
  const inTurn = createOneAfterAnother();

  async function finish(wait: Wait | undefined, answer: SignInAnswer): Promise<void> {
    if (!wait || wait !== current) return;
    current = undefined;
    wait.stopTimer?.();
    const closed = once(wait.server, 'close');
    wait.server.close();
    wait.server.closeAllConnections();
    wait.settle?.(answer);
    await closed;
  }

  async function begin(): Promise<string> {
    await finish(current, { kind: 'cancelled' });
    const server = createServer((request, response) => answerBrowser(server, request, response));
    server.listen(0, '127.0.0.1');
    await once(server, 'listening');
    const { port } = server.address() as AddressInfo;
    const returnAddress = `http://127.0.0.1:${port}${RETURN_PATH}`;
    current = { server, returnAddress };
    return returnAddress;
  }

  function answerBrowser(server: Server, request: IncomingMessage, response: ServerResponse): void {
    const wait = current?.server === server ? current : undefined;
    const [path, query = ''] = splitOnce(request.url ?? '', '?');
    const isOurs = wait?.settle && (wait.state === null || stateOf(query) === wait.state);
    const isFromOther = () =>
      isFromOtherUser(request.socket, (server.address() as AddressInfo).port, browserUser);
    // Any program on this computer can call this address, and must not end the sign-in. On Linux, another user can even
    // read the state in the browser's arguments, and would sign the program in to an account of their own.
    if (request.method !== 'GET' || path !== RETURN_PATH || !isOurs || isFromOther()) {
      response.writeHead(404, { connection: 'close' }).end();
      return;
    }
    response.once('close', () => {
      if (wait !== current) return;
      void finish(wait, { kind: 'returned', query });
      bringToFront();
    });
    response
      .writeHead(200, {
        'content-type': 'text/html; charset=utf-8',
        'cache-control': 'no-store',
        connection: 'close',
      })
      .end(returnPage(new URLSearchParams(query).has('code')));
  }

  /**
   * Whether this is the site's own sign-in page, with the address at which the program waits as its return address.
   */
  function isSignInPage(address: string, returnAddress: string): boolean {
    if (!address.startsWith(`${siteAddress}/oauth/authorize?`) || !URL.canParse(address)) return false;
    const returns = new URL(address).searchParams.getAll('redirect_uri');
    return returns.length === 1 && returns[0] === returnAddress;
  }

  return {
    openReturnAddress: () => inTurn(begin),
    async open(authorizationUrl) {
      const wait = current;
      if (!wait || wait.settle || !isSignInPage(authorizationUrl, wait.returnAddress))
        return { kind: 'refused' };
      return new Promise((settle) => {
        wait.state = stateOf(new URL(authorizationUrl).search);
        wait.settle = settle;
        wait.stopTimer = timers.after(waitMs, () => void finish(wait, { kind: 'timed-out' }));
        openOutside(authorizationUrl);
      });
    },
    cancel: () => inTurn(() => finish(current, { kind: 'cancelled' })),
  };
}

const stateOf = (query: string) => new URLSearchParams(query).get('state');

function splitOnce(text: string, mark: string): [string, string?] {
  const at = text.indexOf(mark);
  return at < 0 ? [text] : [text.slice(0, at), text.slice(at + mark.length)];
}
