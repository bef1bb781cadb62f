import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { useEffect, useState } from 'react';
import { useWorkspaceServices } from './workspace-services-context';

/** Opens the page's live connection and returns it. Null until it is open, and outside a shell. */
export function useWorkspaceSocket(): CollabSocket | null {
  const holder = useWorkspaceServices()?.socket;
  const [opened, setOpened] = useState<CollabSocket | null>(null);

  useEffect(() => {
    if (!holder) return;
    return beginWhenReady(
      holder.ready(),
      (socket) => {
        setOpened(socket);
        return () => setOpened(null);
      },
      // Without a connection, the screen shows what it has read, without live updates.
      () => {},
    );
  }, [holder]);

  return opened;
}
