import { storedToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import { siteTimers } from '@velmora/core/time/site-time';
import { serverTimeMs } from '@velmora/core/time/time-words';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

/** What the AI does in a conversation. A task takes messages at any time. */
export type AiTurn = 'answers' | 'asks' | 'rests' | 'is a task';

/**
 * If the site has failed, a conversation may say for ever that the AI is answering. A command on the person's computer may
 * run for ten minutes, and the reply is silent meanwhile.
 */
export const LONGEST_ANSWER_MS = 15 * 60_000;

interface Row {
  mode: string | null;
  metadata: string | null;
  asked_at: string | null;
  last: string | null;
}

const TURN = `
  select conversation.mode, conversation.metadata, message.created_at as asked_at, message.metadata as last
  from ai_conversations as conversation left join ai_messages as message
    on message.conversation_id = conversation.id and message.deleted_at is null
  where conversation.id = ? order by message.created_at desc, message.id desc limit 1`;

/** Whether the site says that the AI is answering. */
export async function readIsAiProcessing(
  database: Pick<WorkspaceDatabase, 'getAll'>,
  conversationId: string,
): Promise<boolean> {
  const [row] = await database.getAll<Pick<Row, 'metadata'>>(
    'select metadata from ai_conversations where id = ?',
    [conversationId],
  );
  return isProcessing(row);
}

const isProcessing = (row?: Pick<Row, 'metadata'>) => safeJsonParse(row?.metadata)?.is_ai_processing === true;

export async function readAiTurn(
  database: Pick<WorkspaceDatabase, 'getAll'>,
  conversationId: string,
): Promise<AiTurn> {
  const [row] = await database.getAll<Row>(TURN, [conversationId]);
  if (!row) return 'rests';
  if (row.mode === 'task') return 'is a task';
  if (storedToolApproval({ metadata: safeJsonParse(row.last) })?.status === 'pending') return 'asks';
  const askedAt = serverTimeMs(row.asked_at ?? '') ?? 0;
  return isProcessing(row) && askedAt > siteTimers.now() - LONGEST_ANSWER_MS ? 'answers' : 'rests';
}
