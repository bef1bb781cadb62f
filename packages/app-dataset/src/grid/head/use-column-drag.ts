import type { ColumnDrop } from '@velmora/core/dataset/columns/column-order';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { useDragList, type DragList } from '@velmora/ui/drag/use-drag-list';

/** Moves a column by dragging its title. */
export const useColumnDrag = (
  columns: readonly GridColumn[],
  onMove: (columnId: string, drop: ColumnDrop) => void,
): DragList =>
  useDragList(
    {
      axis: 'x',
      onDrop(from, to) {
        if (to === from || to === from + 1) return;
        const target = columns[to];
        onMove(columns[from]!.id, target ? { before: target.id } : { after: columns.at(-1)!.id });
      },
    },
    columns.map(({ id }) => id),
  );
