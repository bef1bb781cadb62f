import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { readIsAiProcessing } from '@velmora/sync/ai-agent/is-ai-processing';
import { readIsInTask } from '@velmora/sync/ai-agent/is-in-task';
import { areRowsSynced, waitForTable } from '@velmora/sync/local-chat-store/wait-for-local-rows';
import type { AiChatStore } from '../store/ai-chat-state';

/** After this much silence, the synced rows are asked whether the reply has ended. */
export const SILENCE_MS = 15_000;
/**
 * If the site has failed, a conversation may say for ever that the AI is answering. A command on the person's computer
 * may run for ten minutes, and the reply is silent meanwhile.
 */
const LONGEST_ANSWER_MS = 15 * 60_000;

/**
 * A connection can die without an error. The page would then show half a reply for ever, and never let the person send
 * the next message. So the synced rows are asked whether the site has ended a reply that stays silent. Calls `end` with
 * whether the rows hold all that the stream would have said. Returns the function that stops it.
 */
export function endSilentStream(
  chat: AiChatStore,
  overlayId: string,
  end: (hasSynced: boolean) => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): () => void {
  const stopped = new AbortController();
  let cancelTimer = () => {};
  // Each event of the stream replaces the message.
  const shown = () => chat.getState().overlay.find(({ id }) => id === overlayId);
  const database = chat.getState().localChatStore()?.powerSync() ?? null;
  const isAnswering = () => readIsAiProcessing(database!, shown()?.conversation_id ?? '');
  const warn = (error: unknown) => {
    console.warn('[chat] the rows of a reply could not be looked for:', error);
    return null;
  };

  // Until a synced row says that the AI answers, the rows are older than the question.
  let hasBegun = false;
  waitForTable(database, 'ai_conversations', isAnswering, stopped.signal).then(() => (hasBegun = true), warn);

  /** Null while the site may still answer. */
  async function hasSyncedAtEnd(silentMs: number): Promise<boolean | null> {
    const { realId: id, follows: [promptId] = [] } = shown() ?? {};
    if (database && id && (await areRowsSynced(database, [{ id, needsAttachments: false }], 'ai_messages')))
      return true;
    // The site has made the message a task, so there is no reply.
    if (database && promptId && (await readIsInTask(database, promptId))) return true;
    return hasBegun && silentMs > SILENCE_MS && !(await isAnswering()) ? false : null;
  }

  async function look(silentMs: number): Promise<void> {
    const hasSynced = await hasSyncedAtEnd(silentMs).catch(warn);
    if (stopped.signal.aborted) return;
    if (hasSynced === null && silentMs < LONGEST_ANSWER_MS) lookLater(silentMs + SILENCE_MS);
    else end(hasSynced ?? false);
  }
  function lookLater(silentMs = SILENCE_MS): void {
    const before = shown();
    cancelTimer = timers.after(SILENCE_MS, () => (shown() === before ? void look(silentMs) : lookLater()));
  }
  lookLater();

  return () => {
    stopped.abort();
    cancelTimer();
  };
}
