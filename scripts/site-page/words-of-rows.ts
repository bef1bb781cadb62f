/*
 * Lists, for columns of synced rows, the words that the program knows, the file that declares them
 * and what becomes of any other word. Nothing here reads a row: the table is plain data. Most word
 * lists are constants imported from the core package, so a word added there appears here without
 * an edit. The literals 'system', 'sending' and 'constraint' have no such link and must be kept in
 * step by hand.
 */
import { CLONE_STATES, CLOUD_STATES } from '@velmora/core/ai-agent/environments/environment';
import { TOOL_STATUSES } from '@velmora/core/ai-agent/reply/tool-call';
import {
  SUBTASK_STATES,
  TASK_CONTEXT_KINDS,
  TASK_GOAL_STATES,
  TASK_OUTPUT_KINDS,
  TASK_OUTPUT_THINGS,
} from '@velmora/core/ai-agent/task/task-rows';
import { TASK_PAUSE_REASONS, TASK_WAKE_WAIT_REASONS } from '@velmora/core/ai-agent/task/work-status';
import { SEND_STATUSES } from '@velmora/core/conversation/external-reply';
import {
  AI_SENDER_TYPE,
  EXTERNAL_PLATFORMS,
  USER_PARTICIPANT_TYPE,
} from '@velmora/core/conversation/sender-types';

/**
 * `chosen` can cover all of `words`, as for the pause reasons, or a part. For tool statuses
 * `slice(1)` leaves out the first one, so a new order of `TOOL_STATUSES` changes which words are
 * marked.
 */
export interface WordsOfColumn {
  /**
   * Table and column, joined by a dot. A longer path leads into the column's value, as in
   * `chat_messages.metadata.external_send_status`.
   */
  column: string;
  /**
   * Readonly, because the entries hold the imported arrays themselves and not copies.
   */
  words: readonly string[];
  /** The words that this program has introduced, so that an older site may use others. */
  chosen?: readonly string[];
  /** The file in `packages` that declares them. */
  file: string;
  /** What the program does with any other word. */
  others: string;
}

/**
 * Shared by the five entries of the `ai_task_` tables.
 */
const NO_LABEL = 'no label';
/**
 * These paths start below `packages`, as `file` expects. The compiler does not check them: if a
 * constant moves, its import above fails, but the path here goes stale silently.
 */
const TASK_ROWS = 'core/src/ai-agent/task/task-rows.ts';
const WORK_STATUS = 'core/src/ai-agent/task/work-status.ts';
const SENDER_TYPES = 'core/src/conversation/sender-types.ts';
const ENVIRONMENT = 'core/src/ai-agent/environments/environment.ts';

/** The words that the program looks for in synced rows. */
export const WORDS_OF_ROWS: WordsOfColumn[] = [
  {
    column: 'chat_messages.sender_type',
    words: [USER_PARTICIPANT_TYPE, AI_SENDER_TYPE, 'system'],
    file: SENDER_TYPES,
    others: 'a customer or a workflow, as the chats show, or else a line of the system',
  },
  {
    column: 'chat_conversations.external_platform',
    words: EXTERNAL_PLATFORMS,
    file: SENDER_TYPES,
    others: 'a customer chat of no known platform',
  },
  {
    column: 'chat_messages.metadata.external_send_status',
    words: SEND_STATUSES,
    file: 'core/src/conversation/external-reply.ts',
    others: 'no mark',
  },
  {
    column: 'chat_scheduled_messages.status',
    words: ['sending'],
    file: 'core/src/conversation/scheduled/scheduled-message.ts',
    others: 'not sent if there is an `unsent_reason`, else waiting',
  },
  {
    column: 'ai_messages.metadata.*[].status',
    words: TOOL_STATUSES,
    chosen: TOOL_STATUSES.slice(1),
    file: 'core/src/ai-agent/reply/tool-call.ts',
    others: 'a tool call without a mark',
  },
  {
    column: 'ai_conversations.task_paused_reason',
    words: TASK_PAUSE_REASONS,
    chosen: TASK_PAUSE_REASONS,
    file: WORK_STATUS,
    others: 'paused, without a reason',
  },
  {
    column: 'ai_conversations.task_wake_wait_reason',
    words: TASK_WAKE_WAIT_REASONS,
    chosen: TASK_WAKE_WAIT_REASONS,
    file: WORK_STATUS,
    others: 'no reason',
  },
  { column: 'ai_task_goals.state', words: TASK_GOAL_STATES, file: TASK_ROWS, others: NO_LABEL },
  { column: 'ai_task_subtasks.state', words: SUBTASK_STATES, file: TASK_ROWS, others: NO_LABEL },
  { column: 'ai_task_outputs.kind', words: TASK_OUTPUT_KINDS, file: TASK_ROWS, others: NO_LABEL },
  { column: 'ai_task_outputs.thing_type', words: TASK_OUTPUT_THINGS, file: TASK_ROWS, others: NO_LABEL },
  {
    column: 'ai_task_context_items.kind',
    words: TASK_CONTEXT_KINDS,
    chosen: ['constraint'],
    file: TASK_ROWS,
    others: NO_LABEL,
  },
  { column: 'work_folders.cloud_state', words: CLOUD_STATES, file: ENVIRONMENT, others: 'no state' },
  { column: 'work_folders.clone_state', words: CLONE_STATES, file: ENVIRONMENT, others: 'no state' },
];
