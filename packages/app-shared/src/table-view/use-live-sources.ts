/*
 * Gathers the change marks, the socket and the connection state into the one object that live
 * pages take.
 */
import type { LiveSources } from '@velmora/hooks/table-view/live/use-live-page';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

export function useLiveSources(): LiveSources {
  // `connectivity` may be missing, and `forRows` is then undefined.
  const { connectivity, online } = useWorkspaceConnectivity();
  return {
    marks: useTableChangeMarkSource(),
    socket: useWorkspaceSocket(),
    online,
    forRows: connectivity?.forRows,
  };
}
