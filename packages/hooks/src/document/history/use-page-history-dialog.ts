/*
 * Gathers what the history dialog of a page needs: the steps around a restore, the flush before
 * the history is read, and the action that opens the dialog. These are built once, and only the
 * permission to press restore follows each render.
 */
import { useState } from 'react';
import type { PageActionsStore } from '../actions/page-actions-store';
import type { PageTitleStore } from '../title/page-title-store';
import { renamedInTree } from '../title/rename-in-tree';
import type { PageTreeStore } from '../tree/page-tree-store';
import { createPageRestore, type RestoreBodyCalls } from './page-restore';

export interface PageHistoryDialogParts {
  page: { id: string };
  tree: PageTreeStore;
  live: RestoreBodyCalls;
  bodyLoaded: boolean;
  title: PageTitleStore;
  actions: PageActionsStore;
}

export type PageHistoryParts = ReturnType<typeof usePageHistoryDialog>;

export function usePageHistoryDialog({
  page,
  tree,
  live,
  bodyLoaded,
  title,
  actions,
}: PageHistoryDialogParts) {
  // The initializer runs on the first render only, so a different `page`, `live` or `title` passed
  // later has no effect while the component stays mounted.
  const [parts] = useState(() => ({
    ...createPageRestore({ pageId: page.id, live, title, onRenamed: renamedInTree(tree) }),
    beforeRead: live.flush,
    openHistory: () => actions.getState().openDialog('history'),
  }));
  return { ...parts, canPressRestore: bodyLoaded };
}
