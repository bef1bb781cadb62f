import {
  storedToolApproval,
  toolApprovalExpiresAtMs,
  type ToolApproval,
  type ToolApprovalStatus,
} from '@velmora/core/ai-agent/approval/tool-approval';
import { replyPartsOf } from '@velmora/core/ai-agent/reply/reply-parts';
import { refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { metadataWith } from '../../conversation/rows';
import { messageRecord } from '../conversations/records';
import type { AiMessageRow } from '../rows';
import type { ReplyStream } from './reply';

/** In Chat Mode, `stream` is the response to the request that brought the answer. The reply goes on in it. */
export interface Answer {
  isApproved: boolean;
  stream?: ReplyStream;
}

export type Questions = ReturnType<typeof createQuestions>;

/** The jobs that wait for a person's answer, by the id of the message that asks. */
export function createQuestions(site: Site) {
  const waiting = new Map<string, (answer: Answer | null) => void>();

  return {
    /** Settles with null when the question expires or its job is stopped. */
    wait(rowId: string, expiresInMs: number, signal: AbortSignal): Promise<Answer | null> {
      return new Promise((resolve) => {
        const giveUp = (status: ToolApprovalStatus) => () => {
          closeQuestion(site, rowId, status);
          finish(null);
        };
        const abandon = giveUp('abandoned');
        const cancelExpiry = site.after(expiresInMs, giveUp('expired'));
        const finish = (answer: Answer | null) => {
          waiting.delete(rowId);
          cancelExpiry();
          signal.removeEventListener('abort', abandon);
          resolve(answer);
        };
        signal.addEventListener('abort', abandon);
        waiting.set(rowId, finish);
      });
    },

    /** Returns false if no job waits for the answer, for example if a test has written the row. */
    answer(rowId: string, answer: Answer): boolean {
      closeQuestion(site, rowId, answer.isApproved ? 'approved' : 'rejected');
      const finish = waiting.get(rowId);
      finish?.(answer);
      return finish !== undefined;
    },
  };
}

/** Ends the request with a 422 unless the row asks something that can still be answered. */
export function openQuestionOf(site: Site, row: AiMessageRow): ToolApproval {
  const approval = storedToolApproval(messageRecord(row));
  if (approval?.status !== 'pending') throw refusal(422, '這個問題已經不需要回答了。');
  if ((toolApprovalExpiresAtMs(approval) ?? Infinity) <= site.now()) throw refusal(422, '這個問題已經過期。');
  return approval;
}

/** Does nothing to a row that has no pending question. */
export function closeQuestion({ tables, time }: Site, rowId: string, status: ToolApprovalStatus): void {
  const row = tables.ai_messages.get(rowId);
  const message = row && messageRecord(row);
  const approval = message && storedToolApproval(message);
  if (!row || approval?.status !== 'pending') return;

  // The call of an answered question is shown in the next reply, with its result.
  const isAnswered = status === 'approved' || status === 'rejected';
  const parts = replyPartsOf(message!)?.flatMap((part) => {
    if (part.type !== 'tool' || part.status !== 'asked') return [part];
    return isAnswered ? [] : [{ ...part, status: 'unfinished' as const }];
  });
  tables.ai_messages.patch(rowId, {
    metadata: metadataWith(row, { tool_approval: { ...approval, status }, reply_parts: parts }),
    updated_at: time(),
  });
}
