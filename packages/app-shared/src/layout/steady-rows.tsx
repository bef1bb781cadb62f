import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import type { ReactNode } from 'react';

export interface SteadyRowsProps<Row> {
  as?: 'div' | 'tbody';
  className?: string;
  rows: readonly Row[];
  /** If this changes, the rows take their newest order at once. */
  question?: string;
  /** Returns an element with the row's id in `data-row-id`. */
  children: (row: Row) => ReactNode;
}

/** Rows that do not move under the pointer when the list is read again. */
export function SteadyRows<Row extends { id: string }>({
  as: Box = 'div',
  className,
  rows,
  question,
  children,
}: SteadyRowsProps<Row>) {
  const { items, props } = useSteadyOrder(rows, question);
  return (
    <Box {...props} className={className}>
      {items.map(children)}
    </Box>
  );
}
