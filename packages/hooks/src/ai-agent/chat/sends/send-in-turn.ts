import {
  DRAFT_CONVERSATION_ID,
  isTaskConversation,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import { isOfLastTurn } from '@velmora/core/ai-agent/conversation/message-extras-rules';
import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { FailedSend, SendOutcome, WaitInList } from '@velmora/core/conversation/send-box/chat-send';
import { untilOnline } from '@velmora/core/platform/watch-back-online';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatStores } from '../ai-chat-context';
import { findAiConversation } from '../entry/find-ai-conversation';
import type { AiChatStore } from '../store/ai-chat-state';
import { sendBoxOnScreen } from '../store/conversation-slice';
import { aiAnswerIn } from '../streams/ai-answer';
import { type AiSend, type SendCallbacks, type SendFrom, sendFromSendBox } from './send-from-send-box';

export interface SendTurnParts extends SendCallbacks {
  openDatabase(): Promise<LocalChatReader>;
  waitInList: WaitInList;
}

/** The next message would skip the question of the AI. */
const ASKED: FailedSend = { ok: false, reason: 'AI 問了問題，所以還沒送出。回答之後再送一次。' };
const NOT_SENT: FailedSend = { ok: false };

/** For each send box that is sending: the conversation for its next message, or why that cannot be sent. */
const turnsOfChats = new WeakMap<AiChatStore, Map<string, Promise<Conversation | FailedSend>>>();

/**
 * Sends the messages of each send box one after another. Each goes to the conversation for which it was written, wherever the
 * person is by then, and waits until the AI answers nobody there. Offline, they wait for the connection.
 */
export async function sendInTurn(
  stores: Pick<AiChatStores, 'environment' | 'chat'>,
  send: AiSend,
  { openDatabase, waitInList, ...callbacks }: SendTurnParts,
): Promise<SendOutcome> {
  const { environment, chat } = stores;
  const { connectivity } = environment;
  // An edit deletes what follows its prompt, and nobody knows what that is once the connection is back.
  if (send.replacesMessageId && !connectivity.isOnline()) return { ok: false };

  const state = chat.getState();
  const { activeConversation, lookedFor } = state;
  const turns = turnsOfChats.get(chat) ?? new Map<string, Promise<Conversation | FailedSend>>();
  turnsOfChats.set(chat, turns);
  const box = sendBoxOnScreen(state);
  let from: SendFrom = { state, open: activeConversation, draftId: DRAFT_CONVERSATION_ID };

  /** `isOwn` tells whether this window has asked last. */
  async function afterAnswer(open: Conversation, isOwn?: boolean): Promise<Conversation | FailedSend> {
    const end = await aiAnswerIn(stores, open.id).untilEnd(isOwn);
    if (end === 'asks') return ASKED;
    return end === 'is a task' ? { ...open, mode: 'task' } : open;
  }
  /** False if another window has asked there. Otherwise none does until this message is answered. */
  const isFirstIn = async (open: Conversation) =>
    isTaskConversation(open) || aiAnswerIn(stores, open.id).beginIfFirst(() => sent);
  async function take(turn: Conversation | FailedSend): Promise<SendOutcome> {
    if ('ok' in turn) return turn;
    await untilOnline(connectivity);
    if (!(await isFirstIn(turn))) return take(await afterAnswer(turn));
    from = { ...from, open: turn };
    return { ok: true };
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
    const open =
      lookedFor === null
        ? activeConversation
        : await findAiConversation(environment, chat, lookedFor, { waitOnce: true });
    if (open === NEEDS_CONNECTION || (!open && lookedFor !== null)) return { ok: false };
    return open ? take(await afterAnswer(open)) : { ok: true };
  }

  const earlier = turns.get(box);
  const isReady = state.localChatStore() !== null && lookedFor === null && connectivity.isOnline();
  const knownTurn = earlier ? earlier.then(take) : isReady ? null : openFirst();
  // An edit replaces the turn that is being answered.
  const isEdit = send.replacesMessageId && isOfLastTurn(send.messages, send.replacesMessageId);
  let held: FailedSend | null = null;
  async function sendAfter(): Promise<SendOutcome> {
    const mayCut = knownTurn || isEdit ? null : activeConversation;
    const cuts = mayCut && (aiAnswerIn(stores, mayCut.id).isRunning() || !(await isFirstIn(mayCut)));
    const turn = cuts ? openFirst() : knownTurn;
    if (turn) {
      // What was given up has been offered for copying.
      if (!(await waitInList(turn))) return { ok: true };
      const outcome = await turn;
      if (!outcome.ok) return (held = outcome);
    }
    const onConversation = (open: Conversation) => void (from = { ...from, open });
    return sendFromSendBox(chat, send, { ...callbacks, onConversation }, from);
  }
  async function turnAfter(outcome: SendOutcome): Promise<Conversation | FailedSend> {
    // Those that wait behind a message that did not get through would overtake it, so they stay unsent with it.
    const isThrough = outcome.ok || (!outcome.clientId && connectivity.isOnline());
    return held ?? (isThrough && from.open ? afterAnswer(from.open, true) : NOT_SENT);
  }
  const sent = sendAfter();
  const next = sent
    .catch(() => NOT_SENT)
    .then(turnAfter)
    .catch(() => NOT_SENT);
  turns.set(box, next);
  void next.then(() => turns.get(box) === next && turns.delete(box));
  return sent;
}
