/*
 * Turns Chrome's target events into changes of the ledger, for one connection at a time. A new
 * page whose opener is a tab joins that tab's conversation at once. For other pages, Chrome is
 * first asked for the window, and events that arrive meanwhile are noted in `undecided`. When the
 * connection closes or another one replaces it, all tabs are forgotten.
 */
import type { CdpConnection } from '../chrome/cdp-connection';
import { windowOf } from '../chrome/chrome-windows';
import type { TargetInfo } from '../chrome/target-info';
import type { ChromeTabLedger } from './chrome-tab-ledger';

/** Keeps the ledger up to date while pages and the person open and close tabs. */
export interface ChromeTargetWatch {
  watch(connection: CdpConnection): Promise<void>;
  watched(): CdpConnection | null;
}

export interface ChromeTargetWatchParts {
  readonly ledger: ChromeTabLedger;
  /** The targets that `openInTurn` has created and adds to the ledger by itself, so the watch ignores them. */
  readonly claimed: ReadonlySet<string>;
  onConnection(connection: CdpConnection): Promise<void>;
}

export function createChromeTargetWatch(parts: ChromeTargetWatchParts): ChromeTargetWatch {
  const { ledger, claimed, onConnection } = parts;
  /** New tabs whose window is being looked up. They may be moved or closed meanwhile. */
  const undecided = new Map<string, TargetInfo>();
  let watched: { connection: CdpConnection; ready: Promise<unknown> } | null = null;

  const isFree = (targetId: string) => !ledger.tabOfTarget(targetId) && !claimed.has(targetId);

  function targetCreated(connection: CdpConnection, target: TargetInfo): void {
    const { type, targetId, openerId } = target;
    if (type !== 'page' || !isFree(targetId)) return;

    const opener = openerId === undefined ? undefined : ledger.tabOfTarget(openerId);
    // An opener that is not in the ledger counts as none. With `MOST_TABS` at 10, an eleventh page
    // opened by a tab is closed, whereas `takeByWindow` leaves it open without listing it.
    if (!opener) void takeByWindow(connection, target);
    else if (!ledger.isFull(opener.conversationId))
      ledger.take(connection, opener.conversationId, target, true);
    else connection.send('Target.closeTarget', { targetId }).catch(() => {});
  }

  async function takeByWindow(connection: CdpConnection, target: TargetInfo): Promise<void> {
    const { targetId } = target;
    // Noted before the first `await`, so that `targetChanged` and the destroyed event can find it
    // during the lookup.
    undecided.set(targetId, target);
    const windowId = await windowOf(connection, targetId);
    const conversationId =
      windowId === null ? undefined : await ledger.conversationOfWindow(connection, windowId);
    const latest = undecided.get(targetId);
    undecided.delete(targetId);
    // `latest` is missing if the page was closed or the connection ended meanwhile. The other
    // conditions may also have changed during the lookup.
    if (latest && conversationId !== undefined && isFree(targetId) && !ledger.isFull(conversationId)) {
      ledger.take(connection, conversationId, latest, false);
    }
  }

  function targetChanged(target: TargetInfo): void {
    if (undecided.has(target.targetId)) undecided.set(target.targetId, target);
    const tab = ledger.tabOfTarget(target.targetId);
    if (!tab) return;
    // The page must learn of the change first, because `tell` reads the address and title from it.
    tab.page.infoChanged(target);
    ledger.tell(tab.conversationId);
  }

  function forgetEveryTab(): void {
    watched = null;
    undecided.clear();
    for (const targetId of ledger.targets()) ledger.forget(targetId);
  }

  function begin(connection: CdpConnection): Promise<unknown> {
    type Event = { targetInfo: TargetInfo };
    // The listeners come before `Target.setDiscoverTargets`, which makes Chrome report the pages
    // that already exist.
    connection.on<Event>('Target.targetCreated', ({ targetInfo }) => targetCreated(connection, targetInfo));
    connection.on<Event>('Target.targetInfoChanged', ({ targetInfo }) => targetChanged(targetInfo));
    connection.on<{ targetId: string }>('Target.targetDestroyed', ({ targetId }) => {
      undecided.delete(targetId);
      ledger.forget(targetId);
    });
    // A late close of a replaced connection must not remove the tabs of its successor.
    connection.onClose(() => watched?.connection === connection && forgetEveryTab());
    return Promise.all([
      connection.send('Target.setDiscoverTargets', { discover: true }),
      onConnection(connection),
    ]);
  }

  return {
    async watch(connection) {
      // Further calls with the same connection wait for the same `ready` and add no second set of
      // listeners.
      if (watched?.connection !== connection) {
        // The next Chrome may start before the end of the previous connection was reported.
        forgetEveryTab();
        watched = { connection, ready: begin(connection) };
      }
      await watched.ready;
    },
    watched: () => watched?.connection ?? null,
  };
}
