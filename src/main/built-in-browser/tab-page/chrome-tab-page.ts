import { websiteOf } from '@velmora/core/browser-request/website-of';
import { cutAt } from '../../work-folder/files/cut-at';
import type { CdpConnection } from '../chrome/cdp-connection';
import type { TargetInfo } from '../chrome/target-info';
import { followSecrets } from './secret-fields';
import type { PageFrame } from './page-frames';
import { createChromeTabLayers } from './chrome-tab-layers';
import {
  type ChromeTabLoads,
  createChromeTabLoads,
  type LoadStart,
  type NavigatedFrame,
} from './chrome-tab-loads';
import { createChromeTabSession } from './chrome-tab-session';
import { holdFileChoosers } from './file-choosers';
import type { HeldSecrets } from './held-secrets';
import { HAND_OVER_COPIES } from './persons-clipboard';
import { createInputGate, type InputGate, WATCH_COPIES_IN_GATE } from './input-gate';
import { followOtherPrograms } from './other-programs';
import { createPageDriver, type PageDriver } from './page-driver';
import { type PageHoldups, watchPageHoldups } from './page-holdups';
import { followSearches, type PageSearches } from './page-searches';
import { followSignInWindows, type PausedRequest } from './sign-in-windows';
import type { WaitLimits } from './wait-for';

/** Everything that the program can read and do in a tab's page. The commands that start a load never fail. */
export interface BrowserTabPage extends Omit<ChromeTabLoads, 'firstDocumentCame'> {
  url(): string;
  title(): string;
  isLoading(): boolean;
  open(address: string): Promise<LoadStart>;
  back(): Promise<LoadStart>;
  forward(): Promise<LoadStart>;
  /** Sends no form again, such as an order. The answer to a form is opened by its address instead. */
  reload(): Promise<LoadStart>;
  /** The address one step back (-1) or forward (1), or null if the history has no such entry. */
  historyAddress(step: HistoryStep): Promise<string | null>;
  readonly driver: PageDriver;
  readonly holdups: PageHoldups;
  readonly inputGate: InputGate;
  /**
   * Watches for windows of the browser that wait for the person. Returns the function that stops watching. That
   * function returns a message for the agent if there was such a window.
   */
  watchWindows(): () => Promise<string | null>;
  followSearches(text: string, limits: Omit<WaitLimits, 'ms'>): PageSearches;
  /** The key by which the Agent Downloads know this page. */
  readonly downloadKey: string;
  infoChanged(info: Pick<TargetInfo, 'url' | 'title'>): void;
  close(): void;
}

/** A page can give itself an address of two million characters, and every answer names the address of every tab. */
const MOST_ADDRESS_CHARACTERS = 10_000;
/**
 * The user name and the password in an address, as in `https://shop.test:443@evil.test`. If the address was cut
 * directly after them, they would look like the website.
 */
const SIGN_IN_OF_ADDRESS = /(?<=^https?:\/\/)[^/?#]*@/;

export type HistoryStep = -1 | 1;

export type PageTarget = Pick<TargetInfo, 'targetId' | 'url' | 'title'>;

interface NavigationHistory {
  currentIndex: number;
  entries: { id: number; url?: string }[];
}

/** `onChange` is called when this page notices that its address, its title or its loading state has changed. */
export function createChromeTabPage(
  connection: CdpConnection,
  target: PageTarget,
  onChange: () => void,
  heldSecrets: HeldSecrets,
): BrowserTabPage {
  // A tab's main frame has the id of the tab's target.
  const { targetId } = target;
  const session = createChromeTabSession(connection, targetId);
  const driver = createPageDriver(
    session,
    createChromeTabLayers(connection, targetId),
    targetId,
    heldSecrets,
  );
  const inputGate = createInputGate(connection, session);
  const holdups = watchPageHoldups(connection, session, targetId);
  const loads = createChromeTabLoads(connection, session, targetId, holdups, target.url === '');
  let info: Pick<TargetInfo, 'url' | 'title'> = target;
  /** The website of the document in the tab. Undefined if it was loaded before its events were listened to. */
  let shownWebsite: string | null | undefined;
  let loading = false;
  let reload: 'none' | 'asked' | 'begun' | 'form dropped' = 'none';

  /** Chrome sends no event when only the title changes. */
  async function readInfo(): Promise<void> {
    const read = await connection
      .send<{ targetInfo: TargetInfo }>('Target.getTargetInfo', { targetId })
      .catch(() => null);
    if (!read || (read.targetInfo.url === info.url && read.targetInfo.title === info.title)) return;
    takeInfo(read.targetInfo);
    onChange();
  }

  function takeInfo(changed: Pick<TargetInfo, 'url' | 'title'>): void {
    if (info.url === '' && changed.url !== '') loads.firstDocumentCame();
    info = changed;
  }

  function setLoading(frameId: string, isLoading: boolean): void {
    if (frameId !== targetId) return;
    if (!isLoading) void readInfo();
    if (loading === isLoading) return;
    loading = isLoading;
    onChange();
  }

  const open = (url: string) => session.inSession<LoadStart>('Page.navigate', { url });

  /**
   * Before a reload sends a form again, such as an order, Chrome asks the person, but not a program that uses its
   * reload command. Only the first request for a document belongs to the reload: the new page may send a form by
   * itself.
   */
  function sendsFormAgain({ frameId, resourceType, request }: PausedRequest): boolean {
    if (reload !== 'asked' || frameId !== targetId || resourceType !== 'Document') return false;
    reload = request.method === 'GET' ? 'begun' : 'form dropped';
    return wasFormDropped();
  }
  const wasFormDropped = () => reload === 'form dropped';

  async function historyEntry(step: HistoryStep) {
    const history = await session.inSession<NavigationHistory>('Page.getNavigationHistory');
    return history?.entries[history.currentIndex + step];
  }

  async function goInHistory(step: HistoryStep): Promise<LoadStart> {
    const entry = await historyEntry(step);
    return entry ? session.inSession('Page.navigateToHistoryEntry', { entryId: entry.id }) : null;
  }

  session.onOwn<{ frameId: string }>('Page.frameStartedLoading', ({ frameId }) => setLoading(frameId, true));
  session.onOwn<{ frameId: string }>('Page.frameStoppedLoading', ({ frameId }) => setLoading(frameId, false));
  session.onOwn('Page.frameResized', () => driver.viewResized());
  session.onOwn<{ frame: NavigatedFrame & PageFrame }>('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId !== undefined) return;
    shownWebsite = websiteOf(frame.unreachableUrl ?? frame.url);
    driver.pageChanged();
  });
  const watchCopies = () => {
    void session.inSession('Page.addScriptToEvaluateOnNewDocument', WATCH_COPIES_IN_GATE);
    void session.inSession('Page.addScriptToEvaluateOnNewDocument', {
      source: HAND_OVER_COPIES,
      runImmediately: true,
    });
  };
  watchCopies();
  session.onDetach(watchCopies);
  followSecrets(session, heldSecrets);
  // A fast page may have loaded before its events were listened to, and its title would then never be read.
  session.session().then(readInfo, () => {});

  return {
    url: () => cutAt(info.url.replace(SIGN_IN_OF_ADDRESS, ''), MOST_ADDRESS_CHARACTERS),
    // While the next page is loading, Chrome already reports its address, but still the title of the previous page.
    title: () => (shownWebsite === undefined || shownWebsite === websiteOf(info.url) ? info.title : ''),
    isLoading: () => loading,
    untilSettled: (limits) => loads.untilSettled(limits).then(readInfo).then(holdups.signInChecked),
    downloadExpected: loads.downloadExpected,
    async untilLoaded(start, limits) {
      const endSignIns = followSignInWindows(session, holdups, sendsFormAgain);
      reload = 'none';
      try {
        await loads.untilLoaded(start, limits);
        // With a hash, Chrome would only scroll there.
        if (wasFormDropped()) await loads.untilLoaded(() => open(info.url.replace(/#.*/s, '')), limits);
      } finally {
        await endSignIns();
      }
      await readInfo();
      await holdups.signInChecked();
    },
    open,
    back: () => goInHistory(-1),
    forward: () => goInHistory(1),
    reload() {
      reload = 'asked';
      return session.inSession('Page.reload');
    },
    async historyAddress(step) {
      const entry = await historyEntry(step);
      return entry ? (entry.url ?? '') : null;
    },
    driver,
    holdups,
    inputGate,
    watchWindows() {
      const releaseFileChoosers = holdFileChoosers(session, driver, holdups, inputGate);
      const endSignIns = followSignInWindows(session, holdups);
      const endPrograms = followOtherPrograms(session);
      return async () => {
        const [askedForFile] = await Promise.all([releaseFileChoosers(), endSignIns()]);
        const otherProgram = endPrograms();
        return askedForFile ?? otherProgram ?? holdups.current();
      };
    },
    followSearches: (text, limits) => followSearches(connection, targetId, text, limits),
    downloadKey: targetId,
    infoChanged: takeInfo,
    close() {
      holdups.close();
      driver.close();
    },
  };
}
