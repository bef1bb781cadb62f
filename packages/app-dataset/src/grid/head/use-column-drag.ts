import type { ColumnDrop } from '@velmora/core/dataset/columns/column-order';
import { holdsNoValue, type GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useDragList, type DragList } from '@velmora/ui/drag/use-drag-list';
import type { ComponentProps } from 'react';

interface ColumnDragOptions {
  columns: readonly GridColumn[];
  canMove: boolean;
  onMove: (columnId: string, drop: ColumnDrop) => void;
}

type Bindings = Pick<ComponentProps<'div'>, 'draggable' | 'onDragStart' | 'onDragOver' | 'onDrop'>;

export interface ColumnDrag {
  list: DragList;
  /** For the part of a title that can be dragged. */
  handle(column: GridColumn, index: number): Bindings;
  head(column: GridColumn, index: number): Bindings;
  /** For the empty title after the last column. */
  slack(): Bindings;
}

/** Moves a column by dragging its title. */
export function useColumnDrag(options: ColumnDragOptions): ColumnDrag {
  const latest = useLatest(options);
  const list = useDragList(
    {
      axis: 'x',
      onDrop(_, from, to) {
        const { columns, onMove } = latest.read();
        if (to === from || to === from + 1) return;
        const target = columns[to];
        onMove(columns[from]!.id, target ? { before: target.id } : { after: columns.at(-1)!.id });
      },
    },
    options.columns.map(({ id }) => id),
  );
  const onDrop: Bindings['onDrop'] = (event) => list.drop(event, null);

  return {
    list,
    handle: (column, index) => ({
      draggable: options.canMove && !holdsNoValue(column),
      onDragStart: (event) => list.start(event, null, index),
    }),
    head: (_, index) => ({ onDragOver: (event) => list.over(event, null, index), onDrop }),
    slack: () => ({
      onDragOver: (event) => list.overEnd(event, null, options.columns.length),
      onDrop,
    }),
  };
}
