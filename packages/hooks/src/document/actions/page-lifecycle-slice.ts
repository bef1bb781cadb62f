import { LIFECYCLE_REFUSALS, type PageLifecycleAction } from '@velmora/core/document/page-lifecycle-words';
import { archivePage, duplicatePage } from '@velmora/core/document/page-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import type { Timers } from '@velmora/core/time/timers';
import { atPress } from '@velmora/core/web/press/at-press';
import type { EditorFollowUps } from '../child-pages/editor-follow-ups';
import { holdsPage, type PageTreeStore } from '../tree/page-tree-store';
import { isShownInTime } from '../tree/when-synced';
import { deliverLastWords, type LastWordsParts } from './last-words';
import type { PageMenuSlice } from './page-menu-slice';
import type { Slice } from './slice';

export type LifecycleFollowUps = Pick<EditorFollowUps, 'onDuplicated' | 'onArchived' | 'onDeleted'>;

export interface PageLifecycleParts extends LifecycleFollowUps, LastWordsParts {
  http: HttpClient;
  pageId: string;
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>;
  timers?: Pick<Timers, 'after'>;
}

export interface PageLifecycleSlice {
  /** False once the page has closed. A response that lands after that opens nothing. */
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

    const oneAtATime = (action: PageLifecycleAction, run: () => Promise<void>) => async () => {
      get().closeDialog();
      if (underWay.has(action)) return;
      underWay.add(action);
      try {
        await run();
      } catch (error) {
        console.warn(`[document] the page's ${action} failed:`, error);
        notify(LIFECYCLE_REFUSALS[action]);
      } finally {
        underWay.delete(action);
      }
    };

    return {
      pageDrawn: true,

      duplicatePage: oneAtATime('duplicate', async () => {
        const press = atPress();
        const parentId = tree.getState().pages.find(({ id }) => id === pageId)?.parent_id ?? null;
        await parts.flushContent?.().catch(() => {});
        const clientKey = crypto.randomUUID();
        const copyId = await untilAnswered(() => duplicatePage(http, pageId, clientKey), { tries: 2 });
        await parts.onDuplicated(copyId, parentId, press);
      }),

      archivePage: oneAtATime('archive', async () => {
        const press = atPress();
        if (!(await deliverLastWords(parts))) return;
        await archivePage(http, pageId).catch(async (error) => {
          // The site refuses a page that is in 封存 already, so a repeated request fails although the first one worked.
          const mayBeArchived = mayHaveBeenDone(error) || failureOf(error)?.status === 403;
          const isArchived = () => isShownInTime(tree, ({ archived }) => holdsPage(archived, pageId), timers);
          if (!mayBeArchived || !(await isArchived())) throw error;
        });
        press.follow(parts.onArchived);
      }),

      deletePage: oneAtATime('delete', async () => {
        // The page may be restored later, and then it should hold the last words.
        if (get().pageDrawn) await parts.onDeleted(() => deliverLastWords(parts));
      }),

      pageOpened: () => set({ pageDrawn: true }),
      pageClosed: () => set({ pageDrawn: false }),
    };
  };
