import { useDragValue } from '@velmora/app-shared/hooks/use-drag-value';
import { cn } from '@velmora/core/cn';
import {
  dragTracks,
  readTrackShares,
  sameTrackShares,
  type TrackShares,
} from '@velmora/core/workflow/canvas/drag-tracks';
import { EQUAL_SHARES, RUN_COLUMN_TITLES, type RunColumn } from '@velmora/core/workflow/run/run-columns';
import { usePersistedJson } from '@velmora/hooks/shared/use-persisted-json';
import { readRootFontSize } from '@velmora/ui/read-root-font-size';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useRef, useState, type MouseEvent, type ReactNode } from 'react';
import { DragCover } from './drag-cover';

/** On a narrow screen the columns are not squeezed further: the panel scrolls sideways. */
const NARROWEST_REM = 13;

const readShares = (stored: unknown) => readTrackShares(stored, EQUAL_SHARES);

export interface RunColumnGridProps {
  order: readonly RunColumn[];
  columns: Readonly<Record<RunColumn, ReactNode>>;
}

/**
 * The columns side by side, with edges to drag. On a phone they stand one under the other. The columns come as drawn
 * elements, so a drag does not draw them again.
 */
export function RunColumnGrid({ order, columns }: RunColumnGridProps) {
  const grid = useRef<HTMLDivElement>(null);
  const [kept, save] = usePersistedJson<TrackShares<RunColumn>>('workflow:runColumnWidths', readShares);
  const saveChanged = (shares: TrackShares<RunColumn>) => {
    if (!sameTrackShares(shares, kept)) save(shares);
  };

  const [grabbed, grab] = useState({ at: 0, gridPx: 0 });
  const { dragging, start } = useDragValue<TrackShares<RunColumn>>({
    from: () => kept,
    move: (from, { x }) =>
      dragTracks(from, order, grabbed.at, x, grabbed.gridPx, NARROWEST_REM * readRootFontSize()),
    commit: saveChanged,
  });
  const pressEdge = (at: number, event: MouseEvent) => {
    if (event.button !== 0) return;
    if (event.detail >= 2) return saveChanged(EQUAL_SHARES);
    grab({ at, gridPx: grid.current?.offsetWidth ?? 0 });
    start(event.nativeEvent);
  };

  const shares = dragging ?? kept;
  const template = order.map((column) => `minmax(${NARROWEST_REM}rem, ${shares[column]}fr)`).join(' ');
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
                onMouseDown={(event) => pressEdge(at, event)}
                className={cn(
                  'absolute inset-y-0 -right-0.5 z-1 w-1 cursor-col-resize transition-colors hover:bg-primary max-md:hidden',
                  dragging && grabbed.at === at && 'bg-primary',
                )}
              />
            </Tooltip>
          )}
        </div>
      ))}
      {dragging && <DragCover cursor="col-resize" />}
    </div>
  );
}
