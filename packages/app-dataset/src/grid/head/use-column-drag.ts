import type { ColumnDrop } from '@velmora/core/dataset/columns/column-order';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { createDragList } from '@velmora/core/drag/drag-list';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useSameWhileEqual } from '@velmora/hooks/shared/use-same-while-equal';
import { bindDragList } from '@velmora/ui/drag/use-drag-list';
import { useState } from 'react';
import { useStore } from 'zustand';

/**
 * Moves a column by dragging its title. Returns the columns to show: what others change in them shows after the drop, so
 * that no other column slides under the pointer.
 */
export function useColumnDrag(
  newest: readonly GridColumn[],
  onMove: (columnId: string, drop: ColumnDrop) => void,
) {
  const [store] = useState(createDragList);
  const isDragging = useStore(store, ({ from }) => from !== null);
  const columns = useSameWhileEqual(newest, (kept) => isDragging || kept === newest);
  const latest = useLatest({
    axis: 'x' as const,
    onDrop(from: number, to: number) {
      if (to === from || to === from + 1) return;
      const target = columns[to];
      onMove(columns[from]!.id, target ? { before: target.id } : { after: columns.at(-1)!.id });
    },
  });
  const [drag] = useState(() => bindDragList(store, latest.read));
  return { columns, drag };
}
