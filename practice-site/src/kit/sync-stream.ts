import type { SyncedRow, SyncedTableName } from './feature';
import type { Site } from './site';

/** Says which rows a person's database gets. `rows` runs again whenever a table that it read has changed. */
export interface SyncStream {
  /** Sent with every connection; clients never subscribe to it by name. */
  isDefault?: boolean;
  /** From 1, which a device gets and shows first, to 3. A client may ask for another. */
  priority?: 1 | 2 | 3;
  /** Checks the rights too: the parameters are whatever the client sent. */
  rows(site: Site, personId: string, parameters: StreamParameters): StreamRows;
}

export type StreamParameters = Record<string, unknown>;
export type StreamRows = { [Name in SyncedTableName]?: SyncedRow<Name>[] };

/** The `rows` of a stream that sends the rows of one table whose `owner` column names the person. */
export const ownRows =
  <Name extends SyncedTableName>(name: Name, owner: keyof SyncedRow<Name>): SyncStream['rows'] =>
  ({ tables }, personId) => ({
    [name]: (tables[name].all() as SyncedRow<Name>[]).filter((row) => row[owner] === personId),
  });
