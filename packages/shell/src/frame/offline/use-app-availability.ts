import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { useState } from 'react';
import { decideAvailability, nextAvailability, type Availability } from './app-availability';
import { useOnline } from './use-online';

export function useAppAvailability(
  app: WorkspaceAppName | null,
  connectivity: Connectivity | undefined,
): Availability {
  const online = useOnline(connectivity);
  const [decided, setDecided] = useState(() => ({ app, availability: decideAvailability(app, online) }));
  const next = nextAvailability(decided, app, online);
  if (next !== decided) setDecided(next);
  return next.availability;
}
