import { ListEnd } from '@velmora/app-shared/layout/list-end';
import { useState } from 'react';

const ROWS_AT_A_TIME = 20;

/** The rows to draw, and a mark behind them that draws more when it comes into view. Each row has boxes for code, of which hundreds would hold the window for seconds. */
export function useFirstRows<Row>(rows: readonly Row[]) {
  const [most, setMost] = useState(ROWS_AT_A_TIME);
  return {
    firstRows: rows.slice(0, most),
    moreRows: rows.length > most && (
      <ListEnd onReached={() => setMost(most + ROWS_AT_A_TIME)} landed={most} />
    ),
  };
}
