import { tableChannelName, tableEventOf } from '@velmora/core/custom-table/table/table-channel';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { onRejoin } from '@velmora/core/web/collab/on-rejoin';
import { useState } from 'react';
import { useLatest } from '../../shared/use-latest';
import { createFollowedTables, useFollowedTables, type FollowedTables } from './followed-tables';

/** The events of a table's channel. */
export interface TableChannelListeners {
  /** `succeeded` is false if the import failed. */
  onImportFinished?(succeeded: boolean): void;
  /** Also called if the Bulk Change failed, because some rows may have been changed before. */
  onBulkChangeFinished?(id: string): void;
  /** Somebody else has changed the permissions of the table or of one of its views. */
  onPermissionsChanged?(): void;
  /** The live connection was lost for a while, so that events may have been missed. */
  onRejoined?(): void;
}

type Socket = Pick<CollabSocket, 'join' | 'leave'>;

/** After the connection was lost, the channels are joined one by one within about this time. */
const REJOINS_MS = 300;

/**
 * Joins the channels of all tables on a screen. `listeners` is called at each event. A screen must join the channels
 * only through this function, because leaving a channel removes all its listeners.
 */
export function createTableChannels(
  listeners: () => TableChannelListeners,
  timers: Pick<Timers, 'after'> = systemTimers,
): FollowedTables<Socket> {
  let cancelReport = () => {};
  const rejoined = () => {
    cancelReport();
    cancelReport = timers.after(REJOINS_MS, () => listeners().onRejoined?.());
  };

  const tables = createFollowedTables<Socket>((tableId, socket) => {
    const channel = socket.join(tableChannelName(tableId)).listenToAll((body) => {
      const event = tableEventOf(body);
      if (event.kind === 'import finished') listeners().onImportFinished?.(event.succeeded);
      else if (event.kind === 'bulk change finished') listeners().onBulkChangeFinished?.(event.id);
      else listeners().onPermissionsChanged?.();
    });
    onRejoin(channel, rejoined);
    return () => socket.leave(tableChannelName(tableId));
  });
  return {
    follow: tables.follow,
    stopAll() {
      cancelReport();
      tables.stopAll();
    },
  };
}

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
