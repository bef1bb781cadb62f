import type { SYNC_STREAMS } from '@velmora/sync/local-workspace-store/sync-streams';
import type { SyncedRow, SyncedTableName } from './feature';
import type { Site } from './site';

/** Says which rows a person's database gets. `rows` runs again whenever a table that it read has changed. */
export interface SyncStream<out Filled extends SyncedTableName = SyncedTableName> {
  /** Sent with every connection; clients never subscribe to it by name. */
  isDefault?: boolean;
  /** From 1, which a device gets and shows first, to 3. A client may ask for another. */
  priority?: 1 | 2 | 3;
  /** Checks the rights too: the parameters are whatever the client sent. */
  rows(site: Site, personId: string, parameters: StreamParameters): StreamRows<Filled>;
}

export type StreamParameters = Record<string, unknown>;
export type StreamRows<Filled extends SyncedTableName = SyncedTableName> = {
  [Name in Filled]?: SyncedRow<Name>[];
} & { [Other in Exclude<SyncedTableName, Filled>]?: never };

type Declared = typeof SYNC_STREAMS;

/** By name. A stream that `docs/site.md` lists may send only what is listed there, because the real site sends no more. */
export type SyncStreams = Record<string, SyncStream> & {
  [Name in keyof Declared]?: SyncStream<Declared[Name]['fills'][number]>;
};

/** The `rows` of a stream that sends the rows of one table whose `owner` column names the person. */
export const ownRows =
  <Name extends SyncedTableName>(name: Name, owner: keyof SyncedRow<Name>): SyncStream<Name>['rows'] =>
  ({ tables }, personId) => {
    const rows = (tables[name].all() as SyncedRow<Name>[]).filter((row) => row[owner] === personId);
    return { [name]: rows } as StreamRows<Name>;
  };
