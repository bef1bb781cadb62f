import type { SentToolRequest } from '@velmora/core/ai-agent/approval/tool-approval';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { Site } from '../../../kit/site';
import type { AiConversationRow } from '../rows';
import type { Reply } from './reply';
import type { JobRequest } from './run';
import type { TaskBoard } from './task-board';

/** What a job works with, in either mode. When the job is stopped, every pending promise rejects with an abort. */
export interface Work {
  site: Site;
  request: JobRequest;
  conversationId: string;
  personId: string;
  /** The conversation's row as it is now. */
  conversation(): AiConversationRow;
  /** Only set inside a Subtask. */
  subtaskId?: string;
  signal: AbortSignal;
  /** A delay that only makes things look real. Tests skip it. */
  pause(ms: number): Promise<void>;

  think(text: string): Promise<void>;
  /** Writes one or more paragraphs of Markdown. */
  say(markdown: string): Promise<void>;
  /** Shows the call and its result. With `approval` it asks first, and returns `REJECTED` unless the person agrees. */
  useTool(tool: ToolUse, carryOut: () => RequestAnswer | Promise<RequestAnswer>): Promise<RequestAnswer>;
  /** The message that is being written. A question or a Subtask ends it, and the next words begin another. */
  reply(): Reply;

  board: TaskBoard;
  /** Runs a planned Subtask, which writes messages of its own. Several may run at once. */
  carryOut(subtaskId: string, run: (work: Work) => Promise<void>): Promise<void>;
  /** In a task, runs `run` as the one Subtask of a new goal. In Chat Mode it just runs it. */
  inOneStep(title: string, run: (work: Work) => Promise<void>): Promise<void>;
}

export interface ToolUse {
  name: string;
  label?: string;
  subject?: string;
  arguments?: Record<string, unknown>;
  approval?: ToolQuestion;
}

export interface ToolQuestion extends Omit<SentToolRequest, 'id' | 'name' | 'arguments' | 'label'> {
  expiresInSeconds?: number;
}

export const REJECTED = { outcome: 'refused', reason: 'rejected' } as const;

export const wasRejected = (answer: RequestAnswer) =>
  answer.outcome === 'refused' && answer.reason === REJECTED.reason;
