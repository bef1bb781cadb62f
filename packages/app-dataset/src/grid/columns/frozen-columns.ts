import { freezeFits, frozenLayout } from '@velmora/core/dataset/columns/column-freeze';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import { useValueFromStores } from '@velmora/hooks/shared/use-value-from-stores';
import { useLayoutEffect, type RefObject } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { widthOf } from './column-widths';
import type { ColumnEdges } from './use-column-edges';

interface FrozenColumns {
  columns: readonly GridColumn[];
  widths: GridWidths;
  /** The last column that the view freezes. */
  freezeAt: string | null;
  edges: ColumnEdges;
}

/**
 * Returns the position of a frozen cell. The table has the distances as CSS variables, so that they follow a drag
 * without rendering the cells again.
 */
export const frozenLeft = (columnId: string) => `var(${leftName(columnId)})`;

const leftName = (columnId: string) => `--left-${columnId}`;

const layoutOf = ({ columns, widths, freezeAt, edges }: FrozenColumns) => {
  const drawn = edges.drag.store.getState().dragging ?? widths;
  return frozenLayout(columns, (column) => widthOf(drawn, column), freezeAt);
};

/** Returns whether the frozen columns leave enough room for the others. If not, all columns scroll. */
export const useFreezeFits = (frozen: FrozenColumns, box: StoreApi<{ width: number }>): boolean =>
  useValueFromStores([box, frozen.edges.drag.store], () => {
    const layout = layoutOf(frozen);
    return layout !== null && freezeFits(layout, box.getState().width);
  });

/** Sets the positions of the frozen columns on the table. */
export function useFrozenPlaces(
  table: RefObject<HTMLElement | null>,
  { columns, widths, freezeAt, edges }: FrozenColumns,
): void {
  useLayoutEffect(() => {
    const place = () => {
      const layout = layoutOf({ columns, widths, freezeAt, edges });
      for (const [id, left] of layout?.offsets ?? []) {
        table.current?.style.setProperty(leftName(id), `${left}px`);
      }
      table.current?.style.setProperty('--frozen-width', `${layout?.width ?? 0}px`);
    };
    place();
    return edges.drag.store.subscribe(place);
  }, [table, columns, widths, freezeAt, edges]);
}
