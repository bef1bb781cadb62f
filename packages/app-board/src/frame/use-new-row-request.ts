import { useNewItemRequest } from '@velmora/app-shared/hooks/use-new-item-request';
import { useRefusalToast } from '@velmora/app-shared/hooks/use-refusal-toast';
import type { PageAddressAnswer } from '@velmora/app-shared/table-view/use-page-address';
import { isBoardCardsPath } from '@velmora/core/board/board-address';
import type { BoardStores } from '@velmora/hooks/board/board-stores';
import { createBoardNewRowRequest } from '@velmora/hooks/board/page/board-new-row-request';
import { useBoardNewRowAsking } from '@velmora/hooks/board/row-box/board-new-row';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

/** 新增看板資料 of the program's menu. It waits until the page has settled and no box stands over it. */
export function useBoardNewRowRequest(
  stores: BoardStores,
  { settling, settlingNow }: Pick<PageAddressAnswer, 'settling' | 'settlingNow'>,
): void {
  const warn = useRefusalToast();
  const [request] = useState(() => createBoardNewRowRequest(stores, { settling: settlingNow, warn }));
  const { ask, settle } = request.getState();
  useNewItemRequest(isBoardCardsPath, true, ask);

  const pickedIds = useActiveViewIds(stores.pick);
  const isRowOpen = useStore(
    stores.rowBox.store,
    ({ openRowId, draft }) => openRowId !== null || draft !== null,
  );
  const isAsking = useBoardNewRowAsking(stores.newRow);
  const isCovered = useStore(stores.openBoxes, ({ viewBox, unsaved }) => viewBox || unsaved);
  useEffect(settle, [settle, settling, pickedIds, isRowOpen, isAsking, isCovered]);
}
