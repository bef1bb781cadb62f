/*
 * Gathers the goals, subtasks, outputs and context of one conversation into the reply about a
 * node's assignment. The turn supplies the conversation's id and the overall state; the rows come
 * from four tables filtered by that id. Stored words are checked against the known lists, and
 * missing values become null or empty text.
 */
import {
  SUBTASK_STATES,
  TASK_CONTEXT_KINDS,
  TASK_GOAL_STATES,
  TASK_OUTPUT_KINDS,
} from '@velmora/core/ai-agent/task/task-rows';
import type { ChatOption } from '@velmora/core/conversation/chat-config';
import type { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { found } from '../../../kit/refusal';
import type { ReplyOf } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { MODELS, THINKING_LEVELS } from '../../ai-agent/agent-directory/models';
import type { RunTurnRow } from './run-rows';

type Assignment = ReplyOf<typeof runEndpoints.assignment>['data'];

/**
 * A waiting turn counts as running. A status without an entry here ends up as null in the reply.
 */
const STATES: Partial<Record<RunTurnRow['status'], Assignment['state']>> = {
  running: 'running',
  waiting: 'running',
  success: 'done',
  failed: 'failed',
  cancelled: 'cancelled',
};

/**
 * Gives the label of a stored value, or null if the value is missing or no longer among the
 * options.
 */
const wordsOf = (options: readonly ChatOption[], value: string | null | undefined) =>
  options.find((option) => option.value === value)?.label ?? null;

/** How far the agent has come in the conversation that a node opened for it. */
export function assignmentOf({ tables }: Site, turn: RunTurnRow): Assignment {
  const conversation = found(turn.conversationId, '這個節點還沒有把工作交出去。');
  const own = { conversation_id: conversation };
  const goals = tables.ai_task_goals.where(own).map(({ id, title, state }) => ({
    id,
    title: title ?? '',
    state: oneOf(TASK_GOAL_STATES, state),
  }));
  const subtasks = tables.ai_task_subtasks.where(own);
  // The added null forms a last group for subtasks without a goal: two goals give three groups.
  // `seconds` stays null until a subtask has ended, then falls back to 0.
  const groups = [...goals, null].map((goal) => ({
    goal: goal && { id: goal.id, title: goal.title },
    subtasks: subtasks
      .filter((each) => (each.goal_id ?? null) === (goal?.id ?? null))
      .map((each) => ({
        title: each.title ?? '',
        carrier: each.carrier_name ?? '',
        is_specialist: Boolean(each.is_specialist),
        model: wordsOf(MODELS, each.model),
        thinking_level: wordsOf(THINKING_LEVELS, each.thinking_level),
        seconds: each.ended_at ? (each.worked_seconds ?? 0) : null,
        state: oneOf(SUBTASK_STATES, each.state),
      })),
  }));
  // `progress` drops groups without subtasks, but `goals` still lists those goals.
  return {
    state: STATES[turn.status] ?? null,
    reason: turn.error,
    is_going: turn.finishedAt === null,
    goals,
    progress: groups.filter((group) => group.subtasks.length > 0),
    outputs: tables.ai_task_outputs.where(own).map(({ id, title, link, kind }) => ({
      id,
      title: title ?? '',
      link: link ?? null,
      kind: oneOf(TASK_OUTPUT_KINDS, kind),
    })),
    context: tables.ai_task_context_items.where(own).map(({ id, kind, content }) => ({
      id,
      kind: oneOf(TASK_CONTEXT_KINDS, kind),
      content: content ?? '',
    })),
  };
}

/**
 * Narrows an unchecked stored value to one of the known words by strict comparison; anything else
 * becomes null.
 */
const oneOf = <Word extends string>(words: readonly Word[], held: unknown): Word | null =>
  words.find((word) => word === held) ?? null;
