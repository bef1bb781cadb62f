/*
 * Joins the row actions of one list to React: the store is created once, and its state is spread
 * into the result at each draw.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { createRowActs, type RowActs, type RowActsState, type RowId } from './row-acts';

export interface DrawnRowActs<Row> extends RowActsState<Row>, Pick<RowActs<Row>, 'ask' | 'dismiss'> {
  store: RowActs<Row>;
}

/** The row actions of one mounted list. */
export function useRowActs<Row>(idOf: (row: Row) => RowId): DrawnRowActs<Row> {
  // Only the `idOf` of the first render is used.
  const [acts] = useState(() => createRowActs(idOf));
  const state = useStore(acts.store);
  return { store: acts, ...state, ask: acts.ask, dismiss: acts.dismiss };
}
