import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { waitForLocalRows } from '@velmora/sync/local-chat-store/wait-for-local-rows';
import type { AiChatStore } from '../store/ai-chat-state';

/** How long a stream may stay silent when its reply has already synced. */
export const SYNCED_REPLY_WAIT_MS = 15_000;

/**
 * A connection can die without an error. The page would then show half a reply for ever, although the site has written
 * the rest. Calls `end` if the reply's row has synced and the stream stays silent. Returns the function that stops it.
 */
export function endWithSyncedReply(
  chat: AiChatStore,
  overlayId: string,
  end: () => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): () => void {
  const stopped = new AbortController();
  let cancelTimer = () => {};
  // Each event of the stream replaces the message.
  const shown = () => chat.getState().overlay.find(({ id }) => id === overlayId);
  const lookLater = (before: ReturnType<typeof shown>) => {
    cancelTimer = timers.after(SYNCED_REPLY_WAIT_MS, () => (shown() === before ? end() : lookLater(shown())));
  };

  const rowId = shown()?.realId;
  const database = chat.getState().localChatStore()?.powerSync() ?? null;
  const rows = rowId ? [{ id: rowId, needsAttachments: false }] : [];
  waitForLocalRows(database, rows, 'ai_messages', stopped.signal).then(
    () => stopped.signal.aborted || lookLater(shown()),
    (error: unknown) => console.warn('[chat] the row of a reply could not be looked for:', error),
  );

  return () => {
    stopped.abort();
    cancelTimer();
  };
}
