/*
 * Connects the move store of a page to React. The dialog hook builds the store's callbacks from
 * the page actions store and the latest props, the second hook creates the store and tells it the
 * parent in the row, and both return the busy flag, the error and the actions.
 */
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { whilePageIsOpen, type PageActionsStore } from '../actions/page-actions-store';
import type { Notify } from '../actions/page-notice';
import { type PageMoveStoreParts, createPageMoveStore } from './page-move-store';

export interface PageMoveDialogParts {
  page: SidebarPageRow;
  latestProps: { read(): { page: SidebarPageRow; onMoved: PageMoveStoreParts['onMoved'] } };
  actions: PageActionsStore;
  notify: Notify;
  onFailedAfterClose(words: string): void;
}

export type PageMoveParts = ReturnType<typeof usePageMoveDialog>;

export function usePageMoveDialog(parts: PageMoveDialogParts) {
  const { page, latestProps, actions, notify, onFailedAfterClose } = parts;
  const move = usePageMove(
    {
      http: useHttpClient(),
      pageId: page.id,
      // Read at call time: the store keeps its first callbacks, so a captured parent_id would be
      // outdated after a sync.
      rowParentId: () => latestProps.read().page.parent_id,
      dialogOpen: () => actions.getState().pageDrawn && actions.getState().dialog === 'move',
      flash: whilePageIsOpen(actions, notify),
      sayFailure: whilePageIsOpen(actions, notify, onFailedAfterClose),
      closeDialog: () => actions.getState().closeDialogOf('move'),
      onMoved: (...moved) => latestProps.read().onMoved(...moved),
    },
    page.parent_id,
  );
  const { resetError } = move;
  const openMove = useCallback(() => {
    // Without this, the dialog could open with the error of an earlier attempt.
    resetError();
    actions.getState().openDialog('move');
  }, [actions, resetError]);

  return { ...move, openMove };
}

/** Later changes of `parts` are ignored. */
export function usePageMove(parts: PageMoveStoreParts, rowParent: string | null) {
  const [store] = useState(() => createPageMoveStore(parts));
  const { resetError, movePageTo, followRow } = store.getState();
  // Once the row shows the new parent, the store forgets the former ones. After a move from A to
  // B, a later return of the row to A is then believed.
  useEffect(() => followRow(rowParent), [followRow, rowParent]);

  return {
    moveBusy: useStore(store, ({ moveBusy }) => moveBusy),
    moveError: useStore(store, ({ moveError }) => moveError),
    resetError,
    movePageTo,
  };
}
