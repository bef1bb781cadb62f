import type { BoardFrameState } from '@velmora/core/board/board-frame-state';
import { cornerRoomClass } from '@velmora/core/layout/corner-room';
import { newViewLabel, VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import { useBoard } from '../board-context';
import { QuickCreate } from '../grid/quick-create';
import { ListedBoards } from './listed-boards';

interface BoardSidebarProps {
  /** The address still decides which views are picked. */
  settling: boolean;
  /** The lists could not be read, which the main area says. */
  failed: boolean;
  offline: boolean;
  newRow: Pick<BoardFrameState, 'mayAddNote' | 'takingViews' | 'heldLine'>;
  onNewView: () => void;
}

/** The views, and over them the round buttons that make a view or a row. */
export function BoardSidebar({ settling, failed, offline, newRow, onNewView }: BoardSidebarProps) {
  const { stores } = useBoard();
  const { data: list } = useViewList('board');
  const hasButtons = !offline && !failed;
  const buttonCount = hasButtons ? (newRow.mayAddNote ? 2 : 1) : 0;

  return (
    <>
      <nav
        aria-label="看板列表"
        className={`min-h-0 flex-1 overflow-y-auto px-2 pt-2 ${cornerRoomClass(buttonCount)}`}
      >
        {!failed && <ListedBoards settling={settling} offline={offline} />}
      </nav>
      {hasButtons && (
        <div data-test="corner-buttons" className="absolute right-5 bottom-5 flex flex-col gap-3">
          <CreateRoundButton
            label={newViewLabel(VIEW_WORDS.board)}
            icon={<Icon name="board" />}
            data-test="new-view"
            onClick={onNewView}
          />
          {newRow.mayAddNote && (
            <QuickCreate
              views={newRow.takingViews}
              projects={list?.projects ?? []}
              heldLine={newRow.heldLine}
              newRow={stores.newRow}
            />
          )}
        </div>
      )}
    </>
  );
}
