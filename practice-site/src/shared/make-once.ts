import type { Site } from '../kit/site';

declare module '../kit/feature' {
  interface SiteRows {
    /** What a create with a `client_key` has made. The id is made of the person and the key. */
    madeRows: { id: string; rowId: string };
  }
}

/** Makes a row, or saves what a repeated request says into the row that the first one made. Returns its id. */
export function makeOnce(
  { tables }: Site,
  personId: string,
  clientKey: string | undefined,
  make: () => string,
  saveAgain: (id: string) => void = () => {},
): string {
  const id = `${personId}:${clientKey}`;
  const made = clientKey === undefined ? undefined : tables.madeRows.get(id);
  if (made) saveAgain(made.rowId);
  const rowId = made?.rowId ?? make();
  if (clientKey !== undefined && !made) tables.madeRows.put({ id, rowId });
  return rowId;
}
