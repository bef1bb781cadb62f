/*
 * Draws the header row of a list table from the columns in the plan. It keeps no order of its own:
 * a press on a sortable title only hands the column's key to the caller, and the arrow changes
 * when a new `order` comes back through the props. If the plan has row actions, an empty pinned
 * cell is added at the end of the row.
 */
import { cn } from '@velmora/core/look/cn';
import type { ListPlan } from '@velmora/core/list-table/list-answer';
import type { ListOrder } from '@velmora/core/list-table/list-query';
import { cellClassOf, PINNED_CELL_CLASS } from './cell-class';

export interface ListTableHeadProps {
  plan: ListPlan;
  order: ListOrder | null;
  onSort(key: string): void;
}

const ARROWS = { ascending: '↑', descending: '↓' };

export function ListTableHead({ plan, order, onSort }: ListTableHeadProps) {
  return (
    <thead className="bg-surface-4 text-muted">
      <tr>
        {plan.columns.map((column) => {
          // Stays undefined for each column that does not carry the order, also when `order` is
          // null, so that `aria-sort` is left out and no arrow is drawn. With `{ key: 'site',
          // descending: true }`, the `site` column gets 'descending' and '↓'.
          const direction =
            order?.key !== column.key ? undefined : order.descending ? 'descending' : 'ascending';
          const title = (
            <>
              {column.label}
              {direction && (
                <span aria-hidden className="ml-1">
                  {ARROWS[direction]}
                </span>
              )}
            </>
          );
          return (
            <th
              key={column.key}
              scope="col"
              aria-sort={direction}
              className={cn(cellClassOf(column), 'font-normal whitespace-nowrap')}
            >
              {column.sortable ? (
                <button
                  type="button"
                  data-move={`sort-${column.key}`}
                  className="cursor-pointer rounded-sm transition-colors hover:text-ink"
                  onClick={() => onSort(column.key)}
                >
                  {title}
                </button>
              ) : (
                title
              )}
            </th>
          );
        })}
        {plan.row_actions.length > 0 && <td className={cn(PINNED_CELL_CLASS, 'bg-surface-4')} />}
      </tr>
    </thead>
  );
}
