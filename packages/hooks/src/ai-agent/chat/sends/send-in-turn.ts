import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { SendOutcome, WaitInList } from '@velmora/core/conversation/send-box/chat-send';
import { untilOnline } from '@velmora/core/platform/watch-back-online';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatStores } from '../ai-chat-context';
import { findAiConversation } from '../entry/find-ai-conversation';
import type { AiChatStore } from '../store/ai-chat-state';
import { sendBoxOnScreen } from '../store/conversation-slice';
import { type AiSend, type SendCallbacks, type SendFrom, sendFromSendBox } from './send-from-send-box';

export interface SendTurnParts extends SendCallbacks {
  openDatabase(): Promise<LocalChatReader>;
  waitInList: WaitInList;
}

/** For each send box that is sending: the conversation for its next message, or null if that cannot be sent. */
const turnsOfChats = new WeakMap<AiChatStore, Map<string, Promise<Conversation | null>>>();

/**
 * Sends the messages of each send box one after another. Each goes to the conversation for which it was written, wherever the
 * person is by then. Offline, they wait for the connection.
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

  /** Returns whether there is a conversation or a draft to which the message can go. */
  async function followEarlier(earlier: Promise<Conversation | null>): Promise<boolean> {
    from = { ...from, open: await earlier };
    if (from.open) await untilOnline(connectivity);
    return from.open !== null;
  }
  async function openFirst(): Promise<boolean> {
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
    if (lookedFor === null) return true;
    const found = await findAiConversation(environment, chat, lookedFor, { waitOnce: true });
    from = { ...from, open: found === NEEDS_CONNECTION ? null : found };
    return from.open !== null;
  }

  const earlier = turns.get(box);
  const isReady = state.localChatStore() !== null && lookedFor === null && connectivity.isOnline();
  const turn = earlier ? followEarlier(earlier) : isReady ? null : openFirst();
  async function sendAfter(): Promise<SendOutcome> {
    if (turn) {
      // What was given up has been offered for copying.
      if (!(await waitInList(turn))) return { ok: true };
      if (!(await turn)) return { ok: false };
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
