import type { BoardStores } from '@velmora/hooks/board/board-stores';
import {
  startBoard,
  useBoardBackOnline,
  useBoardLiveReread,
  useBoardTableChannels,
  useFirstCards,
} from '@velmora/hooks/board/page/board-live';
import { useShownBoards } from '@velmora/hooks/board/use-board';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { useEffect, useMemo } from 'react';

/** Reads the tables, the views and the cards, and then follows the changes of others while the frame is mounted. */
export function useBoardVisit(
  stores: BoardStores,
  { settling, online }: { settling: boolean; online: boolean },
): void {
  useEffect(() => startBoard(stores), [stores]);
  useFirstCards(stores, settling);

  const views = useShownBoards(stores);
  const tableIds = useMemo(() => [...new Set(views.map((view) => view.custom_table_id))], [views]);
  const viewIds = settling ? [] : views.map(({ id }) => id);
  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'board', viewIds);
  const live = useBoardLiveReread(stores, useTableChangeMarkSource(), tableIds, rereadEnded);
  useBoardTableChannels(stores, useWorkspaceSocket(), tableIds, rereadEnded, live);
  useBoardBackOnline(stores, online, live);
}
