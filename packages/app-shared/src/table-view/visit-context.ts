import { createContext, useContext, type Context } from 'react';

/** One visit of a page of views. */
export interface Visit<Stores> {
  /** All that the visit holds. */
  stores: Stores;
  /** Begins the visit again, for one that could not read its lists. */
  startAnew(): void;
}

export const createVisitContext = <Stores>(): Context<Visit<Stores> | null> =>
  createContext<Visit<Stores> | null>(null);

export function useVisit<Stores>(context: Context<Visit<Stores> | null>): Visit<Stores> {
  const visit = useContext(context);
  if (!visit) throw new Error('This is only drawn inside a page of views.');
  return visit;
}
