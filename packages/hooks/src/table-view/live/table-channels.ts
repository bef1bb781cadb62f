import { TABLE_CHANNEL_EVENTS, tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { useEffect, useState } from 'react';
import { useLatest } from '../../shared/use-latest';
import { tableIdsKey, tableIdsOfKey } from './table-ids-key';

/** What a screen hears on the channel of a table. */
export interface TableChannelListeners {
  /** `succeeded` is false for an import that took no row. */
  onImportFinished?(succeeded: boolean): void;
  /** Also when the Bulk Change failed. The rows that it had changed by then stay changed. */
  onBulkChangeFinished?(id: string): void;
  /** Somebody else saved who may do what with the table or with one of its views. */
  onPermissionsChanged?(): void;
}

type Socket = Pick<CollabSocket, 'join' | 'leave'>;
type Heard = { succeeded?: unknown; id?: unknown };

export interface TableChannels {
  follow(tableIds: readonly string[], socket: Socket | null): void;
  leaveAll(): void;
}

/**
 * Joins the channel of each table that a screen shows, and asks `listeners` for its handlers at each event. A leave takes
 * every listener off a channel, so a screen joins the channels of its tables through this alone.
 */
export function createTableChannels(listeners: () => TableChannelListeners): TableChannels {
  let joined = new Set<string>();
  let joinedOn: Socket | null = null;

  const leave = (isLeft: (tableId: string) => boolean) => {
    for (const tableId of joined) if (isLeft(tableId)) joinedOn?.leave(tableChannelName(tableId));
    joined = new Set([...joined].filter((tableId) => !isLeft(tableId)));
  };

  const join = (tableId: string, socket: Socket) =>
    socket
      .join(tableChannelName(tableId))
      .listen<Heard>(TABLE_CHANNEL_EVENTS.onImportFinished, ({ succeeded }) =>
        listeners().onImportFinished?.(succeeded === true),
      )
      .listen<Heard>(TABLE_CHANNEL_EVENTS.onBulkChangeFinished, ({ id }) =>
        listeners().onBulkChangeFinished?.(String(id)),
      )
      .listen(TABLE_CHANNEL_EVENTS.onPermissionsChanged, () => listeners().onPermissionsChanged?.());

  return {
    follow(tableIds, socket) {
      leave((tableId) => socket !== joinedOn || !tableIds.includes(tableId));
      joinedOn = socket;
      if (!socket) return;
      for (const tableId of tableIds) {
        if (joined.has(tableId)) continue;
        joined.add(tableId);
        join(tableId, socket);
      }
    },
    leaveAll: () => leave(() => true),
  };
}

/** Hears the channels of the tables that a screen shows, for as long as it is drawn. */
export function useTableChannels(
  tableIds: readonly string[],
  socket: Socket | null,
  listeners: TableChannelListeners,
): void {
  const latest = useLatest(listeners);
  const [channels] = useState(() => createTableChannels(latest.read));
  const key = tableIdsKey(tableIds);
  useEffect(() => channels.follow(tableIdsOfKey(key), socket), [channels, key, socket]);
  useEffect(() => channels.leaveAll, [channels]);
}
