/*
 * Draws the sort button of a column title. It does not work out the next direction: it reports the
 * column's id and shows whichever direction comes back in `sort`.
 */
import { cn } from '@velmora/core/look/cn';
import { nextPressSays } from '@velmora/core/custom-table/row-order/sort-lines';
import { sortKindOfColumn } from '@velmora/core/dataset/columns/column-sort';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { Icon } from '@velmora/ui/button/icon';
import type { GridSort } from '../row-grid-props';
import { HEAD_TOOL_CLASS } from './head-tool-look';

const ICONS = { asc: 'arrowUp', desc: 'arrowDown' };

interface ColumnSortButtonProps {
  column: GridColumn;
  sort: GridSort;
  onPress: (columnId: string) => void;
}

/** Sorts the rows by the column. Its label says what the next press does. */
export function ColumnSortButton({ column, sort, onPress }: ColumnSortButtonProps) {
  const kind = sortKindOfColumn(column);
  // Columns that have no kind of sorting get no button.
  if (kind === null) return null;
  // A column missing from the map is unsorted: null selects the neutral icon and the label of a
  // first press. With 'desc' the icon is `arrowDown`, and the button keeps full opacity.
  const direction = sort.directions.get(column.id) ?? null;
  const words = `${column.label}：${nextPressSays(direction, kind)}`;
  return (
    <button
      type="button"
      data-test="column-sort"
      data-column={column.id}
      data-tip={words}
      aria-label={words}
      disabled={!sort.canOrder}
      onClick={() => onPress(column.id)}
      className={cn(HEAD_TOOL_CLASS, direction && 'mx-0! text-primary-ink opacity-100!')}
    >
      <Icon name={direction ? ICONS[direction] : 'chevronUpDown'} />
    </button>
  );
}
