import { useDeferredValue } from 'react';

/** This many rows fill a usual window. */
const FIRST = 40;

/**
 * For a list that may have hundreds of rows: returns the first ones when the list appears, and all of them as soon as
 * those are on the screen. React renders the others in short steps, so that the page responds meanwhile.
 */
export function useFirstRowsFirst<Row>(rows: readonly Row[]): readonly Row[] {
  const areFirstShown = useDeferredValue(rows.length > 0, false);
  return areFirstShown ? rows : rows.slice(0, FIRST);
}
