import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import { useStore } from 'zustand';
import { widthOf } from './column-widths';
import type { ColumnEdges } from './use-column-edges';

interface GridColumnsProps {
  columns: readonly GridColumn[];
  widths: GridWidths;
  edges: ColumnEdges;
}

/** The one place where a column's width is written. The last column takes the room that the others leave. */
export function GridColumns({ columns, widths, edges }: GridColumnsProps) {
  const dragged = useStore(edges.drag.store, ({ dragging }) => dragging);
  return (
    // When lines come or go above the view, the browser keeps one element still. It must not choose the columns, which
    // reach over all lines.
    <colgroup style={{ overflowAnchor: 'none' }}>
      {columns.map((column) => (
        <col key={column.id} style={{ width: widthOf(dragged ?? widths, column) }} />
      ))}
      <col />
    </colgroup>
  );
}
