import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import type { PracticeSite } from '../../practice-site/src/practice-site';
import { chromiumPath } from '../../scripts/chromium-path.mjs';
import type { DesktopShell } from '../../src/main/desktop-shell/desktop-shell';
import { createTokenVault } from '../../src/main/sign-in/token-vault';
import { startProgram } from '../../src/main/start-program';
import { buildPageScript } from '../../src/main/testing/build-page-script';
import { makeStandIn, type TestedStandIn } from '../../src/main/testing/start-stand-in';
import { markingScript, momentOf, type Sight } from './marks';

export const BUILT_PAGES = join(import.meta.dirname, '../../dist/pages');
export const WORKSPACE: Sight = { selector: '[data-test=workspace-route-content]' };
/** The send box of the AI agent, which is the app that the program opens on. Once it is shown, the person can type. */
export const SEND_BOX: Sight = { selector: '[data-test=send-box] textarea' };

export interface OpenProgramOptions {
  site: PracticeSite;
  /** Who is signed in; null for nobody. */
  as?: string | null;
  /** What must be on the screen for the start to be complete. */
  until?: Sight;
  pageFolder?: string;
  /** Switches of the browser, besides the usual ones. */
  switches?: readonly string[];
}

export interface OpenedProgram {
  page: Page;
  controls: TestedStandIn['controls'];
  /** The time from when the browser is ready until the first screen is shown. */
  startMs: number;
  close(): Promise<void>;
}

/** A debugger slows the page, so it is attached only after the start. */
const UNDISTURBED_MS = 2000;

let pageScript: Promise<string> | undefined;

/** Starts the built program on the stand-in for the desktop shell, with a new profile on disk. */
export async function openProgram(options: OpenProgramOptions): Promise<OpenedProgram> {
  const { site, as = 'lin', until = WORKSPACE, pageFolder = BUILT_PAGES, switches } = options;
  pageScript ??= buildPageScript('stand-in.ts');
  const { shell, controls, remove } = await makeStandIn({
    chromium: chromiumPath()!,
    pageScript: `${markingScript('started', until)}\n${await pageScript}`,
    openToDebuggers: true,
    moreSwitches: switches,
  });
  try {
    await shell.program.whenReady();
    if (as !== null) await storeSignIn(site, as, shell);
    const begun = Date.now();
    await startProgram(shell, { siteAddress: site.address, pageFolder });
    await pause(UNDISTURBED_MS);

    const browser = await chromium.connectOverCDP(await controls.debuggingAddress(), { noDefaults: true });
    const page = browser.contexts()[0]!.pages()[0]!;
    return {
      page,
      controls,
      startMs: (await momentOf(page, 'started')) - begun,
      async close() {
        await browser.close();
        await remove();
      },
    };
  } catch (error) {
    await remove();
    throw error;
  }
}

function storeSignIn(site: PracticeSite, ownerId: string, { program, secrets }: DesktopShell): Promise<void> {
  const { access_token: accessToken, refresh_token: refreshToken, expires_in } = site.tokens.signIn(ownerId);
  const expiresAt = Date.now() + expires_in * 1000;
  const vault = createTokenVault(join(program.userDataFolder, 'sign-in.bin'), secrets);
  return vault.write(JSON.stringify({ accessToken, refreshToken, expiresAt, ownerId }));
}
