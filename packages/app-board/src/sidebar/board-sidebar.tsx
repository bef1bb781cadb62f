/*
 * Fills the shared sidebar for boards, with the button for new rows in one slot and the list of
 * views as its children. The permissions and the state of the reads come in as props, the pick and
 * the new-row store come from the board context, and the projects come from the view list.
 */
import { PickedViews } from '@velmora/app-shared/table-view/listed-views';
import { ViewSidebar } from '@velmora/app-shared/table-view/view-sidebar';
import type { BoardFrameState } from '@velmora/core/board/board-frame-state';
import { ALL_BOARDS_WORDS } from '@velmora/core/board/board-words';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useBoard } from '../board-context';
import { QuickCreate } from '../grid/quick-create';

interface BoardSidebarProps {
  /** True until it is known which views the address picks. */
  settling: boolean;
  /** True if the tables or views could not be read. The main area shows the message. */
  failed: boolean;
  offline: boolean;
  newRow: Pick<BoardFrameState, 'mayAddNote' | 'viewsForNewRows' | 'blockedBy'>;
  onNewView: () => void;
}

export function BoardSidebar({ settling, failed, offline, newRow, onNewView }: BoardSidebarProps) {
  const { stores } = useBoard();
  // The list is undefined until it has been read, so the projects fall back to an empty array
  // below.
  const { data: list } = useViewList('board');
  // A failed read removes the views and the right to create one. Being offline removes only that
  // right here, and the views stay.
  return (
    <ViewSidebar
      kind="board"
      label="看板列表"
      canCreate={!offline && !failed}
      onNewView={onNewView}
      newRow={
        newRow.mayAddNote && (
          <QuickCreate
            views={newRow.viewsForNewRows}
            projects={list?.projects ?? []}
            blockedBy={newRow.blockedBy}
            newRow={stores.newRow}
          />
        )
      }
    >
      {!failed && (
        <PickedViews
          kind="board"
          pick={stores.pick}
          settling={settling}
          offline={offline}
          allWords={ALL_BOARDS_WORDS}
        />
      )}
    </ViewSidebar>
  );
}
