import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PageTreeStore } from '../tree/page-tree-store';
import type { UnsavedChangesParts } from './send-unsaved-changes';
import { createOfflineMarkSlice, type OfflineMarks, type OfflineMarkSlice } from './offline-mark-slice';
import {
  createPageLifecycleSlice,
  type LifecycleFollowUps,
  type PageLifecycleSlice,
} from './page-lifecycle-slice';
import { pageMenuSlice, type PageMenuSlice } from './page-menu-slice';
import type { Notify } from './page-notice';
import { createPageTogglesSlice, type PageTogglesSlice } from './page-toggles-slice';

export type PageActionsState = PageMenuSlice & PageTogglesSlice & OfflineMarkSlice & PageLifecycleSlice;
export type PageActionsStore = StoreApi<PageActionsState>;

export interface PageActionsParts {
  http: HttpClient;
  page: SidebarPageRow;
  notify: Notify;
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>;
  marks: OfflineMarks;
  /** Sends the unsaved changes of the title and the body. */
  flush?(): Promise<unknown>;
  holdsUnsent?: UnsavedChangesParts['holdsUnsent'];
  /**
   * Reports a failed lock, copy, archive or delete after the page was closed, when its own notice is no longer visible.
   */
  onFailedAfterClose?(words: string): void;
  followUps(): LifecycleFollowUps;
  timers?: Pick<Timers, 'after'>;
}

/** The actions of the top bar and the 「⋯」 menu of the open page. */
export function createPageActionsStore(parts: PageActionsParts): PageActionsStore {
  const { http, page, tree, marks, followUps, timers } = parts;

  return createStore<PageActionsState>()((set, get, store) => {
    const sayFailure = whilePageIsOpen(store, parts.notify, parts.onFailedAfterClose);
    const shared = {
      http,
      pageId: page.id,
      tree,
      timers,
      notify: whilePageIsOpen(store, parts.notify),
      flushContent: parts.flush,
      holdsUnsent: parts.holdsUnsent,
    };
    return {
      ...pageMenuSlice(set, get),
      ...createPageTogglesSlice({
        ...shared,
        sayFailure,
        initialWideMode: page.wide_mode,
        initialSmallText: page.small_text,
      })(set, get),
      ...createOfflineMarkSlice({ ...shared, marks })(set, get),
      ...createPageLifecycleSlice({
        ...shared,
        notify: sayFailure,
        beforeDuplicate: () => followUps().beforeDuplicate(),
        onDuplicated: (...copy) => followUps().onDuplicated(...copy),
        onArchived: () => followUps().onArchived(),
        onDeleted: (mayDelete) => followUps().onDeleted(mayDelete),
      })(set, get),
    };
  });
}

/** Returns a `notify` that only calls `afterClose`, if given, after the page was closed. */
export const whilePageIsOpen =
  (
    actions: Pick<PageActionsStore, 'getState'>,
    notify: Notify,
    afterClose?: (words: string) => void,
  ): Notify =>
  (words, holdMs) => {
    if (actions.getState().pageDrawn) notify(words, holdMs);
    else afterClose?.(words);
  };
