/*
 * Draws one column title as a `th` that takes drops, starts drags, sorts, offers a menu and
 * changes the column's width. It keeps no state of its own: the drag state is read from the
 * `DragList` it is given, and presses leave through `handlers`, `drag` and `edges`. The whole `th`
 * accepts a dragged column, but only the inner part with the label starts a drag. The menu and the
 * width strip lie outside that part, so a press on them does not pick up the column.
 */
import { cn } from '@velmora/core/look/cn';
import { fieldTypeIcon } from '@velmora/core/custom-table/field/field-type-icons';
import { offersWrap } from '@velmora/core/dataset/columns/column-wrap';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { offeredGroups } from '@velmora/core/dataset/statistics/offered-statistics';
import { Icon } from '@velmora/ui/button/icon';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { RequiredMark } from '@velmora/ui/form/required-mark';
import type { ColumnEdges } from '../columns/use-column-edges';
import { DRAG_STRIP_CLASS, HEAD_CELL_CLASS, isRightAligned, type CellLook } from '../grid-looks';
import type { ColumnMenus, GridHandlers, GridSort } from '../row-grid-props';
import { ColumnMenu } from './column-menu';
import { ColumnSortButton } from './column-sort-button';

export interface HeadCellProps {
  column: GridColumn;
  /**
   * The position reported to `drag`. `useColumnDrag` looks up its columns by such positions, so
   * this must count in the same list in the same order.
   */
  index: number;
  /** The number of visible columns. */
  length: number;
  /**
   * Undefined adds no attributes. Its class is merged separately below, because the later
   * `className` would otherwise replace it.
   */
  look: CellLook | undefined;
  sort: GridSort;
  /**
   * Null leaves out the menu. Otherwise its sets and its map are looked up by column id, and a
   * column without a statistic passes null.
   */
  menus: ColumnMenus | null;
  edges: ColumnEdges;
  drag: DragList;
  /**
   * False only stops this title from being dragged. It still handles a column that is dropped on
   * it.
   */
  canMove: boolean;
  handlers: Pick<GridHandlers, 'onOrderPress' | 'onFreeze' | 'onWrap' | 'onStatistic'>;
}

/** The title cell of 標題 or of a field. */
export function HeadCell(props: HeadCellProps) {
  const { column, index, length, look, sort, menus, edges, drag, canMove, handlers } = props;
  const { id, label } = column;
  // `dropTarget` draws the marker before this title and `dropLast` after it, since the place
  // behind the last column has no title of its own. With three columns, a drop at 3 finds no
  // `columns[3]` in `useColumnDrag` and so lands after the last one.
  const { dragging, dropTarget, dropLast } = useDragRow(drag, index, length);
  // Reverses both flex rows and swaps their padding, so that the label stays at the right edge and
  // the tools stand to its left.
  const isRight = isRightAligned(column);

  return (
    <th
      {...look}
      onDragOver={(event) => drag.over(event, index)}
      onDrop={drag.drop}
      scope="col"
      data-test="column-head"
      data-column={id}
      className={cn(HEAD_CELL_CLASS, look?.className)}
    >
      {/* This moves the marker inside, because at the edge itself half of it would be covered by the next title. */}
      <div className="pointer-events-none absolute inset-y-0 right-0.5 left-px">
        {dropTarget && <DropMarker axis="x" side="before" tight />}
        {dropLast && <DropMarker axis="x" side="after" tight />}
      </div>
      <div className={cn('flex h-full items-center', isRight ? 'flex-row-reverse pl-1' : 'pr-1')}>
        <div
          draggable={canMove}
          onDragStart={(event) => drag.start(event, index)}
          data-test="column-drag"
          data-column={id}
          className={cn(
            'flex h-full min-w-0 grow items-center gap-1',
            isRight ? 'flex-row-reverse pr-2.5' : 'pl-2.5',
            canMove && 'cursor-grab active:cursor-grabbing',
            dragging && 'opacity-40',
          )}
        >
          <span className="flex min-w-0 items-center gap-1.5">
            <Icon name={fieldTypeIcon(column.field?.type)} className="shrink-0" />
            <span className="min-w-0 truncate">{label}</span>
            {column.required && <RequiredMark data-test="column-required-mark" />}
          </span>
          <ColumnSortButton column={column} sort={sort} onPress={handlers.onOrderPress} />
        </div>
        {menus && (
          <ColumnMenu
            frozen={menus.frozen.has(id)}
            offersWrap={offersWrap(column)}
            wrapped={menus.wrapped.has(id)}
            offeredGroups={offeredGroups(column)}
            statistic={menus.statistics.get(id) ?? null}
            saving={menus.saving}
            onFreeze={(on) => handlers.onFreeze(id, on)}
            onWrap={(on) => handlers.onWrap(id, on)}
            onStatistic={(kind) => handlers.onStatistic(id, kind)}
          />
        )}
      </div>
      <div
        role="separator"
        aria-orientation="vertical"
        aria-label={`調整${label}的寬度`}
        data-test="column-edge"
        data-column={id}
        data-tip={GRID_WORDS.widthEdge}
        onMouseDown={(event) => edges.grab(column, event)}
        onDoubleClick={() => edges.reset(column)}
        className={DRAG_STRIP_CLASS}
      />
    </th>
  );
}
