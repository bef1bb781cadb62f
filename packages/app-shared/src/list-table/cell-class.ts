import { cn } from '@velmora/core/look/cn';
import type { ListColumn } from '@velmora/core/list-table/list-answer';

/**
 * The cell with the row's buttons. It stays visible when the table is wider than its container, and then has a line at
 * its side. The line is a shadow, because the borders of a table don't stay with a sticky cell.
 */
export const PINNED_CELL_CLASS =
  'sticky right-0 [@container_scroll-state(scrollable:right)]:shadow-[inset_1px_0_var(--color-line)]';

/** The container of the table. With it, the pinned cells can tell whether they cover anything. */
export const TABLE_BOX_CLASS = 'overflow-x-auto rounded-lg border border-line [container-type:scroll-state]';

/** Numbers and their heading are aligned to the right. Text wraps, but a column is never only a few letters wide. */
export const cellClassOf = ({ type }: ListColumn) =>
  cn(
    'h-9 px-3 py-1',
    type === 'number' || type === 'points' ? 'text-right' : 'text-left',
    type === 'text' ? 'min-w-28 wrap-anywhere' : 'whitespace-nowrap',
  );
