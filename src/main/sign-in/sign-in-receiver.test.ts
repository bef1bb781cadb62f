import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { afterEach, describe, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createSignInReceiver } from './sign-in-receiver';

const SITE = 'https://site.test';
const ended: (() => Promise<void>)[] = [];
afterEach(async () => {
  for (const end of ended.splice(0)) await end();
});

function setUp() {
  const opened: string[] = [];
  const timers = createHandTimers();
  // An object and not a bare number, so that a test that has destructured it still sees later
  // counts.
  const seen = { fronts: 0 };
  const receiver = createSignInReceiver({
    siteAddress: SITE,
    openOutside: (address) => void opened.push(address),
    bringToFront: () => {
      seen.fronts++;
    },
    timers,
    waitMs: 1000,
  });
  ended.push(() => receiver.cancel());
  return { receiver, opened, timers, seen };
}

const signInPage = (returnAddress: string, site = SITE) =>
  `${site}/oauth/authorize?${new URLSearchParams({ client_id: 'velmora-desktop', redirect_uri: returnAddress }).toString()}`;

describe('a sign-in through the browser', () => {
  it('passes what the browser returns to the page unchanged', async () => {
    const { receiver, opened, seen } = setUp();
    const returnAddress = await receiver.openReturnAddress();
    expect(returnAddress).toMatch(/^http:\/\/127\.0\.0\.1:\d+\/oauthredirect$/);
    // No sign-in page was opened yet, so there is nothing to settle, and even a request with a
    // code gets a 404.
    expect((await fetch(`${returnAddress}?code=early`)).status).toBe(404);

    const answer = receiver.open(signInPage(returnAddress));
    // The receiver calls openOutside before open() returns its promise, so this needs no await.
    expect(opened).toEqual([signInPage(returnAddress)]);
    expect((await fetch(returnAddress, { method: 'POST' })).status).toBe(404);
    expect((await fetch(new URL('/favicon.ico', returnAddress))).status).toBe(404);

    const shown = await fetch(`${returnAddress}?code=a%2Fb&state=x%20y`);
    expect(shown.headers.get('cache-control')).toBe('no-store');
    expect(await shown.text()).toContain('已登入 - Velmora');
    // %2F and %20 stay as they came, because the query is cut out of the request's address and not
    // decoded.
    expect(await answer).toEqual({ kind: 'returned', query: 'code=a%2Fb&state=x%20y' });
    expect(seen.fronts).toBe(1);
    await expect(fetch(returnAddress)).rejects.toThrow();
  });

  it('tells the person if the site signed nobody in', async () => {
    const { receiver } = setUp();
    const returnAddress = await receiver.openReturnAddress();
    const answer = receiver.open(signInPage(returnAddress));
    expect(await (await fetch(`${returnAddress}?error=access_denied`)).text()).toContain(
      '沒有登入 - Velmora',
    );
    // A refusal by the site is an answer too: the missing code changes the page shown, but the
    // kind stays "returned".
    expect(await answer).toEqual({ kind: 'returned', query: 'error=access_denied' });
  });

  it('goes on when another program calls its address', async () => {
    const { receiver } = setUp();
    const returnAddress = await receiver.openReturnAddress();
    const answer = receiver.open(`${signInPage(returnAddress)}&state=a%2Bb`);
    // The expected state a%2Bb decodes to "a+b". A bare plus decodes to a space, so the last query
    // gives "a b" and does not match. The other three have no state.
    for (const query of ['', '?code=1', '?error=access_denied', '?code=1&state=a+b'])
      expect((await fetch(returnAddress + query)).status).toBe(404);
    expect((await fetch(`${returnAddress}?code=1&state=a%2Bb`)).status).toBe(200);
    expect(await answer).toEqual({ kind: 'returned', query: 'code=1&state=a%2Bb' });
  });

  // Only root can start a program as another user.
  it.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
    'goes on when another user of the computer has read its address',
    async () => {
      const { receiver } = setUp();
      const returnAddress = await receiver.openReturnAddress();
      const answer = receiver.open(`${signInPage(returnAddress)}&state=a`);
      const { port, pathname } = new URL(returnAddress);
      // Path and state are right here, so it is the owner of the connection that makes the
      // receiver answer 404.
      const call = `exec 3<>/dev/tcp/127.0.0.1/${port}; printf 'GET ${pathname}?code=theirs&state=a HTTP/1.1\\r\\nHost: a\\r\\n\\r\\n' >&3; head -1 <&3`;
      const other = await promisify(execFile)('bash', ['-c', call], { uid: 65_534, gid: 65_534, cwd: '/' });
      expect(other.stdout).toContain('404');
      expect((await fetch(`${returnAddress}?code=mine&state=a`)).status).toBe(200);
      expect(await answer).toEqual({ kind: 'returned', query: 'code=mine&state=a' });
    },
  );

  it("opens only the site's own sign-in page for this return address", async () => {
    const { receiver, opened } = setUp();
    expect(await receiver.open(signInPage('http://127.0.0.1:1/oauthredirect'))).toEqual({ kind: 'refused' });
    const returnAddress = await receiver.openReturnAddress();
    // The first address only begins like the site's host, the second names another port, the third
    // has two return addresses, and the fourth has another path. A refusal leaves the return
    // address usable, as the sign-in after the loop shows.
    for (const address of [
      signInPage(returnAddress, 'https://site.test.evil.test'),
      signInPage('http://127.0.0.1:1/oauthredirect'),
      `${signInPage(returnAddress)}&redirect_uri=https://evil.test`,
      signInPage(returnAddress).replace('authorize', 'authorized'),
    ]) {
      expect(await receiver.open(address)).toEqual({ kind: 'refused' });
    }
    expect(opened).toEqual([]);

    const first = receiver.open(signInPage(returnAddress));
    expect(await receiver.open(signInPage(returnAddress))).toEqual({ kind: 'refused' });
    await receiver.cancel();
    expect(await first).toEqual({ kind: 'cancelled' });
  });

  it('ends when its time is over, when it is cancelled, and when a newer one begins', async () => {
    const { receiver, timers } = setUp();
    await receiver.cancel();
    const late = receiver.open(signInPage(await receiver.openReturnAddress()));
    await timers.pass(1000);
    expect(await late).toEqual({ kind: 'timed-out' });

    const older = receiver.open(signInPage(await receiver.openReturnAddress()));
    // The two calls run in turn: the first ends the older sign-in, and the second ends what the
    // first began. Only the second address still listens, and it answers 404 because no sign-in
    // page was opened for it.
    const [first, second] = await Promise.all([receiver.openReturnAddress(), receiver.openReturnAddress()]);
    expect(await older).toEqual({ kind: 'cancelled' });
    expect(await receiver.open(signInPage(first))).toEqual({ kind: 'refused' });
    await expect(fetch(first)).rejects.toThrow();
    expect((await fetch(second)).status).toBe(404);
  });
});
