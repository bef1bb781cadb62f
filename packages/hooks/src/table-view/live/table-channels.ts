import { TABLE_CHANNEL_EVENTS, tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { useState } from 'react';
import { useLatest } from '../../shared/use-latest';
import { createFollowedTables, useFollowedTables, type FollowedTables } from './followed-tables';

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

/**
 * Joins the channel of each table that a screen shows, and asks `listeners` for its handlers at each event. A leave takes
 * every listener off a channel, so a screen joins the channels of its tables through this alone.
 */
export const createTableChannels = (listeners: () => TableChannelListeners): FollowedTables<Socket> =>
  createFollowedTables((tableId, socket) => {
    socket
      .join(tableChannelName(tableId))
      .listen<Heard>(TABLE_CHANNEL_EVENTS.onImportFinished, ({ succeeded }) =>
        listeners().onImportFinished?.(succeeded === true),
      )
      .listen<Heard>(TABLE_CHANNEL_EVENTS.onBulkChangeFinished, ({ id }) =>
        listeners().onBulkChangeFinished?.(String(id)),
      )
      .listen(TABLE_CHANNEL_EVENTS.onPermissionsChanged, () => listeners().onPermissionsChanged?.());
    return () => socket.leave(tableChannelName(tableId));
  });

/** Hears the channels of the tables that a screen shows, for as long as it is drawn. */
export function useTableChannels(
  tableIds: readonly string[],
  socket: Socket | null,
  listeners: TableChannelListeners,
): void {
  const latest = useLatest(listeners);
  const [channels] = useState(() => createTableChannels(latest.read));
  useFollowedTables(channels, tableIds, socket);
}
