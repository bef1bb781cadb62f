import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { pickPerson } from '@velmora/test-kit/site/pick-person';
import { chromium, selectors, type ConsoleMessage, type Page } from 'playwright-core';
import { chromiumPath } from '../../scripts/chromium-path.mjs';
import { TEST_HOST_RULES } from '../../src/main/built-in-browser/testing/test-websites';
import { chromiumForTheAgent } from '../../src/main/desktop-shell/chromium/chromium-for-the-agent';
import type { ShellWindow } from '../../src/main/desktop-shell/desktop-shell';
import type { StandInControls, StandInSettings } from '../../src/main/desktop-shell/chromium/stand-in';
import { type ProgramOptions, startProgram } from '../../src/main/start-program';
import { buildPageScript } from '../../src/main/testing/build-page-script';
import { makeStandIn, type TestedStandIn } from '../../src/main/testing/start-stand-in';
import type { VelmoraDesktop } from '../../src/shared/velmora-desktop';
import { openDebuggerTransport } from './debugger-transport';

declare global {
  // oxlint-disable-next-line no-var -- no other word declares a global
  var velmoraDesktop: VelmoraDesktop;
}

export interface RunningProgram extends TestedStandIn {
  readonly windows: readonly ShellWindow[];
  /** Every process that was started as the Built-in Browser, in order. */
  readonly agentBrowsers: readonly ChildProcess[];
  /** Settles with the page of the window that opens next. */
  nextPage(): Promise<Page>;
  readonly firstPage: Page;
  /** The pages of the windows that are open. */
  pages(): Page[];
  /** The errors of the pages, without those that the test expects. If any are left here, the test fails at its end. */
  readonly complaints: string[];
  /**
   * Signs in a person of the practice site. It presses the button and then submits the form of the page that the
   * program opens in the browser. No browser window is opened for that page, because that would take a fifth of the
   * whole start. The test of the live picture signs in with a real one.
   */
  signIn(personId: string): Promise<void>;
  /** Ends the program, and starts it again with the data that it stored. */
  startAgain(changed?: Partial<RunOptions>, meanwhile?: () => unknown): Promise<RunningProgram>;
}

export interface RunOptions extends Partial<StandInSettings>, Partial<ProgramOptions> {
  siteAddress: string;
  /** Errors of the pages that the test causes on purpose. */
  expects?: RegExp;
  /**
   * Whether apps and dialogs fade and slide in, as for most people. Without a graphics card, drawing that takes a tenth
   * of the processor time of a test, so only tests of what happens in between ask for it.
   */
  withMotion?: boolean;
}

/** For tests that sign out: the browser itself logs each request that the site refuses. */
export const REFUSED_AT_SIGN_OUT = /status of 401/;

selectors.setTestIdAttribute('data-test');

/**
 * If the live socket does not open within two seconds, as on a busy machine, its library also tries TLS, which the
 * practice site does not speak.
 */
const TRIES_TLS = /^WebSocket connection to 'wss:/;

/** Playwright also shows the pages that the computer's own browser has opened. */
const isOfTheProgram = (page: Page) => new URL(page.url()).hostname === 'velmora.localhost';

const LEAN = [
  // Chromium optimizes WebAssembly in the background after each start. That takes processor time, and a test ends before
  // SQLite gets faster by it.
  '--js-flags=--liftoff-only',
  // With these, Chromium has to start two processes fewer, which saves a third of the processor time of each start.
  '--in-process-gpu',
  '--enable-features=NetworkServiceInProcess2',
];

/** On a busy machine, a click may take a minute. */
export const PATIENCE_MS = 120_000;

let pageScript: Promise<string> | undefined;

/** Starts the whole program on the stand-in for the desktop shell, and gives the test access to its pages. */
export async function runProgram(options: RunOptions): Promise<RunningProgram> {
  const { siteAddress, selfUpdater, gitHubBase, home, expects, withMotion, ...settings } = options;
  pageScript ??= buildPageScript('stand-in.ts');
  const standIn = await makeStandIn({
    chromium: chromiumPath()!,
    pageScript: await pageScript,
    openToDebuggers: true,
    moreSwitches: withMotion ? LEAN : [...LEAN, '--force-prefers-reduced-motion'],
    ...settings,
  });
  const windows: ShellWindow[] = [];
  standIn.shell.windows.onMade((window) => {
    windows.push(window);
    window.onClosed(() => void windows.splice(windows.indexOf(window), 1));
  });
  const agentBrowsers: ChildProcess[] = [];
  const { userDataFolder } = standIn;
  const forTheAgent = chromiumForTheAgent({
    chromium: chromiumPath()!,
    userDataFolder,
    hasScreen: false,
    moreSwitches: [TEST_HOST_RULES, '--in-process-gpu'],
  });
  await startProgram(standIn.shell, {
    chrome: {
      ...forTheAgent,
      spawn: (...given) => (agentBrowsers[agentBrowsers.length] = forTheAgent.spawn(...given)),
    },
    siteAddress,
    pageFolder: join(import.meta.dirname, '../../dist/pages'),
    gitHubBase,
    // No test makes folders in the real home folder.
    home: home ?? standIn.userDataFolder,
    ...(selfUpdater && { selfUpdater }),
  });

  const transport = await openDebuggerTransport(await standIn.controls.debuggingAddress());
  const browser = await chromium.connectOverCDP(transport, { noDefaults: true });
  const context = browser.contexts()[0]!;
  context.setDefaultTimeout(PATIENCE_MS);
  const complaints: string[] = [];
  const follow = async (page: Page) => {
    // Without a listener every dialog would be dismissed before the program can answer it.
    page.on('dialog', () => {});
    const complain = (words: string) => {
      if (isOfTheProgram(page) && !TRIES_TLS.test(words) && !expects?.test(words)) complaints.push(words);
    };
    const onError = (error: Error) => complain(String(error));
    const onMessage = (message: ConsoleMessage) => {
      if (message.type() === 'error') complain(`${message.text()} ${message.location().url}`);
    };
    page.on('pageerror', onError);
    page.on('console', onMessage);
    // The page may have reported errors before the listener was added.
    (await page.pageErrors()).forEach(onError);
    (await page.consoleMessages()).forEach(onMessage);
  };
  // A page may close before all of its errors were read.
  context.on('page', (page) => void follow(page).catch(() => {}));
  await Promise.all(context.pages().map(follow));
  const onThePage = async (page: Page) => {
    // The Login Screen stays at the bare address; the app goes on to its first tab.
    await page.waitForURL(/\/ai-agent(\/conversation)?$/);
    return page;
  };
  const firstPage = await onThePage(context.pages()[0] ?? (await context.waitForEvent('page')));

  return {
    ...standIn,
    windows,
    agentBrowsers,
    firstPage,
    complaints,
    nextPage: async () => onThePage(await context.waitForEvent('page', isOfTheProgram)),
    pages: () => context.pages().filter(isOfTheProgram),
    async signIn(personId) {
      await firstPage.getByTestId('login-button').click();
      await fetch(await pickPerson(await signInPageOf(standIn.controls), personId));
    },
    async startAgain(changed, meanwhile) {
      await browser.close();
      await standIn.controls.end();
      await Promise.all(agentBrowsers.map(end));
      await meanwhile?.();
      const again = await runProgram({ ...options, userDataFolder, ...changed });
      again.complaints.push(...complaints);
      return again;
    },
    async remove() {
      await browser.close();
      await Promise.all(agentBrowsers.map(end));
      await standIn.remove();
      if (complaints.length > 0) throw new Error(`The pages complained:\n${complaints.join('\n')}`);
    },
  };
}

/**
 * Ends a browser that the program has started. In the real program, closing its pipe does that, but here the pipe
 * belongs to the process of the tests.
 */
async function end(child: ChildProcess): Promise<void> {
  if (child.kill()) await once(child, 'exit');
}

/** The page of the site that the program has just opened. */
async function signInPageOf({ told }: StandInControls): Promise<string> {
  const isThere = () => told.openedOutside.at(-1)?.includes('/oauth/authorize?');
  for (const end = Date.now() + PATIENCE_MS; !isThere(); await setTimeout(20)) {
    if (Date.now() > end) throw new Error('The program opened no page to sign in on.');
  }
  return told.openedOutside.pop()!;
}
