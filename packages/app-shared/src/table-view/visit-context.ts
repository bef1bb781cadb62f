import { createContext, useContext, type Context } from 'react';

/** One visit to a page of views. */
export interface Visit<Stores> {
  /** The stores of the visit. */
  stores: Stores;
  /** Starts the visit again, after its tables and views could not be read. */
  startAnew(): void;
}

export const createVisitContext = <Stores>(): Context<Visit<Stores> | null> =>
  createContext<Visit<Stores> | null>(null);

export function useVisit<Stores>(context: Context<Visit<Stores> | null>): Visit<Stores> {
  const visit = useContext(context);
  if (!visit) throw new Error('This is only drawn inside a page of views.');
  return visit;
}
