import { useDragValue } from '@velmora/app-shared/layout/use-drag-value';
import {
  dragTracks,
  readTrackShares,
  sameTrackShares,
  type TrackShares,
} from '@velmora/core/workflow/canvas/drag-tracks';
import { usePersistedJson } from '@velmora/hooks/shared/use-persisted-json';
import { useState, type MouseEvent } from 'react';

export interface DraggedWidthsOptions<Id extends string> {
  /** The key under which the device stores the widths. */
  storageKey: string;
  first: TrackShares<Id>;
  /** The visible columns from left to right. */
  order: readonly Id[];
  /** Returns the total width of all columns in pixels. */
  rowWidth: () => number;
  narrowestPx: () => number;
}

/**
 * Columns whose widths can be changed by dragging their edges. A double-click on an edge restores the default widths.
 */
export function useDraggedWidths<Id extends string>(options: DraggedWidthsOptions<Id>) {
  const { storageKey, first, order, rowWidth, narrowestPx } = options;
  const [kept, save] = usePersistedJson(storageKey, (stored) => readTrackShares(stored, first));
  const keep = (widths: TrackShares<Id>) => {
    if (!sameTrackShares(widths, kept)) save(widths);
  };
  const [grabbed, grab] = useState({ edge: -1, rowPx: 0 });
  const { dragging, start } = useDragValue<TrackShares<Id>>({
    from: () => kept,
    move: (from, { x }) => dragTracks(from, order, grabbed.edge, x, grabbed.rowPx, narrowestPx()),
    commit: keep,
  });

  return {
    widths: dragging ?? kept,
    /** The column whose right edge is being dragged, or null. */
    dragged: dragging ? order[grabbed.edge] : null,
    pressEdge(column: Id, press: MouseEvent) {
      if (press.button !== 0) return;
      if (press.detail >= 2) return keep(first);
      grab({ edge: order.indexOf(column), rowPx: rowWidth() });
      start(press.nativeEvent);
    },
  };
}
