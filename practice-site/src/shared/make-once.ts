import type { Site } from '../kit/site';

declare module '../kit/feature' {
  interface SiteRows {
    /** The row that a create request with a `client_key` has made. The id is made of the person and the key. */
    madeRows: { id: string; rowId: string };
  }
}

/**
 * Makes a row, or saves all that a repeated request carries into the row that the first one made: its form may have been
 * corrected since. "ignore repeats" is for a request that carries nothing but its key. Returns the row's id.
 */
export function makeOnce(
  { tables }: Site,
  personId: string,
  clientKey: string,
  make: () => string,
  saveAgain: ((id: string) => void) | 'ignore repeats',
): string {
  const id = `${personId}:${clientKey}`;
  const made = tables.madeRows.get(id);
  if (!made) return tables.madeRows.put({ id, rowId: make() }).rowId;
  if (saveAgain !== 'ignore repeats') saveAgain(made.rowId);
  return made.rowId;
}
