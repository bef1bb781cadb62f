import { ListEnd } from '@velmora/app-shared/layout/list-end';
import { useState } from 'react';

const ROWS_AT_A_TIME = 20;

/**
 * Returns the first rows, and a marker after them. When it comes into view, more rows are rendered. Each row contains
 * code editors, and rendering hundreds would block the window for seconds.
 */
export function useFirstRows<Row>(rows: readonly Row[]) {
  const [most, setMost] = useState(ROWS_AT_A_TIME);
  return {
    firstRows: rows.slice(0, most),
    moreRows: rows.length > most && (
      <ListEnd onReached={() => setMost(most + ROWS_AT_A_TIME)} batchKey={most} />
    ),
  };
}
