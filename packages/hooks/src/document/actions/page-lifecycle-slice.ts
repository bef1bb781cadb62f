/*
 * Duplicates, archives and deletes the open page. Each action closes the dialog, drops a repeated
 * press while it is running, and turns an error into a notice. Unsaved changes go first, and a
 * function that looks in the tree is handed to the duplicate and archive requests for finding
 * their result there. The follow-ups then decide what happens on the screen; for a delete,
 * `onDeleted` also gets the check to run beforehand.
 */
import { LIFECYCLE_REFUSALS, type PageLifecycleAction } from '@velmora/core/document/page-lifecycle-words';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { openablePages, type SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { archivePage, duplicatePage } from '@velmora/core/document/page-requests';
import { failedWords } from '@velmora/core/http/failure-lines';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import { atPress } from '@velmora/core/web/press/at-press';
import { stopWritingAheadIfNotTaken } from '@velmora/core/web/write-ahead';
import type { EditorFollowUps } from '../child-pages/editor-follow-ups';
import { lookForNewPage } from '../tree/look-for-new-page';
import { lookInTree } from '../tree/look-in-tree';
import { holdsPage, type PageTreeState, type PageTreeStore } from '../tree/page-tree-store';
import { sendUnsavedChanges, type UnsavedChangesParts } from './send-unsaved-changes';
import type { PageMenuSlice } from './page-menu-slice';
import type { Slice } from './slice';

export type LifecycleFollowUps = Pick<
  EditorFollowUps,
  'beforeDuplicate' | 'onDuplicated' | 'onArchived' | 'onDeleted'
>;

export interface PageLifecycleParts extends LifecycleFollowUps, UnsavedChangesParts {
  http: HttpClient;
  pageId: string;
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>;
  timers?: Pick<Timers, 'after'>;
}

export interface PageLifecycleSlice {
  /** False once the page was closed. Failures are then reported outside of it, and `deletePage` does nothing. */
  pageDrawn: boolean;
  duplicatePage(): Promise<void>;
  archivePage(): Promise<void>;
  deletePage(): Promise<void>;
  pageOpened(): void;
  pageClosed(): void;
}

export const createPageLifecycleSlice =
  (parts: PageLifecycleParts): Slice<PageLifecycleSlice, Pick<PageMenuSlice, 'closeDialog'>> =>
  (set, get) => {
    const { http, pageId, notify, tree, timers } = parts;
    const underWay = new Set<PageLifecycleAction>();

    // The set is kept per action, so an archive may run beside a duplicate. The returned function
    // catches what `run` throws, and callers can start it without handling a rejection.
    const oneAtATime = (action: PageLifecycleAction, run: () => Promise<void>) => async () => {
      // Comes before the check, so that a dropped press closes the dialog as well.
      get().closeDialog();
      if (underWay.has(action)) return;
      underWay.add(action);
      try {
        await run();
      } catch (error) {
        console.warn(`[document] the page's ${action} failed:`, error);
        notify(failedWords(error, LIFECYCLE_REFUSALS[action]));
      } finally {
        underWay.delete(action);
      }
    };

    return {
      pageDrawn: true,

      duplicatePage: oneAtATime('duplicate', async () => {
        const press = atPress();
        parts.beforeDuplicate();
        const row = openablePages(tree.getState()).find(({ id }) => id === earlyIds.currentId(pageId));
        // Taken before the first wait, so `onDuplicated` gets the parent that the page had at the
        // press, even if it is moved meanwhile.
        const parentId = row?.parent_id ?? null;
        // A failed flush is ignored here, unlike in the other two actions: the original stays
        // editable and can send its changes later.
        await parts.flushContent?.().catch(() => {});
        // Recognises the copy by a title that contains the one of the original, as it was before
        // the flush.
        const isCopy = ({ title }: SidebarPageRow) => title.includes(row?.title ?? '');
        const look = lookForNewPage(http, tree, pageEndpoints.duplicate, isCopy, timers);
        try {
          const copyId = await duplicatePage(http, pageId, look);
          await parts.onDuplicated(copyId, parentId, press);
        } finally {
          // Runs after a failure too, when `onDuplicated` was not reached.
          stopWritingAheadIfNotTaken();
        }
      }),

      archivePage: oneAtATime('archive', async () => {
        const press = atPress();
        // Ends without a request if changes are still unsent, because an archived page would no
        // longer take them.
        if (!(await sendUnsavedChanges(parts))) return;
        const isArchived = ({ archived }: PageTreeState) =>
          holdsPage(archived, earlyIds.currentId(pageId)) || null;
        await archivePage(http, pageId, lookInTree(http, tree, isArchived, timers));
        press.ifStillWaiting(parts.onArchived);
      }),

      deletePage: oneAtATime('delete', async () => {
        // The last changes are saved first, because the page may be restored later.
        if (get().pageDrawn) await parts.onDeleted(() => sendUnsavedChanges(parts));
      }),

      pageOpened: () => set({ pageDrawn: true }),
      pageClosed: () => set({ pageDrawn: false }),
    };
  };
