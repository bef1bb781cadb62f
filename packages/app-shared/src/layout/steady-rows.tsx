import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import type { ReactNode } from 'react';

export interface SteadyRowsProps<Row> {
  as?: 'div' | 'tbody';
  className?: string;
  rows: readonly Row[];
  /** Identifies the list, for example by its filter. If it changes, the rows take their newest order at once. */
  listKey?: string;
  /** Returns an element with the row's id in `data-row-id`. */
  children: (row: Row) => ReactNode;
}

/** Rows that do not move under the pointer when the list is read again. */
export function SteadyRows<Row extends { id: string }>({
  as: Box = 'div',
  className,
  rows,
  listKey,
  children,
}: SteadyRowsProps<Row>) {
  const { items, props } = useSteadyOrder(rows, listKey);
  return (
    <Box {...props} className={className}>
      {items.map(children)}
    </Box>
  );
}
