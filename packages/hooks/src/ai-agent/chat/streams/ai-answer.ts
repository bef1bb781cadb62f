import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { untilOnline } from '@velmora/core/platform/watch-back-online';
import { systemTimers } from '@velmora/core/time/timers';
import { type AiTurn, readAiTurn } from '@velmora/sync/ai-agent/ai-turn';
import type { AiChatStores } from '../ai-chat-context';
import { pausedRowIdOf } from '../approval/tool-approval-slice';
import type { AiChatState } from '../store/ai-chat-state';

/** Whoever has asked sends what waits there first. */
const FIRST_TURN_MS = 1000;

/**
 * The answer that the AI gives in a conversation, whoever has asked:
 *
 *   this window ────────────► its stream, and what that has left on the screen until the rows have synced
 *   another window ─────────► a web lock, without which no window sends a question, and which it holds until the reply has ended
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
    /** For what the person may ask at any time, as by 重新產生. Keeps the other windows from asking until `ended`. */
    begin: (ended: Promise<unknown>) => void http.locks?.run(lock, () => ended),

    /** Like `begin`, but resolves to false if another window has been first. */
    beginIfFirst: async (ended: () => Promise<unknown>) => (await http.locks?.runIfFree(lock, ended)) ?? true,

    /** Whether the AI answers as far as this window knows. */
    isRunning(): boolean {
      const isUnsure = turnOnScreen(chat.getState(), conversationId) === null;
      return isStreaming() || (isUnsure && chat.getState().aiProcessing);
    },

    /** Resolves when the next message may be sent. `isOwn` tells whether this window has asked last. */
    async untilEnd(isOwn = isStreaming()): Promise<AiTurn> {
      await untilStreamed();
      const known = isOwn ? turnOnScreen(chat.getState(), conversationId) : null;
      // The reply may have made it a task.
      if (known !== null) return (await readRows()) === 'is a task' ? 'is a task' : known;

      for (let before: AiTurn = 'answers'; ;) {
        // The rows only tell the present while they sync.
        await untilOnline(connectivity);
        const rows = await readRows();
        const turn = (await http.locks?.isHeld(lock)) ? 'answers' : rows;
        if (turn === 'is a task' || (before !== 'answers' && turn !== 'answers')) return turn;
        before = turn;
        await new Promise<void>((resolve) => timers.after(FIRST_TURN_MS, resolve));
      }
    },
  };
}

/**
 * Whether the AI answers in the open conversation. The rows still say so seconds after this window has received the whole
 * reply.
 */
export function isAnsweringOnScreen(state: AiChatState): boolean {
  const id = state.activeConversation?.id;
  if (!state.aiProcessing || id === undefined) return state.aiProcessing;
  return state.streamingConversationIds.includes(id) || lastWholeMessage(state, id) === null;
}

/** Null if only the rows tell, as when the site goes on with a reply that was cut. */
function turnOnScreen(state: AiChatState, conversationId: string): AiTurn | null {
  const { toolApprovalMemory, activeConversation } = state;
  if (activeConversation?.id === conversationId && isTaskConversation(activeConversation)) return 'is a task';
  const last = lastWholeMessage(state, conversationId);
  if (!last) return null;
  const asks = last.toolApproval?.status === 'pending' && !toolApprovalMemory[pausedRowIdOf(last)]?.decision;
  return asks ? 'asks' : 'rests';
}

/** The last message that a stream of this window has left on the screen until its row has synced. */
function lastWholeMessage({ overlay }: AiChatState, conversationId: string) {
  const last = overlay.findLast((message) => message.conversation_id === conversationId);
  return !last || last.failed || last.isCut ? null : last;
}
