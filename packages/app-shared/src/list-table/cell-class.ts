import { cn } from '@velmora/core/cn';
import type { ListColumn } from '@velmora/core/list-table/list-answer';

/** Numbers stand right, under a right-set head. */
export const cellClassOf = ({ type }: ListColumn) =>
  cn(
    'h-9 px-3',
    type === 'number' || type === 'points' ? 'text-right' : 'text-left',
    type !== 'text' && 'whitespace-nowrap',
  );
