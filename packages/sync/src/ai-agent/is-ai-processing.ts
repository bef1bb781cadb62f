/*
 * Reads one flag from the metadata of a conversation that is stored on the device.
 */
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

/** Whether the site says that the AI is answering. */
export async function readIsAiProcessing(
  database: Pick<WorkspaceDatabase, 'getAll'>,
  conversationId: string,
): Promise<boolean> {
  const [row] = await database.getAll<{ metadata: string | null }>(
    'select metadata from ai_conversations where id = ?',
    [conversationId],
  );
  // Only a JSON `true` counts: 1, "true" or an absent flag gives false.
  return safeJsonParse(row?.metadata)?.is_ai_processing === true;
}
