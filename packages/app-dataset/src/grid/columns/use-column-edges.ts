import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { createDragValue, type DragValue, type DragValuePress } from '@velmora/core/web/pointer/drag-value';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { LEAST_WIDTH, normalWidthOf, widthOf } from './column-widths';

interface ColumnEdgesOptions {
  /** The widths that this device keeps. */
  widths: GridWidths;
  onWidth: (columnId: string, px: number) => void;
}

export interface ColumnEdges {
  /** Its store holds the widths while an edge is dragged. Few read them, so that no line is drawn by a drag. */
  drag: DragValue<GridWidths>;
  /** Gives the column its normal width. */
  reset(column: GridColumn): void;
  /** For a press on the right edge of the column's title. */
  grab(column: GridColumn, press: DragValuePress & Pick<UIEvent, 'detail'>): void;
}

function createColumnEdges(options: () => ColumnEdgesOptions): ColumnEdges {
  let gripped: GridColumn | null = null;

  const setWidth = ({ id }: GridColumn, px: number | undefined) => {
    const { widths, onWidth } = options();
    if (px !== undefined && px !== widths[id]) onWidth(id, px);
  };
  const drag = createDragValue<GridWidths>({
    from: () => options().widths,
    move: (from, { x }) =>
      gripped && { ...from, [gripped.id]: Math.max(LEAST_WIDTH, Math.round(widthOf(from, gripped) + x)) },
    commit: (widths) => gripped && setWidth(gripped, widths[gripped.id]),
  });
  const reset = (column: GridColumn) => setWidth(column, normalWidthOf(column));

  return {
    drag,
    reset,
    grab(column, press) {
      // The drag suppresses the press, and with it the double click that this one may end.
      if (press.detail >= 2) return reset(column);
      gripped = column;
      drag.start(press);
    },
  };
}

/** The right edges of a grid's titles, which set the widths of its columns. */
export function useColumnEdges(options: ColumnEdgesOptions): ColumnEdges {
  const latest = useLatest(options);
  const [edges] = useState(() => createColumnEdges(latest.read));
  useEffect(() => edges.drag.dispose, [edges]);
  return edges;
}
