/*
 * Turns words for both directions into select options, ascending first.
 */
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';

export const directionOptions = (words: Record<SortDirection, string>) => [
  { value: 'asc', label: words.asc },
  { value: 'desc', label: words.desc },
];
