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

/** Sets the widths of all columns. The last column fills the remaining space. */
export function GridColumns({ columns, widths, edges }: GridColumnsProps) {
  const dragged = useStore(edges.drag.store, ({ dragging }) => dragging);
  return (
    // When lines are added or removed above the view, the browser keeps one element in place. That must not be the
    // columns, which span all lines.
    <colgroup style={{ overflowAnchor: 'none' }}>
      {columns.map((column) => (
        <col key={column.id} style={{ width: widthOf(dragged ?? widths, column) }} />
      ))}
      <col />
    </colgroup>
  );
}
