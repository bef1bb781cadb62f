import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import { PAGE_ORIGIN } from './addresses';
import type { Browser } from './browser';
import type { Session } from './protocol';

export interface Target {
  readonly id: string;
  readonly session: Session;
}

export interface OutsidePage extends Target {
  title: string;
}

/** Everything that is open in the browser: the program's windows, and the pages of the computer's own browser. */
export interface Targets {
  /** Opens a window with an empty document, which waits until it is told to continue. */
  openWindow(size: { width: number; height: number }): Promise<Target>;
  /** Opens a page of the simulated computer's own browser, which shares no data with the program. */
  openOutside(address: string): Promise<void>;
  close(target: Target): void;
  readonly outsidePages: ReadonlyMap<string, OutsidePage>;
  readonly closed: Listeners<[targetId: string]>;
}

interface TargetInfo {
  targetId: string;
  type: string;
  title: string;
  url: string;
  openerId?: string;
  browserContextId?: string;
}

/**
 * The browser also lists itself, its own interface and its tabs as targets. The content of a tab is a separate target,
 * of the type `page`.
 */
const PAGES_AND_WORKERS = [
  { type: 'browser_ui', exclude: true },
  { type: 'tab', exclude: true },
  { type: 'browser', exclude: true },
  {},
];

export async function followTargets(browser: Browser, hasScreen: boolean): Promise<Targets> {
  const { browser: root, session: sessionOf, endSession } = browser.protocol;
  const expected = new Map<string, (target: Target) => void>();
  const targetOf = new Map<string, string>();
  const outsidePages = new Map<string, OutsidePage>();
  const closed: Targets['closed'] = createListeners();
  let outsideContext: Promise<string> | undefined;
  let lastWindow = 0;

  const close = ({ id }: Pick<Target, 'id'>) =>
    void root.send('Target.closeTarget', { targetId: id }).catch(() => undefined);

  root.on<{ sessionId: string; targetInfo: TargetInfo }>(
    'Target.attachedToTarget',
    ({ sessionId, targetInfo: info }) => {
      const session = sessionOf(sessionId);
      const target = { id: info.targetId, session };
      targetOf.set(sessionId, info.targetId);
      const take = expected.get(info.url);
      if (take) {
        expected.delete(info.url);
        take(target);
        return;
      }
      // Every target waits for this command, workers too.
      session.send('Runtime.runIfWaitingForDebugger').catch(() => undefined);
      if (info.type !== 'page') return;
      void outsideContext?.then((context) => {
        if (info.browserContextId !== context) return;
        const page = { ...target, title: info.title };
        outsidePages.set(info.targetId, page);
        followTitle(page);
      });
      void Promise.resolve(outsideContext).then((context) => {
        // The program's pages must not open windows by themselves. A window from a Ctrl-click has no opener, and no
        // address yet.
        if ((info.openerId || info.url === '') && info.browserContextId !== context) close(target);
      });
    },
  );
  root.on<{ sessionId: string }>('Target.detachedFromTarget', ({ sessionId }) => {
    const id = targetOf.get(sessionId);
    targetOf.delete(sessionId);
    endSession(sessionId);
    if (!id) return;
    outsidePages.delete(id);
    closed.tell(id);
  });
  await root.send('Target.setDiscoverTargets', { discover: true });
  await root.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    filter: PAGES_AND_WORKERS,
  });
  return {
    openWindow({ width, height }) {
      lastWindow += 1;
      // If a window opened directly with its real page, the page would often run before the bridge script is
      // installed.
      const url = `${PAGE_ORIGIN}/-/blank?${lastWindow}`;
      return new Promise((resolve, reject) => {
        expected.set(url, resolve);
        const opened = hasScreen
          ? browser.openAppWindow(url)
          : root.send('Target.createTarget', { url, newWindow: true, width, height });
        opened.catch(reject);
      });
    },
    async openOutside(url) {
      outsideContext ??= root
        .send<{ browserContextId: string }>('Target.createBrowserContext')
        .then(({ browserContextId }) => browserContextId);
      await root.send('Target.createTarget', {
        url,
        newWindow: true,
        browserContextId: await outsideContext,
      });
    },
    close,
    outsidePages,
    closed,
  };
}

/** Reads the title after each load, because the browser does not report a new one by itself. */
function followTitle(page: OutsidePage): void {
  const { session } = page;
  const readTitle = () => {
    session
      .send<{ result: { value: string } }>('Runtime.evaluate', { expression: 'document.title' })
      .then(({ result }) => (page.title = result.value || page.title))
      .catch(() => undefined);
  };
  session.on('Page.loadEventFired', readTitle);
  session.send('Page.enable').catch(() => undefined);
  // On a busy computer, the page may have loaded before.
  readTitle();
}
