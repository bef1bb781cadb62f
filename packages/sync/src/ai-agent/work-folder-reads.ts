import {
  cloneStateOf,
  cloudStateOf,
  kindOf,
  type Computer,
  type WorkFolder,
} from '@velmora/core/ai-agent/environments/work-folder';
import type { ChatTables } from '../local-chat-store/chat-tables';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';

/**
 * Reads both tables completely, because they only contain the person's own few rows. Several may have the same name, so
 * the id keeps them in their places: the sync replaces changed rows.
 */
export async function readWorkFolders(
  queries: ChatQueryBuilder,
): Promise<{ folders: WorkFolder[]; computers: Computer[] }> {
  const [folders, computers] = await Promise.all([
    queries.selectFrom('workFolders').selectAll().orderBy('id').execute(),
    queries.selectFrom('computers').selectAll().orderBy('id').execute(),
  ]);
  return { folders: folders.map(mapWorkFolderRow), computers: computers.map(mapComputerRow) };
}

function mapWorkFolderRow(row: ChatTables['workFolders']): WorkFolder {
  return {
    id: row.id,
    kind: kindOf(row.kind),
    computer_id: row.computerId,
    path: row.path ?? '',
    name: row.name ?? '',
    allow_writes: Boolean(row.allowWrites),
    allow_commands: Boolean(row.allowCommands),
    allow_recordings: Boolean(row.allowRecordings),
    cloud_state: cloudStateOf(row.cloudState),
    github_credential_id: row.githubCredentialId,
    clone_state: cloneStateOf(row.cloneState),
    clone_reason: row.cloneReason,
    wsl_distribution: row.wslDistribution,
    updated_at: row.updatedAt,
  };
}

function mapComputerRow({ id, name, platform, reportedAt }: ChatTables['computers']): Computer {
  return { id, name: name ?? '', platform: platform ?? '', reported_at: reportedAt };
}
