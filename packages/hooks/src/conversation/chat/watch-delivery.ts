import { getExternalSendStatus } from '@velmora/core/conversation/external-reply';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';

/**
 * Calls the listener if a reply was saved but the customer's platform refuses it. For LINE this can take a minute, so
 * the row of the reply is watched until the result is known.
 */
export function watchDelivery(reader: LocalChatReader | null, messageId: string, onFailed: () => void): void {
  const database = reader?.powerSync();
  if (!database) return;
  let ended = false;

  async function look(): Promise<void> {
    const row = await database!.getOptional<{ metadata: string | null }>(
      'SELECT metadata FROM chat_messages WHERE id = ?',
      [messageId],
    );
    const status = row && getExternalSendStatus({ metadata: safeJsonParse(row.metadata) });
    if (ended || !row || status === 'queued') return;
    ended = true;
    stop();
    if (status === 'failed') onFailed();
  }

  const lookOrLog = () =>
    void look().catch((error: unknown) => console.warn('[chat] a reply could not be followed:', error));
  const stop = watchLocalChatTables(database, { tables: ['chat_messages'], onChange: lookOrLog });
  lookOrLog();
}
