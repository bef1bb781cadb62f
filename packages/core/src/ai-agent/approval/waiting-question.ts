import { aiAgentPath } from '../ai-agent-address';
import { codingConversationPath } from '../../coding/coding-address';
import type { ToolApproval } from './tool-approval';

/** A question of the agent that waits for the person's answer, in any of their AI conversations. */
export interface WaitingQuestion {
  /** The id of the paused reply, which shows the question's card. */
  messageId: string;
  conversationId: string;
  conversationTitle: string | null;
  isCoding: boolean;
  /** The Subtask that asked, if it was one. */
  subtaskId: string | null;
  words: string;
  expiresAtMs: number | null;
}

/** The questions that the person has not answered. The row of a question only changes with the next sync. */
export const unansweredOf = ({
  questions,
  answers,
}: {
  questions: readonly WaitingQuestion[];
  answers: Readonly<Record<string, { decision: unknown }>>;
}): readonly WaitingQuestion[] => questions.filter(({ messageId }) => !answers[messageId]?.decision);

/** Says in one line what the agent waits for. */
export function waitingWordsOf({ requests }: Pick<ToolApproval, 'requests'>): string {
  const asks = requests.map(({ label, name, reason }) => [label || name, reason].filter(Boolean).join('，'));
  const isTakeover = requests.length > 0 && requests.every(({ takeover }) => takeover);
  return `${isTakeover ? '等你接手' : '等你同意'}：${asks.join('、')}`;
}

export const addressOfQuestion = ({
  conversationId,
  isCoding,
}: Pick<WaitingQuestion, 'conversationId' | 'isCoding'>): string =>
  isCoding ? codingConversationPath(conversationId) : aiAgentPath('conversation', conversationId);
