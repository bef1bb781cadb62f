import {
  SEND_FAILED_NOTICE,
  SEND_UNSURE_NOTICE,
  type SendOutcome,
} from '@velmora/core/conversation/send-box/chat-send';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { type MessageTable, waitForTable } from '@velmora/sync/local-chat-store/wait-for-local-rows';
import { createSentLook } from './sent-messages';

/** Returns why a message was not sent. If it may have been sent, the text does not say that it was not. */
export function unsentReasonOf(error: unknown): string {
  return messageForPerson(error, SEND_FAILED_NOTICE, SEND_UNSURE_NOTICE);
}

/** The result for a message whose request has failed. If its row has synced, the message was sent. */
export async function outcomeOfFailedPost(
  reader: LocalChatReader | null,
  table: MessageTable,
  clientId: string,
  reason?: string | null,
): Promise<SendOutcome> {
  const look = createSentLook(reader, table, clientId);
  const isHere = async () => (await look()) !== null;
  if (await isHere().catch(() => false)) return { ok: true };

  return {
    ok: false,
    reason,
    onSavedAfterAll(listener) {
      const database = reader?.powerSync() ?? null;
      const search = new AbortController();
      waitForTable(database, table, isHere, search.signal).then(
        () => search.signal.aborted || listener(),
        (error: unknown) =>
          console.warn('[chat] the row of a failed message could not be looked for:', error),
      );
      return () => search.abort();
    },
  };
}
