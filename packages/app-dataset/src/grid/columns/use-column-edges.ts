import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { createDragValue, type DragValue, type DragValuePress } from '@velmora/core/web/pointer/drag-value';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { LEAST_WIDTH, normalWidthOf, widthOf } from './column-widths';

interface ColumnEdgesOptions {
  /** The widths that are stored on this device. */
  widths: GridWidths;
  onWidth: (columnId: string, px: number) => void;
}

export interface ColumnEdges {
  /** Its store contains the widths during a drag. Few components read it, so that a drag renders no line again. */
  drag: DragValue<GridWidths>;
  /** Resets the column to its default width. */
  reset(column: GridColumn): void;
  /** For a press on the right edge of the column's title. */
  grab(column: GridColumn, press: DragValuePress & Pick<UIEvent, 'detail'>): void;
}

function createColumnEdges(options: () => ColumnEdgesOptions): ColumnEdges {
  let draggedColumn: GridColumn | null = null;

  const setWidth = ({ id }: GridColumn, px: number | undefined) => {
    const { widths, onWidth } = options();
    if (px !== undefined && px !== widths[id]) onWidth(id, px);
  };
  const drag = createDragValue<GridWidths>({
    from: () => options().widths,
    move: (from, { x }) =>
      draggedColumn && {
        ...from,
        [draggedColumn.id]: Math.max(LEAST_WIDTH, Math.round(widthOf(from, draggedColumn) + x)),
      },
    commit: (widths) => draggedColumn && setWidth(draggedColumn, widths[draggedColumn.id]),
  });
  const reset = (column: GridColumn) => setWidth(column, normalWidthOf(column));

  return {
    drag,
    reset,
    grab(column, press) {
      // A drag prevents the default of the press, and with it the double-click event. So double-clicks are handled
      // here.
      if (press.detail >= 2) return reset(column);
      draggedColumn = column;
      drag.start(press);
    },
  };
}

/** The draggable edges of the column titles, which set the widths of the columns. */
export function useColumnEdges(options: ColumnEdgesOptions): ColumnEdges {
  const latest = useLatest(options);
  const [edges] = useState(() => createColumnEdges(latest.read));
  useEffect(() => edges.drag.dispose, [edges]);
  return edges;
}
