import {
  cloneStateOf,
  cloudStateOf,
  kindOf,
  type Computer,
  type Environment,
} from '@velmora/core/ai-agent/environments/environment';
import type { ChatTables } from '../local-chat-store/chat-tables';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';

/**
 * Reads both tables completely, because they only contain the person's own few rows. Several may have the same name, so
 * the id keeps them in their places: the sync replaces changed rows.
 */
export async function readEnvironments(
  queries: ChatQueryBuilder,
): Promise<{ environments: Environment[]; computers: Computer[] }> {
  const [environments, computers] = await Promise.all([
    queries.selectFrom('workFolders').selectAll().orderBy('id').execute(),
    queries.selectFrom('computers').selectAll().orderBy('id').execute(),
  ]);
  return { environments: environments.map(mapEnvironmentRow), computers: computers.map(mapComputerRow) };
}

function mapEnvironmentRow(row: ChatTables['workFolders']): Environment {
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
