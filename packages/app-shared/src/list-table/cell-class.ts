import { cn } from '@velmora/core/look/cn';
import type { ListColumn } from '@velmora/core/list-table/list-answer';

/**
 * The cell of the row's buttons, which stay in reach when the table is wider than its box. A line then parts them
 * from the column that they cover. It is a shadow, since the borders of a table do not stay with a sticky cell.
 */
export const PINNED_CELL_CLASS =
  'sticky right-0 [@container_scroll-state(scrollable:right)]:shadow-[inset_1px_0_var(--color-line)]';

/** The box around the table, which tells the pinned cells whether they cover anything. */
export const TABLE_BOX_CLASS = 'overflow-x-auto rounded-lg border border-line [container-type:scroll-state]';

/** Numbers stand right, under a right-set head. Words wrap, but are never squeezed into a few letters a line. */
export const cellClassOf = ({ type }: ListColumn) =>
  cn(
    'h-9 px-3 py-1',
    type === 'number' || type === 'points' ? 'text-right' : 'text-left',
    type === 'text' ? 'min-w-28 wrap-anywhere' : 'whitespace-nowrap',
  );
