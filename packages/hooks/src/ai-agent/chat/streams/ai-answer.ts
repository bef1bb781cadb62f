import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { untilOnline } from '@velmora/core/platform/watch-back-online';
import { systemTimers } from '@velmora/core/time/timers';
import { type AiTurn, LONGEST_ANSWER_MS, readAiTurn } from '@velmora/sync/ai-agent/ai-turn';
import type { AiChatStores } from '../ai-chat-context';
import { pausedRowIdOf } from '../approval/tool-approval-slice';
import type { AiChatState } from '../store/ai-chat-state';

/** Whoever has asked sends what waits there first. */
const FIRST_TURN_MS = 1000;

/**
 * The answer that the AI gives in a conversation, whoever has asked:
 *
 *   this window ────────────► its stream, and what that has left on the screen until the rows have synced
 *   another window ─────────► a web lock, which that window holds while the reply streams
 *   another device, a page
 *   before its reload, a
 *   stream that was lost ───► the synced rows, seconds later
 */
export function aiAnswerIn(
  { environment, chat }: Pick<AiChatStores, 'environment' | 'chat'>,
  conversationId: string,
) {
  const { http, connectivity, timers = systemTimers } = environment;
  const lock = `velmora-ai-reply ${conversationId}`;
  const isHeld = async () => (await http.locks?.isHeld(lock)) ?? false;
  const isStreaming = () => chat.getState().streamingConversationIds.includes(conversationId);
  const readRows = () => readAiTurn(chat.getState().localChatStore()!.powerSync()!, conversationId);

  async function untilStreamed(): Promise<void> {
    let stopWatching = () => {};
    await new Promise<void>((resolve) => {
      const look = () => isStreaming() || resolve();
      stopWatching = chat.subscribe(look);
      look();
    });
    stopWatching();
  }

  return {
    /** Tells the other windows that this one has asked. */
    begin: (ended: Promise<void>) => void http.locks?.run(lock, () => ended),

    async isRunning(): Promise<boolean> {
      const isUnsure = turnOnScreen(chat.getState(), conversationId) === null;
      return isStreaming() || (isUnsure && chat.getState().aiProcessing) || isHeld();
    },

    /** Resolves when the next message may be sent. `isOwn` tells whether this window has asked last. */
    async untilEnd(isOwn = isStreaming()): Promise<AiTurn> {
      await untilStreamed();
      const known = isOwn ? turnOnScreen(chat.getState(), conversationId) : null;
      // The reply may have made it a task.
      if (known !== null) return (await readRows()) === 'is a task' ? 'is a task' : known;

      const lockEndsAt = timers.now() + LONGEST_ANSWER_MS;
      for (let before: AiTurn = 'answers'; ;) {
        // The rows only tell the present while they sync.
        await untilOnline(connectivity);
        const rows = await readRows();
        // Asked last, because another window may have waited for the same answer. If its stream hangs, its lock stays for ever.
        const turn = timers.now() < lockEndsAt && (await isHeld()) ? 'answers' : rows;
        if (turn === 'is a task' || (before !== 'answers' && turn !== 'answers')) return turn;
        before = turn;
        await new Promise<void>((resolve) => timers.after(FIRST_TURN_MS, resolve));
      }
    },
  };
}

/** Null if only the rows tell, as when the site goes on with a reply that was cut. */
function turnOnScreen(
  { overlay, toolApprovalMemory, activeConversation }: AiChatState,
  conversationId: string,
): AiTurn | null {
  if (activeConversation?.id === conversationId && isTaskConversation(activeConversation)) return 'is a task';
  const last = overlay.findLast((message) => message.conversation_id === conversationId);
  if (!last || last.failed || last.isCut) return null;
  const asks = last.toolApproval?.status === 'pending' && !toolApprovalMemory[pausedRowIdOf(last)]?.decision;
  return asks ? 'asks' : 'rests';
}
