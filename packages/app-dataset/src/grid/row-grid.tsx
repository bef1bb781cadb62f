/*
 * Draws the rows as one table, either in a single body or as one section for each group, with a
 * head, a tail and an optional statistics line at the bottom. The columns first go through the
 * drag hook, and the order it returns feeds the frozen places, the cell looks and the near
 * columns, so that titles and cells agree. What the lines need is packed into one memoized layout
 * object. The near columns then give the pieces to draw, one set for the head, tail and
 * statistics, and one for each line by its row id. Every action goes out through `handlers` or the
 * callbacks in `groups`.
 */
import { ListEnd } from '@velmora/app-shared/layout/list-end';
import { RowsNearView } from '@velmora/app-shared/layout/rows-near-view/rows-near-view';
import { cn } from '@velmora/core/look/cn';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { StatisticLine } from '@velmora/core/dataset/statistics/statistic-line';
import { lastAct } from '@velmora/core/web/press/at-press';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useCallback, useMemo, useRef } from 'react';
import { useFreezeFits, useFrozenPlaces } from './columns/frozen-columns';
import { GridColumns } from './columns/grid-columns';
import { useColumnEdges } from './columns/use-column-edges';
import { useNearColumns } from './columns/use-near-columns';
import { columnCellLooks, LINE_HEIGHT } from './grid-looks';
import { GridTail } from './grid-tail';
import { GroupSection } from './group-section';
import { GridHead } from './head/grid-head';
import { useColumnDrag } from './head/use-column-drag';
import { GridLine } from './line/grid-line';
import { holdLineHeight } from './line/hold-line-height';
import { FIRST_SKELETON_LINE_COUNT, SkeletonLines } from './line/skeleton-lines';
import { StatisticRow } from './line/statistic-row';
import { rowWordsReader } from './row-words';
import type { GridHandlers, GridLayout, GridRows, LineLayout } from './row-grid-props';

/** A 選項 field may have thousands of choices, and a group costs more than a row. More groups are added by scrolling. */
const MOST_GROUPS_AT_FIRST = 200;

interface RowGridProps {
  layout: GridLayout;
  /**
   * If `groups` is set, the lines come from the groups. `rows` is then used just to decide whether
   * skeleton lines are needed and to tell the tail how many rows are loaded.
   */
  rows: GridRows;
  /**
   * Handed on whole to the head, the lines, the groups and the tail. The width and move handlers
   * are also given to the hooks for edges and dragging.
   */
  handlers: GridHandlers;
  /** The statistics below the columns, if any column has one. */
  line: StatisticLine | null;
}

/** The table of a Dataset View. It stores no data, and reports every action. */
export function RowGrid({ layout, rows: { rows, groups, ...shown }, handlers, line }: RowGridProps) {
  const { widths, freezeAt, box, canMoveColumns } = layout;
  // Points to the `div` around the table, not to the `table` element. The hooks for frozen places
  // and near columns get this `div`.
  const table = useRef<HTMLDivElement>(null);
  const edges = useColumnEdges({ widths, onWidth: handlers.onWidthChange });
  // From here on, use these `columns` and not `layout.columns`. The head, the lines and each
  // `colSpan` rely on the same list, and mixing the two would put cells below the wrong titles
  // whenever their orders differ.
  const { columns, drag } = useColumnDrag(layout.columns, handlers.onColumnMove);
  const frozen = { columns, widths, freezeAt, edges };
  // If the frozen columns do not fit, the looks are computed with null in place of `freezeAt`. The
  // setting itself stays as it is, so freezing can return when there is room.
  const isFrozen = useFreezeFits(frozen, box);
  useFrozenPlaces(table, frozen);

  // `lineLayout` and `keptColumn` depend on the identity of this result. Without the memo, both
  // would be new on each render.
  const looks = useMemo(
    () => columnCellLooks(columns, isFrozen ? freezeAt : null),
    [columns, isFrozen, freezeAt],
  );
  const { wrapped, fieldWidths, cellEdit, cellSaves, ticks } = layout;
  const { readonly } = shown;
  // A value added to this object must also be added to the dependencies below. Otherwise the lines
  // keep the old value until something else changes.
  const lineLayout = useMemo<LineLayout>(
    () => ({ columns, looks, wrapped, fieldWidths, cellEdit, cellSaves, ticks, readonly }),
    [columns, looks, wrapped, fieldWidths, cellEdit, cellSaves, ticks, readonly],
  );
  // Without groups this is 0, so the row that asks for more groups is not drawn, and the hook
  // below can still be called on each render.
  const groupCount = groups?.list.length ?? 0;
  // With 450 groups and a drawn count of 200, the first 200 sections are drawn, followed by a row
  // with `ListEnd`. That row goes away once the count reaches 450.
  const { drawnCount, drawMore } = useDrawnCount(groupCount, MOST_GROUPS_AT_FIRST);
  // A column is kept if its text is wrapped or if its look sets a style on the line cells. A
  // column without a look counts as not styled.
  const keptColumn = useCallback(
    ({ id }: GridColumn) => wrapped.has(id) || looks.get(id)?.line.style !== undefined,
    [wrapped, looks],
  );
  // `keptColumn` must be stable between renders, as it is an input of this hook. The hook also has
  // to hear of each focus in the table, which `onFocus` below reports.
  const { near, keepColumnInUse } = useNearColumns({ table, columns, widths, edges, kept: keptColumn });
  // By this text, the Find Bar finds the rows that are far from the view.
  const wordsOf = useMemo(() => rowWordsReader(columns), [columns]);

  return (
    <TooltipBox>
      <div
        ref={table}
        className="h-full"
        onPointerDownCapture={holdLineHeight}
        onFocus={(event) => {
          // React lets `onFocus` bubble, so this is the control inside the table that got the
          // focus. Its column is reported for mouse and keyboard alike, and just the scrolling
          // depends on a key.
          const { target } = event;
          keepColumnInUse(event);
          // The browser treats a control as visible even if a frozen column or the titles cover it. With the mouse,
          // only visible controls can be pressed.
          if (lastAct().isKey) target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
        }}
      >
        {/* With statistics, the table fills the height of its container, so that they are at the bottom. Without
            them, the lines would be stretched. */}
        <table
          className={cn(
            'w-full table-fixed border-separate border-spacing-0 text-left text-sm',
            line && 'h-full',
          )}
        >
          <GridColumns columns={columns} widths={widths} edges={edges} />
          <GridHead
            columnCount={columns.length}
            pieces={near.pieces}
            looks={looks}
            ticks={ticks}
            sort={layout.sort}
            menus={layout.menus}
            edges={edges}
            drag={drag}
            canMove={canMoveColumns}
            handlers={handlers}
          />
          {groups ? (
            groups.list
              .slice(0, drawnCount)
              .map((group) => (
                <GroupSection
                  key={group.token}
                  group={group}
                  field={groups.field}
                  layout={lineLayout}
                  near={near}
                  handlers={handlers}
                  wordsOf={wordsOf}
                  isFolded={groups.folded.includes(group.token)}
                  onFold={groups.onFold}
                  onMore={groups.onMore}
                  line={groups.lineOf(group.token)}
                />
              ))
          ) : (
            <RowsNearView
              as="tbody"
              rows={rows}
              wordsOf={wordsOf}
              usualHeight={LINE_HEIGHT}
              columnCount={columns.length + 1}
            >
              {(row) => (
                <GridLine
                  key={row.id}
                  row={row}
                  layout={lineLayout}
                  pieces={near.piecesOfLine(row.id)}
                  handlers={handlers}
                />
              )}
            </RowsNearView>
          )}
          <tbody>
            {shown.loading && rows.length === 0 && groupCount === 0 && (
              <SkeletonLines
                pieces={near.pieces}
                looks={looks}
                count={FIRST_SKELETON_LINE_COUNT}
                data-test="skeleton-line"
              />
            )}
            <GridTail
              tail={shown.tail}
              loadedRowCount={rows.length}
              columns={columns}
              pieces={near.pieces}
              looks={looks}
              handlers={handlers}
            />
          </tbody>
          {drawnCount < groupCount && (
            <tbody>
              <tr>
                <td colSpan={columns.length + 1} className="p-0">
                  <ListEnd onReached={drawMore} batchKey={drawnCount} />
                </td>
              </tr>
            </tbody>
          )}
          {line && (
            <tbody className="h-full">
              <tr className="h-full">
                <td colSpan={columns.length + 1} className="p-0" />
              </tr>
            </tbody>
          )}
          {line && (
            <tfoot>
              <StatisticRow
                pieces={near.pieces}
                line={line}
                looks={looks}
                sticky
                data-test="statistic-line"
              />
            </tfoot>
          )}
        </table>
      </div>
    </TooltipBox>
  );
}
