import { cn } from '@velmora/core/look/cn';
import { EQUAL_SHARES, RUN_COLUMN_TITLES, type RunColumn } from '@velmora/core/workflow/run/run-columns';
import { readRootFontSize } from '@velmora/ui/read-root-font-size';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useRef, type ReactNode } from 'react';
import { DragCover } from '../dragged-widths/drag-cover';
import { useDraggedWidths } from '../dragged-widths/use-dragged-widths';

/** The minimum width of a column. If the columns do not fit, the panel scrolls sideways. */
const NARROWEST_REM = 13;

export interface RunColumnGridProps {
  order: readonly RunColumn[];
  columns: Readonly<Record<RunColumn, ReactNode>>;
}

/**
 * The columns side by side, with edges that can be dragged. On a phone they are below each other. The columns are
 * passed as elements, so that a drag does not render them again.
 */
export function RunColumnGrid({ order, columns }: RunColumnGridProps) {
  const grid = useRef<HTMLDivElement>(null);
  const { widths, dragged, pressEdge } = useDraggedWidths<RunColumn>({
    storageKey: 'workflow:runColumnWidths',
    first: EQUAL_SHARES,
    order,
    rowWidth: () => grid.current?.offsetWidth ?? 0,
    narrowestPx: () => NARROWEST_REM * readRootFontSize(),
  });
  const template = order.map((column) => `minmax(${NARROWEST_REM}rem, ${widths[column]}fr)`).join(' ');
  return (
    <div
      ref={grid}
      style={{ gridTemplateColumns: template }}
      className="flex-1 max-md:divide-y max-md:divide-line md:grid md:grid-rows-[minmax(0,1fr)] md:divide-x md:divide-line"
    >
      {order.map((column, at) => (
        <div key={column} className="relative flex min-h-0 min-w-0 flex-col">
          {columns[column]}
          {at < order.length - 1 && (
            <Tooltip content="拖曳調整寬度，雙擊還原">
              <div
                role="separator"
                aria-orientation="vertical"
                aria-label={`調整${RUN_COLUMN_TITLES[column]}的寬度`}
                onMouseDown={(event) => pressEdge(column, event)}
                className={cn(
                  'absolute inset-y-0 -right-0.5 z-1 w-1 cursor-col-resize transition-colors hover:bg-primary max-md:hidden',
                  dragged === column && 'bg-primary',
                )}
              />
            </Tooltip>
          )}
        </div>
      ))}
      {dragged && <DragCover cursor="col-resize" />}
    </div>
  );
}
