import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { useEffect, useState } from 'react';
import { useWorkspaceServices } from './workspace-services-context';

/** The page's live connection, which this opens. Null until it is there, and outside a shell. */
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
      // Without a connection the screen shows what it read and does not go live.
      () => {},
    );
  }, [holder]);

  return opened;
}
