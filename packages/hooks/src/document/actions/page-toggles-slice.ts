/*
 * Switches four settings of a page in two ways. Favorite and lock wait for the site: the row and
 * the notice change after the request succeeded, and flips of the same setting run one after
 * another. Wide mode and small text change on the screen at once; a synced switch saves them,
 * weighs them against the rows from `followRow`, and goes back if the save fails. Failures of both
 * kinds end in `refused`.
 */
import { savePageSettings, setFavorite, setLocked } from '@velmora/core/document/page-requests';
import { openablePages } from '@velmora/core/document/tree/page-rows';
import { failedWords } from '@velmora/core/http/failure-lines';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { Timers } from '@velmora/core/time/timers';
import type { PageTreeState, PageTreeStore } from '../tree/page-tree-store';
import { sendUnsavedChanges, type UnsavedChangesParts } from './send-unsaved-changes';
import { createSyncedSwitch } from './synced-switch';
import type { Slice } from './slice';

export interface PageTogglesParts extends UnsavedChangesParts {
  http: HttpClient;
  pageId: string;
  /** Unlike `notify`, this also works after the person has left the page. */
  sayFailure: UnsavedChangesParts['notify'];
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>;
  initialWideMode: boolean;
  initialSmallText: boolean;
  timers?: Pick<Timers, 'after'>;
}

export interface PageTogglesSlice {
  wideMode: boolean;
  smallText: boolean;
  toggleFavorite(): Promise<void>;
  toggleLock(): Promise<void>;
  toggleWideMode(): Promise<void>;
  toggleSmallText(): Promise<void>;
  followRow(row: { wideMode: boolean; smallText: boolean; updatedAt: string | null }): void;
}

const SWITCHES = {
  favorite: { column: 'is_favorite', name: '最愛', on: '已加入最愛', off: '已移除最愛' },
  lock: { column: 'locked', name: '鎖定', on: '已鎖定，禁止編輯', off: '已允許編輯' },
  wideMode: { column: 'wide_mode', name: '寬版模式', on: '已開啟寬版模式', off: '已關閉寬版模式' },
  smallText: { column: 'small_text', name: '縮小顯示', on: '已縮小顯示', off: '已恢復字級' },
} as const;

export const createPageTogglesSlice =
  (parts: PageTogglesParts): Slice<PageTogglesSlice> =>
  (set, get) => {
    const { http, pageId, notify, tree, timers } = parts;
    const { patchRow: patchPage } = tree.getState();
    const flipsInTurn = createOneAfterAnother<'favorite' | 'lock'>();

    function refused(name: string, error: unknown): void {
      console.warn(`[document] the page's ${name} was not changed:`, error);
      parts.sayFailure(failedWords(error, `無法變更${name}`));
    }

    /**
     * Must be called during the press. Before the returned function runs, the state may have changed to what the person
     * wants, by an earlier press or by a colleague.
     */
    function flipAtSite(key: 'favorite' | 'lock', request: typeof setLocked): () => Promise<void> {
      const { column, name, on, off } = SWITCHES[key];
      // A page that is not among the openable ones counts as off.
      const isOn = (state: PageTreeState) =>
        openablePages(state).some((page) => page.id === earlyIds.currentId(pageId) && page[column]);
      // Fixed at the press and not when the turn comes. Two quick presses on an unlocked page both
      // want it locked, so the second finds that done and does not unlock it again.
      const wanted = !isOn(tree.getState());
      const isWanted = (state: PageTreeState) => isOn(state) === wanted;

      return () =>
        flipsInTurn(async () => {
          if (isWanted(tree.getState())) return;
          try {
            // After a lost response, this does not wait for the sync. If the request is then sent a second time,
            // `setLocked` and `setFavorite` correct that.
            await request(http, pageId, wanted, async () => isWanted(tree.getState()));
          } catch (error) {
            // Leaves the row as it is, since it was not patched before the request.
            return refused(name, error);
          }
          // Shows the new state without waiting for the sync, and lets the next flip in the queue
          // see it.
          patchPage(pageId, { [column]: wanted });
          notify(wanted ? on : off);
        }, key);
    }

    function syncedSwitch(key: 'wideMode' | 'smallText', initial: boolean) {
      const { column, name, on, off } = SWITCHES[key];
      const { change, followRow } = createSyncedSwitch({
        initial,
        // Read from the store at each call, because the value may have changed since the switch
        // was created.
        shown: () => get()[key],
        show: (value) => set({ [key]: value }),
        patchRow: (value) => patchPage(pageId, { [column]: value }),
        save: (value) => savePageSettings(http, pageId, { [column]: value }),
        onFailed: (error) => refused(name, error),
        timers,
      });
      const toggle = () => {
        const next = !get()[key];
        // Announced before the save, together with the change on the screen. If the save fails,
        // the notice from `refused` follows.
        notify(next ? on : off);
        return change(next);
      };
      return { toggle, followRow };
    }

    const wide = syncedSwitch('wideMode', parts.initialWideMode);
    const small = syncedSwitch('smallText', parts.initialSmallText);

    return {
      wideMode: parts.initialWideMode,
      smallText: parts.initialSmallText,
      toggleFavorite: () => flipAtSite('favorite', setFavorite)(),
      async toggleLock() {
        // Built before the wait for unsaved changes. If a colleague locks the page during that
        // wait, the wish is still to lock; built afterwards, it would turn into unlocking.
        const flip = flipAtSite('lock', setLocked);
        if (await sendUnsavedChanges({ ...parts, notify: parts.sayFailure })) await flip();
      },
      toggleWideMode: wide.toggle,
      toggleSmallText: small.toggle,
      // One row feeds both switches with the same time, and each decides for itself whether to
      // take its value. A row that is too old for a fresh wide mode save can still change the
      // small text.
      followRow({ wideMode, smallText, updatedAt }) {
        wide.followRow(wideMode, updatedAt);
        small.followRow(smallText, updatedAt);
      },
    };
  };
