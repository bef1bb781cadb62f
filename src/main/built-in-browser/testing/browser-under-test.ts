import type { ChildProcess } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type {
  BrowserRequestArguments,
  BrowserRequestKind,
} from '@velmora/core/browser-request/browser-request-kinds';
import type {
  BrowserRequestResults,
  CommonBrowserResult,
} from '@velmora/core/browser-request/browser-request-results';
import { websiteOf } from '@velmora/core/browser-request/website-of';
import type { BrowserTab } from '@velmora/core/platform/browser-tabs-state';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { isRecord } from '@velmora/core/value/is-record';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { chromiumForTheAgent } from '../../desktop-shell/chromium/chromium-for-the-agent';
import { createSiteKey } from '../../signed-requests/site-key';
import { createHandShell, type HandWindow } from '../../testing/hand-shell';
import { createSigningSite } from '../../testing/signing-site';
import { startBuiltInBrowser } from '../built-in-browser-start';
import type { TargetInfo } from '../chrome/target-info';
import { startSeparateChrome } from '../separate-chrome';
import { attachTo } from '../tab-page/chrome-tab-session';
import { startTestWebsites, TEST_HOST_RULES } from './test-websites';

export type BrowserUnderTest = Awaited<ReturnType<typeof startBrowserUnderTest>>;
export type TestAgent = ReturnType<BrowserUnderTest['newAgent']>;

const SITE_ADDRESS = 'https://site.test';
/** Pages that are served for this host are those of Velmora's own website. */
export const OWN_HOST = 'site.test';

/** The whole Built-in Browser with a real Chromium without a screen. "lin" is signed in. */
export async function startBrowserUnderTest(options: {
  chromium: string;
  platform?: string;
  switches?: string[];
}) {
  const { chromium, platform = 'linux', switches = [] } = options;
  const userDataFolder = await mkdtemp(join(tmpdir(), 'velmora-test-'));
  const websites = await startTestWebsites();
  const site = createSigningSite();
  const timers = createHoldingTimers();
  const shell = createHandShell({ userDataFolder });
  // Uses a separate desktop shell, so that it can still send requests after a test has quit the program.
  const window = createHandShell({ userDataFolder }).windows.make({
    title: '',
    frame: 'none',
    page: { bridgeScript: 'index' },
  }) as HandWindow;

  const processes: ChildProcess[] = [];
  const moreSwitches = [TEST_HOST_RULES, ...switches];
  const installed = chromiumForTheAgent({ chromium, userDataFolder, hasScreen: false, moreSwitches });
  const chrome = startSeparateChrome({
    program: shell.program,
    siteAddress: SITE_ADDRESS,
    installed: {
      ...installed,
      spawn: (...given) => (processes[processes.length] = installed.spawn(...given)),
    },
  });
  const { browserRunner, builtInBrowser } = startBuiltInBrowser({
    chrome,
    computer: { describe: async () => ({ key: 'this-computer' }) },
    siteKey: createSiteKey({ fetch: site.fetch, siteAddress: SITE_ADDRESS }),
    siteClock: { now: async () => timers.now() },
    windows: () => [window],
    platform,
    siteAddress: websites.serve('', OWN_HOST),
    timers,
  }).bridgeParts;
  await builtInBrowser.signedInAs('lin');
  const connect = async () => (await chrome.chromeProcess.connect(await chrome.chromeProfile.folder()))!;

  async function pagesInChrome(): Promise<TargetInfo[]> {
    const { targetInfos } = await (await connect()).send<{ targetInfos: TargetInfo[] }>('Target.getTargets');
    return targetInfos.filter(({ type }) => type === 'page');
  }

  /** Returns a way to send commands directly to the page at this address, without the Built-in Browser. */
  async function sessionOn(url: string) {
    const connection = await connect();
    const sessionId = await attachTo(
      connection,
      (await pagesInChrome()).find((page) => page.url === url)!.targetId,
    );
    return <Result>(method: string, params = {}) => connection.send<Result>(method, params, sessionId);
  }

  /** Returns an agent with its own conversation. */
  function newAgent() {
    const conversationId = randomUUID();
    let toldTabs: readonly BrowserTab[] = [];

    /** As the site does, names the website that the tab showed in the last answer, unless `given` has a `site`. */
    function withSite(given: unknown): unknown {
      const tab = isRecord(given) ? toldTabs.find(({ id }) => id === given.tab) : undefined;
      return tab ? { site: websiteOf(tab.url) ?? undefined, ...(given as object) } : given;
    }

    async function ask(kind: string, given: unknown, id: string = randomUUID()): Promise<RequestAnswer> {
      const signed = site.sign({
        id,
        computer_key: 'this-computer',
        expires_at: new Date(Date.now() + 120_000).toISOString(),
        kind,
        arguments: withSite(given),
        conversation_id: conversationId,
      });
      const answer = (await browserRunner.carryOut(signed, window.page))!;
      toldTabs = (answer.result as unknown as CommonBrowserResult).tabs;
      return answer;
    }

    /** Carries out a request, and throws if it fails. */
    async function does<Kind extends BrowserRequestKind>(kind: Kind, given: BrowserRequestArguments<Kind>) {
      const answer = await ask(kind, given);
      if (answer.outcome !== 'done') throw new Error(`${kind}: ${JSON.stringify(answer)}`);
      return answer.result as unknown as BrowserRequestResults[Kind] & CommonBrowserResult;
    }

    return {
      conversationId,
      ask,
      does,
      state: () => builtInBrowser.stateOf(conversationId),
      /** Opens this HTML in a new tab, and returns the tab's id. */
      opens: async (html: string) => (await does('open', { url: websites.serve(html) })).tab,
      reads: async (tab: string) => (await does('read_text', { tab })).text,
      /** Returns the tab and the reference of the first element found, in the form that an act expects. */
      async finds(tab: string, query: string) {
        const { lines } = await does('find', { tab, query });
        const ref = /\[(e\d+)\]$/.exec(lines[0] ?? '')?.[1];
        if (!ref) throw new Error(`Nothing holds "${query}".`);
        return { tab, ref };
      },
    };
  }

  return {
    newAgent,
    serve: websites.serve,
    builtInBrowser,
    browserRunner,
    shell,
    window,
    timers,
    /** Every Chromium that was started, in order. */
    processes,
    profileFolder: join(installed.profilesFolder, 'lin'),
    /** Returns Chrome's own connection, for actions that the person would do. */
    connect,
    pagesInChrome,
    sessionOn,
    async closeEveryTab() {
      for (const id of builtInBrowser.conversations()) await builtInBrowser.closeConversation(id);
    },
    async remove() {
      await builtInBrowser.clearProfile();
      websites.close();
      for (const folder of [installed.profilesFolder, userDataFolder]) {
        await rm(folder, { recursive: true, force: true });
      }
    },
  };
}

/** Uses the real clock, except that a test can hold the next timer of a given length and end it at any time. */
function createHoldingTimers() {
  const holds = new Map<number, (work: () => void) => void>();
  const after: Timers['after'] = (ms, work) => {
    const hold = holds.get(ms);
    if (!hold) return systemTimers.after(ms, work);
    holds.delete(ms);
    hold(work);
    return () => {};
  };
  /** Settles once that timer is set, with the function that ends it. */
  const holdNext = (ms: number) => new Promise<() => void>((resolve) => holds.set(ms, resolve));
  return { ...systemTimers, after, holdNext };
}
