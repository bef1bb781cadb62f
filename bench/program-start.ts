import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { chromiumPath } from '../scripts/chromium-path.mjs';
import type { DesktopShell } from '../src/main/desktop-shell/desktop-shell';
import { createTokenVault } from '../src/main/sign-in/token-vault';
import { startProgram } from '../src/main/start-program';
import { buildPageScript } from '../src/main/testing/build-page-script';
import { makeStandIn } from '../src/main/testing/start-stand-in';

const ROUNDS = 5;

/**
 * How long a start takes once the browser is there, in milliseconds: to an empty window, to the Login Screen and to
 * the workspace of somebody signed in. Reads the built pages.
 */
export async function benchProgramStart(): Promise<Record<string, number>> {
  const site = await startPracticeSite();
  const pageScript = await buildPageScript('stand-in.ts');
  // These keys choose the kind of start in `oneStart` and also name the results.
  const times: Record<string, number[]> = { emptyWindow: [], loginScreen: [], workspace: [] };
  try {
    for (let round = 0; round < ROUNDS; round++) {
      // One start of each kind per round, one after another. Starts do not compete with each
      // other, and a machine that slows down over time affects all three kinds.
      for (const [name, rounds] of Object.entries(times)) rounds.push(await oneStart(name, site, pageScript));
    }
  } finally {
    await site.close();
  }
  // With five rounds, 5 >> 1 is 2, the third of the sorted times.
  return Object.fromEntries(
    Object.entries(times).map(([name, rounds]) => [name, rounds.toSorted((a, b) => a - b)[ROUNDS >> 1]!]),
  );
}

async function oneStart(name: string, site: PracticeSite, pageScript: string): Promise<number> {
  const { shell, hand, remove } = await makeStandIn({
    chromium: chromiumPath()!,
    pageScript,
    openToDebuggers: true,
  });
  await shell.program.whenReady();
  const browser = await chromium.connectOverCDP(await hand.debuggingAddress(), { noDefaults: true });
  // Must be called before the window is made, because `waitForEvent` reports only pages that
  // appear afterwards. The time is taken as soon as the element is found, on the same clock as
  // `begun`.
  const shows = async (isThere: (page: Page) => Promise<unknown>) => {
    await isThere(await browser.contexts()[0]!.waitForEvent('page'));
    return performance.now();
  };

  try {
    if (name === 'emptyWindow') {
      shell.program.serveScheme(
        'app',
        () => new Response('<p>', { headers: { 'content-type': 'text/html' } }),
      );
      // An empty paragraph has no height and would not count as visible, so being attached is
      // enough here.
      const shown = shows((page) => page.locator('p').waitFor({ state: 'attached' }));
      const begun = performance.now();
      const window = shell.windows.make({ title: '', frame: 'none', page: { bridgeScript: 'index' } });
      await window.page.load('app://velmora/');
      return (await shown) - begun;
    }

    // The sign-in is written before the clock starts and before the program does, so that the
    // program can find it and the writing is not timed.
    if (name === 'workspace') await keepASignIn(site, shell);
    const screen = name === 'workspace' ? 'workspace-route-content' : 'login-screen';
    const shown = shows((page) => page.locator(`[data-test="${screen}"]`).waitFor());
    const begun = performance.now();
    await startProgram(shell, {
      siteAddress: site.address,
      pageFolder: join(import.meta.dirname, '../dist/pages'),
    });
    // The screen may show before `startProgram` resolves. That does no harm, since `shown` already
    // holds the earlier time.
    return (await shown) - begun;
  } finally {
    await browser.close();
    await remove();
  }
}

function keepASignIn(site: PracticeSite, { program, secrets }: DesktopShell): Promise<void> {
  const { access_token: accessToken, refresh_token: refreshToken, expires_in } = site.tokens.signIn('lin');
  // `expires_in` is in seconds, and `Date.now()` in milliseconds.
  const expiresAt = Date.now() + expires_in * 1000;
  const vault = createTokenVault(join(program.userDataFolder, 'sign-in.bin'), secrets);
  return vault.write(JSON.stringify({ accessToken, refreshToken, expiresAt, ownerId: 'lin' }));
}
