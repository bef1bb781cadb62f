/*
 * Lays out the groups of a board side by side, or puts loading columns or a message for an empty
 * board in their place. The groups first pass through shownGroupsOf and then through a limit that
 * grows as the end of the row comes near. One drag state is created here and shared by the
 * columns, which lets a card leave one and be dropped on another.
 */
import { useLoadMore } from '@velmora/app-shared/layout/use-load-more';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { shownGroupsOf, type RowGroupingSetting } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { GroupMoves } from '@velmora/hooks/board/groups/group-moves';
import type { DrawnGroup } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import { createDragState } from '@velmora/ui/drag/drag-state';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { memo, useState } from 'react';
import type { BoardGridProps } from '../grid/board-grid';
import { useCardSteps } from '../grid/card-force-delete';
import { LoadingCards, skeletonKeys } from '../grid/loading-cards';
import { NoCards } from '../grid/no-cards';
import { COLUMN_CLASS, COLUMNS_CLASS } from './column-looks';
import { ColumnsScroller } from './columns-scroller';
import type { DraggedCard } from './group-card';
import { GroupColumn, type ColumnNewCard } from './group-column';

export interface GroupColumnsProps extends Pick<
  BoardGridProps,
  'view' | 'views' | 'tables' | 'browseMode' | 'read' | 'empty' | 'actions' | 'offline'
> {
  /** The groups in their order. */
  groups: readonly DrawnGroup[];
  /**
   * Used only to work out which groups get a column. The columns themselves do not receive it.
   */
  grouping: RowGroupingSetting;
  field: CustomTableField;
  /** Reads more rows of a group, also after a failed read. */
  onMore: (token: string) => void;
  onOpen: (row: CustomDataRow, view: BoardView) => void;
  moves: Pick<GroupMoves, 'accepts' | 'move'>;
  /** Without it, the columns have no 新增 button. */
  newCard?: ColumnNewCard;
}

/** The cards of the board with one column for each value of the Group Field. */
export const GroupColumns = memo(function GroupColumns(props: GroupColumnsProps) {
  // What stays in rest goes unchanged to each column: views, tables, browseMode, field, moves,
  // onMore and onOpen.
  const { groups, grouping, view, read, empty, actions, offline, newCard, ...rest } = props;
  // The columns share one onStep, and question is drawn once beside them instead of in a column.
  const { onStep, question } = useCardSteps(actions, offline);
  // Created by the initializer and kept while mounted. A new state on a later render would cut the
  // columns off from a drag in progress.
  const [dragState] = useState(createDragState<DraggedCard>);
  // A 選項 field may have thousands of choices. More columns are added by scrolling.
  const shown = shownGroupsOf(groups, grouping);
  const { drawnCount, drawMore } = useDrawnCount(shown.length);
  // The margin adds 600px to the left and right and nothing above or below, so more columns are
  // drawn before the end is in view.
  const endRef = useLoadMore({ rootMargin: '0px 600px', onReach: drawMore, batchKey: drawnCount });

  // This has to come before the next check, because every() is true for an empty list and would
  // show the empty message during the first read. If there are groups already, they stay visible
  // during a read.
  if (read.state === 'reading' && groups.length === 0) return <LoadingColumns />;
  // Checks all groups, not only the shown ones, so a card in a group without a column still
  // counts. A group with no count and 2 rows counts as 2.
  if (groups.every(({ count, rows }) => (count ?? rows.length) === 0))
    return empty ?? <NoCards view={view} read={read} />;
  // With 40 shown groups and a drawnCount of 15, the first 15 columns are drawn, followed by the
  // marker. Once drawnCount reaches 40, the marker is gone and nothing more is asked for.
  return (
    <>
      <TooltipBox>
        <div data-test="group-columns-area" className="flex grow flex-col">
          <ColumnsScroller>
            {shown.slice(0, drawnCount).map((group) => (
              <GroupColumn
                key={group.token}
                {...rest}
                group={group}
                view={view}
                dragState={dragState}
                newCard={newCard}
                onStep={onStep}
              />
            ))}
            {drawnCount < shown.length && <div ref={endRef} className="w-px shrink-0 self-stretch" />}
          </ColumnsScroller>
        </div>
      </TooltipBox>
      {question}
    </>
  );
});

/**
 * Uses the classes of the real row and columns, so a change of their look applies here too.
 */
const LoadingColumns = () => (
  <div className={COLUMNS_CLASS}>
    {skeletonKeys(3).map((key) => (
      <div key={key} data-test="loading-column" className={COLUMN_CLASS}>
        <LoadingCards count={2} />
      </div>
    ))}
  </div>
);
