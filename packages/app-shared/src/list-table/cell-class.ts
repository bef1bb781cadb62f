import { cn } from '@velmora/core/cn';
import type { ListColumn } from '@velmora/core/list-table/list-answer';

/** Numbers stand right, under a right-set head. Words wrap, but are never squeezed into a few letters a line. */
export const cellClassOf = ({ type }: ListColumn) =>
  cn(
    'h-9 px-3 py-1',
    type === 'number' || type === 'points' ? 'text-right' : 'text-left',
    type === 'text' ? 'min-w-28 wrap-anywhere' : 'whitespace-nowrap',
  );
