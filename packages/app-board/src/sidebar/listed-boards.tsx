/*
 * Shows the board views in groups by place, under a row that stands for all of them. The picked
 * ids are read from the pick store of the board context, and clicks go back to that store, which
 * then marks the rows anew. An empty pick means all boards. A skeleton stands in until the list
 * has arrived.
 */
import { AllViewsRow } from '@velmora/app-shared/table-view/all-views-row';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { TablePlaceGroups } from '@velmora/app-shared/table-view/table-place-groups';
import { useViewOrderDrag } from '@velmora/app-shared/table-view/use-view-order-drag';
import { ALL_BOARDS_WORDS } from '@velmora/core/board/board-words';
import { OFFLINE_VIEW_WORDS, VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useBoard } from '../board-context';

interface ListedBoardsProps {
  /** The address still decides which views are picked. */
  settling: boolean;
  offline: boolean;
}

/** 所有看板, and under it the views by their place. One is picked alone by its name, and several by their boxes. */
export function ListedBoards({ settling, offline }: ListedBoardsProps) {
  const { pick } = useBoard().stores;
  const { data: list } = useViewList('board');
  const pickedIds = useActiveViewIds(pick);
  const reorder = useViewOrderDrag('board');
  const { setViewFilter, toggleViewFilter } = pick.getState();

  // The early returns have to stay below the hooks, which must run in the same order in every
  // render.
  if (!list) return <SidebarSkeleton />;
  // An empty list gets this text only offline. Online it goes on to the groups, which still offer
  // the row for all boards.
  if (offline && list.data.length === 0) {
    return (
      <p data-test="kept-views-empty" className="px-2 py-1 text-muted">
        {OFFLINE_VIEW_WORDS.noneKept(VIEW_WORDS.board)}
      </p>
    );
  }
  // While `settling`, an empty pick may still change, so the row for all boards is not marked as
  // active yet.
  return (
    <TablePlaceGroups
      all={
        <AllViewsRow
          active={pickedIds.length === 0 && !settling}
          data-test="all-boards"
          onClick={() => setViewFilter(null)}
        >
          {ALL_BOARDS_WORDS}
        </AllViewsRow>
      }
      tables={list.data}
      projects={list.projects}
      storagePrefix="board"
      activeIds={pickedIds}
      canPickMany
      onSelect={setViewFilter}
      onToggle={toggleViewFilter}
      onReorder={reorder}
    />
  );
}
