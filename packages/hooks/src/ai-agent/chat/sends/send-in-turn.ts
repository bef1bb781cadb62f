import {
  DRAFT_CONVERSATION_ID,
  isTaskConversation,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import type { FailedSend, SendOutcome, WaitInList } from '@velmora/core/conversation/send-box/chat-send';
import { isFromAI } from '@velmora/core/conversation/sender-types';
import { untilOnline } from '@velmora/core/platform/watch-back-online';
import { systemTimers } from '@velmora/core/time/timers';
import { type AiTurn, readAiTurn, untilAnsweredElsewhere } from '@velmora/sync/ai-agent/ai-turn';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatStores } from '../ai-chat-context';
import { pausedRowIdOf } from '../approval/tool-approval-slice';
import { findAiConversation } from '../entry/find-ai-conversation';
import type { AiChatState, AiChatStore } from '../store/ai-chat-state';
import { sendBoxOnScreen } from '../store/conversation-slice';
import { replyLockOf } from '../streams/reply-lock';
import { type AiSend, type SendCallbacks, type SendFrom, sendFromSendBox } from './send-from-send-box';

export interface SendTurnParts extends SendCallbacks {
  openDatabase(): Promise<LocalChatReader>;
  waitInList: WaitInList;
}

/** The next message would skip the question of the AI. */
const ASKED: FailedSend = { ok: false, reason: '請先回答 AI 的問題，再送出這則訊息。' };
const NOT_SENT: FailedSend = { ok: false };

/** For each send box that is sending: the conversation for its next message, or why that cannot be sent. */
const turnsOfChats = new WeakMap<AiChatStore, Map<string, Promise<Conversation | FailedSend>>>();

/**
 * Sends the messages of each send box one after another. Each goes to the conversation for which it was written, wherever the
 * person is by then. Each waits for the end of the reply before it, also of one that was asked for with 重新產生, by the answer
 * to a question, in another window or before a reload. Offline, they wait for the connection.
 */
export async function sendInTurn(
  { environment, chat }: Pick<AiChatStores, 'environment' | 'chat'>,
  send: AiSend,
  { openDatabase, waitInList, ...callbacks }: SendTurnParts,
): Promise<SendOutcome> {
  const { connectivity, timers = systemTimers } = environment;
  // An edit deletes what follows its prompt, and nobody knows what that is once the connection is back.
  if (send.replacesMessageId && !connectivity.isOnline()) return { ok: false };

  const state = chat.getState();
  const { activeConversation, lookedFor, aiProcessing } = state;
  const turns = turnsOfChats.get(chat) ?? new Map<string, Promise<Conversation | FailedSend>>();
  turnsOfChats.set(chat, turns);
  const box = sendBoxOnScreen(state);
  const database = () => chat.getState().localChatStore()!.powerSync()!;
  let from: SendFrom = { state, open: activeConversation, draftId: DRAFT_CONVERSATION_ID };

  function isTaskNow(open: Conversation): boolean {
    const { activeConversation: shown } = chat.getState();
    return isTaskConversation(shown?.id === open.id ? shown : open);
  }
  async function turnIn(open: Conversation, turn: AiTurn): Promise<SendOutcome> {
    await untilOnline(connectivity);
    from = { ...from, open: turn === 'is a task' || isTaskNow(open) ? { ...open, mode: 'task' } : open };
    return { ok: true };
  }
  async function followReply(open: Conversation): Promise<SendOutcome> {
    await untilReplied(chat, open.id);
    const { overlay, toolApprovalMemory } = chat.getState();
    const reply = overlay.findLast((message) => message.conversation_id === open.id);
    // The site goes on with a reply whose connection was lost, or answers the window that has ended it. There is no reply if the
    // response to the question was lost.
    if (reply ? isCutShort(reply) : !isTaskNow(open)) return followOthers(open);
    const asks = reply?.toolApproval?.status === 'pending';
    if (asks && !toolApprovalMemory[pausedRowIdOf(reply)]?.decision) return ASKED;
    // The reply may have made it a task.
    return turnIn(open, await readAiTurn(database(), open.id));
  }
  async function followOthers(open: Conversation): Promise<SendOutcome> {
    // The rows only tell the present once they sync again.
    await untilOnline(connectivity);
    const lock = replyLockOf(environment.http, open.id);
    let turn: AiTurn;
    // The window that has asked sends what waits there first.
    do {
      await lock.untilFree();
      turn = await untilAnsweredElsewhere(database(), open.id, timers);
    } while (turn === 'rests' && (await lock.isHeld()));
    return turn === 'asks' ? ASKED : turnIn(open, turn);
  }
  async function followEarlier(earlier: Promise<Conversation | FailedSend>): Promise<SendOutcome> {
    const open = await earlier;
    return 'ok' in open ? open : followReply(open);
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
    if (!open) return { ok: true };
    return isReplyingIn(chat.getState(), open.id) ? followReply(open) : followOthers(open);
  }
  // An edit replaces the turn that is being answered, and a task takes messages at any time.
  const cutsReply = !send.replacesMessageId && !isTaskConversation(activeConversation);
  function firstTurn(): Promise<SendOutcome> | null {
    if (state.localChatStore() === null || lookedFor !== null) return openFirst();
    const id = activeConversation?.id;
    if (id && isReplyingIn(state, id)) return followReply(activeConversation);
    // The row of the conversation follows the end of a reply a little later. The site goes on with one that was cut.
    const own = state.overlay.findLast((message) => message.conversation_id === id && isFromAI(message));
    const mayAnswer = own ? isCutShort(own) : aiProcessing;
    return connectivity.isOnline() && !(mayAnswer && cutsReply) ? null : openFirst();
  }

  const earlier = turns.get(box);
  const knownTurn = earlier ? followEarlier(earlier) : firstTurn();
  let held: FailedSend | null = null;
  let isReplyLost = false;
  async function sendAfter(): Promise<SendOutcome> {
    const open = !knownTurn && cutsReply ? activeConversation : null;
    // No row tells yet what another window has asked a moment ago.
    const isAskedElsewhere = open && (await replyLockOf(environment.http, open.id).isHeld());
    const turn = isAskedElsewhere ? followOthers(open) : knownTurn;
    if (turn) {
      // What was given up has been offered for copying.
      if (!(await waitInList(turn))) return { ok: true };
      const outcome = await turn;
      if (!outcome.ok) return (held = outcome);
    }
    const onConversation = (open: Conversation) => void (from = { ...from, open });
    const onReplyLost = () => void (isReplyLost = true);
    return sendFromSendBox(chat, send, { ...callbacks, onConversation, onReplyLost }, from);
  }
  const sent = sendAfter();
  const next = sent.then(
    // Those that wait behind a message that did not get through would overtake it, so they stay unsent with it.
    (outcome) =>
      held ?? (outcome.ok || (!outcome.clientId && connectivity.isOnline()) ? from.open : null) ?? NOT_SENT,
    () => from.open ?? NOT_SENT,
  );
  turns.set(box, next);
  // Nothing else tells the next message that the AI may still be answering this one.
  void next.then(() => turns.get(box) === next && !isReplyLost && turns.delete(box));
  return sent;
}

const isCutShort = ({ failed, isCut }: Message) => Boolean(failed || isCut);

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
