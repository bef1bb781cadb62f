import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { CdpConnection } from '../chrome/cdp-connection';
import { windowOf } from '../chrome/chrome-windows';
import type { ChromeTabLedger } from './chrome-tab-ledger';

export type OpenedTab = { ok: true; tabId: string } | { ok: false; reason: 'too_many_tabs' };

export interface ChromeTabOpening {
  /** Opens a tab in the conversation's own window. `activates` allows this to bring that window to the front. */
  openInTurn(conversationId: string, url: string, activates: boolean): Promise<OpenedTab>;
}

export interface ChromeTabOpeningParts {
  readonly ledger: ChromeTabLedger;
  reachChrome(): Promise<CdpConnection>;
  /** The targets that `openInTurn` has created, but not added to the ledger yet. */
  readonly claimed: Set<string>;
}

/**
 * Chrome opens a new tab in the window that was active last; another one cannot be chosen. So the conversation's
 * window is activated first, if that is allowed. A tab that opens in the wrong window is closed and opened again in a
 * new window.
 */
export function createChromeTabOpening({
  ledger,
  reachChrome,
  claimed,
}: ChromeTabOpeningParts): ChromeTabOpening {
  const inTurn = createOneAfterAnother();

  async function createTarget(connection: CdpConnection, settings: object): Promise<string> {
    const { targetId } = await connection.send<{ targetId: string }>('Target.createTarget', settings);
    claimed.add(targetId);
    return targetId;
  }

  /** Returns null if the tab was opened in another window. */
  async function createBeside(connection: CdpConnection, neighbour: string, url: string, activates: boolean) {
    const wantedWindow = await windowOf(connection, neighbour);
    if (activates) await connection.send('Target.activateTarget', { targetId: neighbour }).catch(() => {});
    const targetId = await createTarget(connection, { url });
    if (wantedWindow === null) return targetId;

    const window = await windowOf(connection, targetId);
    if (window === null || window === wantedWindow) return targetId;
    // Its id stays in `claimed`. Otherwise, a late event about it would make it a tab of the other window's
    // conversation.
    await connection.send('Target.closeTarget', { targetId }).catch(() => {});
    return null;
  }

  return {
    openInTurn: (conversationId, url, activates) =>
      inTurn(async (): Promise<OpenedTab> => {
        if (ledger.isFull(conversationId)) return { ok: false, reason: 'too_many_tabs' };
        const connection = await reachChrome();
        const neighbour = ledger.activeTabOf(conversationId);
        const targetId =
          (neighbour && (await createBeside(connection, neighbour.targetId, url, activates))) ??
          (await createTarget(connection, { url, newWindow: true, ...(!activates && { background: true }) }));
        claimed.delete(targetId);
        // No event reports the closed tabs of a Chrome that has already ended.
        if (connection.isClosed()) throw new Error('The connection to Chrome closed.');

        const tab = ledger.take(connection, conversationId, { targetId, url, title: '' }, true);
        return { ok: true, tabId: tab.id };
      }),
  };
}
