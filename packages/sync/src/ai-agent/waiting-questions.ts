import { storedToolApproval, toolApprovalExpiresAtMs } from '@velmora/core/ai-agent/approval/tool-approval';
import { type WaitingQuestion, waitingWordsOf } from '@velmora/core/ai-agent/approval/waiting-question';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import { siteTimers } from '@velmora/core/time/site-time';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { StoreApi } from 'zustand/vanilla';
import { AI_CONVERSATION_LIST_TABLES } from '../local-chat-store/chat-tables';
import { followTables } from '../local-chat-store/follow-tables';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';

export interface WaitingQuestionsState {
  /** As the rows have them, oldest first. Read them with `unansweredOf`. */
  questions: readonly WaitingQuestion[];
  /**
   * The person's answers on this page, by the id of the question's message. `decision` is null if the site has not
   * accepted the answer.
   */
  answers: Readonly<Record<string, { decision: unknown }>>;
  /** The question to whose card the person wants to go. Its conversation clears this when it shows the card. */
  wanted: WaitingQuestion | null;
}

export type WaitingQuestions = StoreApi<WaitingQuestionsState>;

/** With a longer delay, browsers fire a timer at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

interface Row {
  id: string;
  conversation_id: string;
  metadata: string;
  title: string | null;
  is_coding: number | null;
}

/**
 * The next message ends a question of a chat, but not one of a task. No question waits for more than a week, so older
 * messages need not be searched.
 */
const QUESTIONS = `
  select message.id, message.conversation_id, message.metadata, conversation.title, conversation.is_coding
  from ai_messages as message join ai_conversations as conversation on conversation.id = message.conversation_id
  where message.created_at > (select date(max(created_at), '-7 days') from ai_messages)
    and message.metadata like '%"tool_approval"%' and message.deleted_at is null
    and conversation.creator_id = ? and conversation.deleted_at is null
    and (conversation.mode = 'task' or not exists (
      select 1 from ai_messages as newer where newer.conversation_id = message.conversation_id
        and newer.created_at > message.created_at and newer.deleted_at is null))
  order by message.created_at`;

/** Keeps the store up to date for as long as the page exists, whichever app is open. */
export function followWaitingQuestions(
  reader: LocalChatReader,
  personId: string,
  store: WaitingQuestions,
): void {
  let endWait = () => {};
  const reads = followTables(reader, {
    tables: AI_CONVERSATION_LIST_TABLES,
    errorText: '[ai-chat] The waiting questions could not be read:',
    async read() {
      const rows = await reader.powerSync()?.getAll<Row>(QUESTIONS, [personId]);
      const questions = (rows ?? []).flatMap(questionOf);
      if (!holdsSameData(questions, store.getState().questions)) store.setState({ questions });
      endWait();
      const expiresAtMs = Math.min(...questions.map((question) => question.expiresAtMs ?? Infinity));
      if (expiresAtMs < Infinity)
        endWait = siteTimers.after(Math.min(expiresAtMs - siteTimers.now(), LONGEST_TIMER_MS), () =>
          reads.ask(),
        );
    },
  });
}

function questionOf({ id, conversation_id, metadata, title, is_coding }: Row): WaitingQuestion[] {
  const approval = storedToolApproval({ metadata: safeJsonParse(metadata) });
  if (approval?.status !== 'pending') return [];
  const expiresAtMs = toolApprovalExpiresAtMs(approval);
  if (expiresAtMs !== null && expiresAtMs <= siteTimers.now()) return [];
  return [
    {
      messageId: id,
      conversationId: conversation_id,
      conversationTitle: title,
      isCoding: Boolean(is_coding),
      subtaskId: approval.subtask_id ?? null,
      words: waitingWordsOf(approval),
      expiresAtMs,
    },
  ];
}
