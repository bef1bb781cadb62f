import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { useState } from 'react';
import { useOnline } from './use-online';

/** Whether each app can be opened without a connection, using the data on the device. */
export const WORKSPACE_APP_TRAITS: Record<WorkspaceAppName, { offline: boolean }> = {
  board: { offline: true },
  calendar: { offline: true },
  dataset: { offline: true },
  'media-editor': { offline: false },
  document: { offline: true },
  conversation: { offline: true },
  'ai-agent': { offline: true },
  workflow: { offline: false },
  coding: { offline: true },
  settings: { offline: false },
};

export type Availability = 'available' | 'needs-connection';

/** An availability, and the app for which it was determined. */
export interface DecidedAvailability {
  app: WorkspaceAppName | null;
  availability: Availability;
}

export const worksOffline = (app: WorkspaceAppName): boolean => WORKSPACE_APP_TRAITS[app].offline;

export function decideAvailability(app: WorkspaceAppName | null, online: boolean): Availability {
  return app !== null && !online && !worksOffline(app) ? 'needs-connection' : 'available';
}

/**
 * An open app stays open when the connection is lost, because closing it would lose unsaved work. An app that was
 * waiting opens as soon as there is a connection again.
 */
export function nextAvailability(
  decided: DecidedAvailability,
  app: WorkspaceAppName | null,
  online: boolean,
): DecidedAvailability {
  if (app !== decided.app) return { app, availability: decideAvailability(app, online) };
  if (decided.availability === 'needs-connection' && online) return { app, availability: 'available' };
  return decided;
}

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
