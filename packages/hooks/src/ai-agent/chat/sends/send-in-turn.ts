import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { SendOutcome, WaitInList } from '@velmora/core/conversation/send-box/chat-send';
import { untilOnline } from '@velmora/core/platform/watch-back-online';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatStores } from '../ai-chat-context';
import { pausedRowIdOf } from '../approval/tool-approval-slice';
import { findAiConversation } from '../entry/find-ai-conversation';
import type { AiChatState, AiChatStore } from '../store/ai-chat-state';
import { sendBoxOnScreen } from '../store/conversation-slice';
import { type AiSend, type SendCallbacks, type SendFrom, sendFromSendBox } from './send-from-send-box';

export interface SendTurnParts extends SendCallbacks {
  openDatabase(): Promise<LocalChatReader>;
  waitInList: WaitInList;
}

const ANSWER_FIRST_WORDS = '請先回答 AI 的問題，再送出這則訊息。';
const NOT_ANSWERED_WORDS = '上一則沒有回覆完，這則還沒有送出。';

/** For each send box that is sending: the conversation for its next message, or null if that cannot be sent. */
const turnsOfChats = new WeakMap<AiChatStore, Map<string, Promise<Conversation | null>>>();

/**
 * Sends the messages of each send box one after another. Each goes to the conversation for which it was written, wherever the
 * person is by then. Each waits for the end of the reply before it, also of one that was asked for with 重新產生 or by the
 * answer to a question. Offline, they wait for the connection.
 */
export async function sendInTurn(
  { environment, chat }: Pick<AiChatStores, 'environment' | 'chat'>,
  send: AiSend,
  { openDatabase, waitInList, ...callbacks }: SendTurnParts,
): Promise<SendOutcome> {
  const { connectivity } = environment;
  // An edit deletes what follows its prompt, and nobody knows what that is once the connection is back.
  if (send.replacesMessageId && !connectivity.isOnline()) return { ok: false };

  const state = chat.getState();
  const { activeConversation, lookedFor } = state;
  const turns = turnsOfChats.get(chat) ?? new Map<string, Promise<Conversation | null>>();
  turnsOfChats.set(chat, turns);
  const box = sendBoxOnScreen(state);
  let from: SendFrom = { state, open: activeConversation, draftId: DRAFT_CONVERSATION_ID };

  async function followReply({ id }: Conversation): Promise<SendOutcome> {
    await untilReplied(chat, id);
    const reason = whyUnanswered(chat.getState(), id);
    if (reason) return { ok: false, reason };
    await untilOnline(connectivity);
    return { ok: true };
  }
  async function followEarlier(earlier: Promise<Conversation | null>): Promise<SendOutcome> {
    const open = await earlier;
    from = { ...from, open };
    return open ? followReply(open) : { ok: false };
  }
  async function openFirst(): Promise<SendOutcome> {
    const shownIn = lookedFor ?? activeConversation?.id ?? DRAFT_CONVERSATION_ID;
    const draftId = await state
      .whileSending(shownIn, async (idNow) => {
        state.start(await openDatabase());
        await untilOnline(connectivity);
        return idNow();
      })
      .catch((error: unknown) => {
        state.draftRefused(state);
        throw error;
      });
    from = { ...from, draftId };
    if (lookedFor === null) return { ok: true };
    const found = await findAiConversation(environment, chat, lookedFor, { waitOnce: true });
    if (!found || found === NEEDS_CONNECTION) return { ok: false };
    from = { ...from, open: found };
    return isReplyingIn(chat.getState(), found.id) ? followReply(found) : { ok: true };
  }
  function firstTurn(): Promise<SendOutcome> | null {
    if (state.localChatStore() === null || lookedFor !== null) return openFirst();
    if (activeConversation && isReplyingIn(state, activeConversation.id))
      return followReply(activeConversation);
    return connectivity.isOnline() ? null : openFirst();
  }

  const earlier = turns.get(box);
  const turn = earlier ? followEarlier(earlier) : firstTurn();
  async function sendAfter(): Promise<SendOutcome> {
    if (turn) {
      // What was given up has been offered for copying.
      if (!(await waitInList(turn))) return { ok: true };
      const outcome = await turn;
      if (!outcome.ok) return outcome;
    }
    const onConversation = (open: Conversation) => void (from = { ...from, open });
    return sendFromSendBox(chat, send, { ...callbacks, onConversation }, from);
  }
  const sent = sendAfter();
  const next = sent.then(
    // Those that wait behind a message that did not get through would overtake it, so they stay unsent with it.
    (outcome) => (outcome.ok || (!outcome.clientId && connectivity.isOnline()) ? from.open : null),
    () => from.open,
  );
  turns.set(box, next);
  void next.then(() => turns.get(box) === next && turns.delete(box));
  return sent;
}

const isReplyingIn = ({ streamingConversationIds }: AiChatState, conversationId: string) =>
  streamingConversationIds.includes(conversationId);

function untilReplied(chat: AiChatStore, conversationId: string): Promise<void> {
  return new Promise((resolve) => {
    const look = (state: AiChatState) => {
      if (isReplyingIn(state, conversationId)) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = chat.subscribe(look);
    look(chat.getState());
  });
}

/**
 * Why the next message must not follow by itself the reply that has just ended. It would skip a question of the AI, and would
 * stop a reply that the site goes on writing after the connection was lost.
 */
function whyUnanswered({ overlay, toolApprovalMemory }: AiChatState, conversationId: string): string | null {
  const reply = overlay.findLast((message) => message.conversation_id === conversationId);
  if (reply?.failed) return NOT_ANSWERED_WORDS;
  const asks = reply?.toolApproval?.status === 'pending';
  return asks && !toolApprovalMemory[pausedRowIdOf(reply)]?.decision ? ANSWER_FIRST_WORDS : null;
}
