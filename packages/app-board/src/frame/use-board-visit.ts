import { useLiveSources } from '@velmora/app-shared/table-view/use-live-sources';
import type { BoardStores } from '@velmora/hooks/board/board-stores';
import { startBoard, useFirstCards, useLiveBoard } from '@velmora/hooks/board/page/board-live';
import { useShownBoards } from '@velmora/hooks/board/use-board';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useEffect } from 'react';

/** Reads the tables, the views and the cards, and then follows the changes of others while the frame is mounted. */
export function useBoardVisit(stores: BoardStores, settling: boolean): void {
  useEffect(() => startBoard(stores), [stores]);
  useFirstCards(stores, settling);

  const views = useShownBoards(stores);
  const viewIds = settling ? [] : views.map(({ id }) => id);
  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'board', viewIds);
  const tableIds = views.map((view) => view.custom_table_id);
  useLiveBoard(stores, useLiveSources(), tableIds, rereadEnded);
}
