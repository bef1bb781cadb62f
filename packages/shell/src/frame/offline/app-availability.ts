import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';

/** Whether an app opens without a connection, with what the device holds. */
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

/** An availability with the app that it was decided for. */
export interface DecidedAvailability {
  app: WorkspaceAppName | null;
  availability: Availability;
}

export const worksOffline = (app: WorkspaceAppName): boolean => WORKSPACE_APP_TRAITS[app].offline;

export function decideAvailability(app: WorkspaceAppName | null, online: boolean): Availability {
  return app !== null && !online && !worksOffline(app) ? 'needs-connection' : 'available';
}

/**
 * An open app stays open when the connection drops: taking it away would lose what is unsaved in it. One that
 * waited opens as soon as the connection is back.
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
