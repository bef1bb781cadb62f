import { TABLE_CHANNEL_EVENTS, tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { useState } from 'react';
import { useLatest } from '../../shared/use-latest';
import { createFollowedTables, useFollowedTables, type FollowedTables } from './followed-tables';

/** The events of a table's channel. */
export interface TableChannelListeners {
  /** `succeeded` is false if no row was imported. */
  onImportFinished?(succeeded: boolean): void;
  /** Also called if the Bulk Change failed, because some rows may have been changed before. */
  onBulkChangeFinished?(id: string): void;
  /** Somebody else has changed the permissions of the table or of one of its views. */
  onPermissionsChanged?(): void;
}

type Socket = Pick<CollabSocket, 'join' | 'leave'>;
type EventData = { succeeded?: unknown; id?: unknown };

/**
 * Joins the channels of all tables on a screen. `listeners` is called at each event. A screen must join the channels
 * only through this function, because leaving a channel removes all its listeners.
 */
export const createTableChannels = (listeners: () => TableChannelListeners): FollowedTables<Socket> =>
  createFollowedTables((tableId, socket) => {
    socket
      .join(tableChannelName(tableId))
      .listen<EventData>(TABLE_CHANNEL_EVENTS.onImportFinished, ({ succeeded }) =>
        listeners().onImportFinished?.(succeeded === true),
      )
      .listen<EventData>(TABLE_CHANNEL_EVENTS.onBulkChangeFinished, ({ id }) =>
        listeners().onBulkChangeFinished?.(String(id)),
      )
      .listen(TABLE_CHANNEL_EVENTS.onPermissionsChanged, () => listeners().onPermissionsChanged?.());
    return () => socket.leave(tableChannelName(tableId));
  });

/** Joins the channels of the tables while the component is mounted. */
export function useTableChannels(
  tableIds: readonly string[],
  socket: Socket | null,
  listeners: TableChannelListeners,
): void {
  const latest = useLatest(listeners);
  const [channels] = useState(() => createTableChannels(latest.read));
  useFollowedTables(channels, tableIds, socket);
}
