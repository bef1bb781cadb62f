import type { BoardFrameState } from '@velmora/core/board/board-frame-state';
import { RowModalStack } from '@velmora/app-shared/custom-data-modal/row-modal-stack';
import { useUnreadRowToast } from '@velmora/app-shared/table-view/use-unread-row-toast';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { tablesOfferedBy } from '@velmora/core/table-view/new-row-views';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { useBoardOpenRow } from '@velmora/hooks/board/use-board';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { listedProjects, listedViews } from '@velmora/hooks/table-view/view-list';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useBoard } from '../board-context';
import { BoardViewBoxHost } from '../view-box/board-view-box-host';
import { BoardViewMakingHost } from '../view-box/board-view-making-host';
import type { BoardMaking } from '../view-box/use-board-making';

interface BoardOverlaysProps {
  viewBox: ViewSettingBox<BoardView>;
  newView: BoardMaking;
  takingViews: BoardFrameState['takingViews'];
}

/** Every box that stands over the cards. */
export function BoardOverlays({ viewBox, newView, takingViews }: BoardOverlaysProps) {
  return (
    <>
      <OpenRow takingViews={takingViews} />
      <BoardViewBoxHost box={viewBox} />
      <BoardViewMakingHost {...newView} />
    </>
  );
}

/** The Row Modal of the open row, and above it those of its linked rows. */
function OpenRow({ takingViews }: Pick<BoardOverlaysProps, 'takingViews'>) {
  const { stores } = useBoard();
  const { rowBox, cards, tableList, queryClient } = stores;
  const row = useBoardOpenRow(stores);
  useUnreadRowToast(rowBox.store);
  const view = useStore(rowBox.store, ({ openView }) => openView);
  const openCount = useStore(rowBox.store, (state) => state.openCount);
  const overrides = useStore(rowBox.store, ({ draftOverrides }) => draftOverrides);
  const tables = useTableListTables(tableList);
  const offered = useMemo(() => tablesOfferedBy(takingViews, tables), [takingViews, tables]);
  const [views] = useState(() => ({
    listed: () => listedViews(queryClient, 'board'),
    projects: () => listedProjects(queryClient, 'board'),
  }));

  return (
    <RowModalStack
      kind="board"
      views={views}
      onLinkedRowSaved={cards.takeSave}
      pageBox={
        row && {
          boxKey: openCount,
          row,
          view,
          tables,
          offered,
          overrides,
          // Of this opening: a box that ends its saves late must not touch the one that was opened since.
          onClose: () => rowBox.close(openCount),
          onUpdated: (fresh) => rowBox.updated(fresh, openCount),
          onTogglePin: () => void rowBox.modal.togglePin(),
          onArchive: rowBox.modal.archive,
          onUnarchive: rowBox.modal.unarchive,
          onTrash: rowBox.modal.trash,
        }
      }
    />
  );
}
