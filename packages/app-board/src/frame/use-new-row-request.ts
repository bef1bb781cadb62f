/*
 * Connects the shared handling of a request for a new row with the stores of the board. The shared
 * hook gets the board's path check and its way to create a request, and returns settle and a
 * dialog. An effect calls settle again whenever something that could hold a request back has
 * changed.
 */
import { useNewRowRequest } from '@velmora/app-shared/table-view/use-new-row-request';
import type { PageAddressAnswer } from '@velmora/app-shared/table-view/use-page-address';
import { showsPageAlone } from '@velmora/core/table-view/page-path';
import type { BoardStores } from '@velmora/hooks/board/board-stores';
import { createBoardNewRowRequest } from '@velmora/hooks/board/page/board-new-row-request';
import { useBoardNewRowAsking } from '@velmora/hooks/board/board-new-row';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { isAnyBoxOpen } from '@velmora/hooks/table-view/open-boxes';
import { useEffect, type ReactNode } from 'react';
import { useStore } from 'zustand';

/** Handles 新增看板資料 in the program's menu. It waits until the page is ready and no dialog is open. */
export function useBoardNewRowRequest(
  stores: BoardStores,
  { settling, settlingNow }: Pick<PageAddressAnswer, 'settling' | 'settlingNow'>,
): ReactNode {
  const { settle, dialog } = useNewRowRequest({
    path: (path) => showsPageAlone('board', path),
    settlingNow,
    // Ties the request to these stores, while the page comes from the shared hook.
    create: (page) => createBoardNewRowRequest(stores, page),
  });

  const pickedIds = useActiveViewIds(stores.pick);
  // As a boolean, it changes when a row opens or closes, but not when one open row replaces
  // another.
  const isRowOpen = useStore(stores.rowBox.store, ({ row }) => row !== null);
  const isAsking = useBoardNewRowAsking(stores.newRow);
  const isCovered = useStore(stores.openBoxes, isAnyBoxOpen);
  // The values after settle are only triggers and are not passed to it. Without them, a waiting
  // request would not be tried again when, for example, a dialog closes.
  useEffect(settle, [settle, settling, pickedIds, isRowOpen, isAsking, isCovered]);
  return dialog;
}
