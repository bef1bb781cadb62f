import type { CloudState, Computer, Environment } from './environment';

/** What the agent may do in a folder without asking first. */
export interface FolderAllowances {
  allowWrites: boolean;
  allowCommands: boolean;
  allowRecordings: boolean;
}

/** An Environment as the Side Panel shows it. */
export interface EnvironmentView extends FolderAllowances {
  id: string;
  kind: Environment['kind'];
  cloudState: CloudState | null;
  name: string;
  path: string;
  /** Changes with every change of the row. */
  updatedAt: string | null;
  /** Null if the person no longer has the folder's computer. */
  computer: { name: string; platform: string; reportedAt: string | null } | null;
}

export function environmentViewOf(environment: Environment, computer: Computer | null): EnvironmentView {
  return {
    id: environment.id,
    kind: environment.kind,
    cloudState: environment.cloud_state,
    name: environment.name,
    path: environment.path,
    updatedAt: environment.updated_at ?? null,
    allowWrites: environment.allow_writes,
    allowCommands: environment.allow_commands,
    allowRecordings: environment.allow_recordings,
    computer: computer && {
      name: computer.name,
      platform: computer.platform,
      reportedAt: computer.reported_at,
    },
  };
}
