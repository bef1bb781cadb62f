import { isRecord } from '../../value/is-record';

/** The private channel of a table, for everybody who may open it. */
export const tableChannelName = (tableId: string): string => `custom-data.table.${tableId}`;

/** What has happened to the table. */
export type TableEvent =
  | { kind: 'import finished'; succeeded: boolean }
  /** The bulk change may also have failed. */
  | { kind: 'bulk change finished'; id: string }
  /** The permissions of the table or of one of its views were changed. */
  | { kind: 'permissions changed' };

/** The site names the events of the channel as it likes, so they are told apart by their content. */
export function tableEventOf(body: unknown): TableEvent {
  const { succeeded, id }: { succeeded?: unknown; id?: unknown } = isRecord(body) ? body : {};
  if (typeof succeeded === 'boolean') return { kind: 'import finished', succeeded };
  if (typeof id === 'string' || typeof id === 'number')
    return { kind: 'bulk change finished', id: String(id) };
  return { kind: 'permissions changed' };
}
