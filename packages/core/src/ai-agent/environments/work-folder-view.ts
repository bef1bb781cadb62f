import type { CloudState, Computer, WorkFolder } from './work-folder';

/** What the agent may do in a folder without asking first. */
export interface FolderAllowances {
  allowWrites: boolean;
  allowCommands: boolean;
  allowRecordings: boolean;
}

/** A folder as the Side Panel shows it. */
export interface WorkFolderView extends FolderAllowances {
  id: string;
  kind: WorkFolder['kind'];
  cloudState: CloudState | null;
  name: string;
  path: string;
  /** Changes with every change of the row. */
  updatedAt: string | null;
  /** Null if the person no longer has the folder's computer. */
  computer: { name: string; platform: string; reportedAt: string | null } | null;
}

export function workFolderViewOf(folder: WorkFolder, computer: Computer | null): WorkFolderView {
  return {
    id: folder.id,
    kind: folder.kind,
    cloudState: folder.cloud_state,
    name: folder.name,
    path: folder.path,
    updatedAt: folder.updated_at ?? null,
    allowWrites: folder.allow_writes,
    allowCommands: folder.allow_commands,
    allowRecordings: folder.allow_recordings,
    computer: computer && {
      name: computer.name,
      platform: computer.platform,
      reportedAt: computer.reported_at,
    },
  };
}
