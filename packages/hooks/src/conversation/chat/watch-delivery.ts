import { getExternalSendStatus } from '@velmora/core/conversation/external-reply';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';

const REPLY = `SELECT metadata, coalesce(parent_id, '') = ''
  AND (SELECT type FROM chat_conversations WHERE id = conversation_id) = 'external' AS goesToCustomer
  FROM chat_messages WHERE id = ?`;

/** Every platform responds sooner. If the site tells no result, the reply must not be looked up for days. */
const WATCH_FOR_MS = 10 * 60_000;

/**
 * Calls the listener if a reply was saved but the customer's platform refuses it. The row syncs before that is known,
 * which takes a minute for LINE. So it is watched until the platform has responded.
 */
export function watchDelivery(
  reader: LocalChatReader | null,
  messageId: string,
  onFailed: () => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): void {
  const database = reader?.powerSync();
  if (!database) return;
  let ended = false;

  async function look(): Promise<void> {
    const row = await database!.getOptional<{ metadata: string | null; goesToCustomer: number }>(REPLY, [
      messageId,
    ]);
    const status = row && getExternalSendStatus({ metadata: safeJsonParse(row.metadata) });
    const isKnown = status === 'sent' || status === 'failed';
    if (ended || !row || (row.goesToCustomer && !isKnown)) return;
    end();
    if (status === 'failed') onFailed();
  }

  const lookOrLog = () =>
    void look().catch((error: unknown) => console.warn('[chat] a reply could not be followed:', error));
  const stop = watchLocalChatTables(database, { tables: ['chat_messages'], onChange: lookOrLog });
  const end = () => {
    ended = true;
    stop();
  };
  timers.after(WATCH_FOR_MS, end);
  lookOrLog();
}
