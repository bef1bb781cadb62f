import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

/** Whether the rows on this device show that the person has not reacted to the message with this emoji. */
export async function isReactionGone(
  database: Pick<WorkspaceDatabase, 'getAll'>,
  { messageId, emoji, personId }: { messageId: string; emoji: string; personId: string },
): Promise<boolean> {
  const rows = await database.getAll(
    'SELECT id FROM chat_message_reactions WHERE message_id = ? AND emoji = ? AND user_id = ?',
    [messageId, emoji, personId],
  );
  return rows.length === 0;
}
