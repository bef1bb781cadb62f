/*
 * Collects what the panel of a task shows: its goals, subtasks, outputs, context items and wake
 * state. One read queries them side by side by conversation id and maps the rows to the core
 * types, replacing nulls where those types need a value. A separate subscription covers the four
 * lists. The wake state is not among its streams, because it comes from the conversation's own
 * row.
 */
import {
  SUBTASK_STATES,
  TASK_CONTEXT_KINDS,
  TASK_GOAL_STATES,
  TASK_OUTPUT_KINDS,
  TASK_OUTPUT_THINGS,
  type Subtask,
  type TaskContextItem,
  type TaskGoal,
  type TaskOutput,
  type TaskWake,
} from '@velmora/core/ai-agent/task/task-rows';
import { knownValueOf } from '@velmora/core/value/known-value-of';
import type { ChatTables } from '../local-chat-store/chat-tables';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import {
  subscribeStreams,
  WHILE_OPEN,
  type StreamSource,
  type StreamSubscription,
} from '../local-chat-store/stream-subscription';

export interface TaskPanelRead {
  goals: TaskGoal[];
  subtasks: Subtask[];
  outputs: TaskOutput[];
  contextItems: TaskContextItem[];
  /** Null while the conversation's own row is not on the device. */
  wake: TaskWake | null;
}

export async function readTaskPanel(
  queries: ChatQueryBuilder,
  conversationId: string,
): Promise<TaskPanelRead> {
  // The reads do not depend on each other, so they run together, and if one fails the whole read
  // fails. Lists with a position are sorted by it, then by time and id: two subtasks at position 1
  // with the same time keep the same order at each read. Outputs are sorted by time and id alone.
  const [goals, subtasks, outputs, contextItems, wake] = await Promise.all([
    queries
      .selectFrom('aiTaskGoals')
      .selectAll()
      .where('conversationId', '=', conversationId)
      .orderBy('position')
      .orderBy('createdAt')
      .orderBy('id')
      .execute(),
    queries
      .selectFrom('aiTaskSubtasks')
      .selectAll()
      .where('conversationId', '=', conversationId)
      .orderBy('position')
      .orderBy('createdAt')
      .orderBy('id')
      .execute(),
    queries
      .selectFrom('aiTaskOutputs')
      .selectAll()
      .where('conversationId', '=', conversationId)
      .orderBy('createdAt')
      .orderBy('id')
      .execute(),
    queries
      .selectFrom('aiTaskContextItems')
      .selectAll()
      .where('conversationId', '=', conversationId)
      .orderBy('position')
      .orderBy('createdAt')
      .orderBy('id')
      .execute(),
    readWake(queries, conversationId),
  ]);
  return {
    goals: goals.map(mapGoalRow),
    subtasks: subtasks.map(mapSubtaskRow),
    outputs: outputs.map(mapTaskOutputRow),
    contextItems: contextItems.map(mapContextItemRow),
    wake,
  };
}

/**
 * `conversation_id` is in snake case because the shorthand below makes it the key of the streams'
 * parameter. Renaming it would change that key.
 */
export const subscribeTaskPanelStreams = (
  database: StreamSource,
  conversation_id: string,
): Promise<StreamSubscription> =>
  subscribeStreams(
    database,
    ['task_panel_goals', 'task_panel_subtasks', 'task_panel_outputs', 'task_panel_context_items'],
    { conversation_id },
    WHILE_OPEN,
  );

export function mapSubtaskRow(row: ChatTables['aiTaskSubtasks']): Subtask {
  // `||` turns an empty string into null as well, so readers of the model, the times and the work
  // kind have one value for "none". `??` only replaces null, so a stored 0 stays 0.
  return {
    id: row.id,
    goal_id: row.goalId,
    carrier_name: row.carrierName ?? '',
    is_specialist: row.isSpecialist === 1,
    title: row.title ?? '',
    state: knownValueOf(row.state, SUBTASK_STATES),
    position: row.position ?? 0,
    model: row.model || null,
    thinking_level: row.thinkingLevel || null,
    work_kind: row.workKind || null,
    started_at: row.startedAt || null,
    worked_seconds: row.workedSeconds ?? 0,
    readying_since: row.readyingSince || null,
  };
}

export function mapTaskOutputRow(row: ChatTables['aiTaskOutputs']): TaskOutput {
  // Content, thing id and link keep their nulls, while a missing title or time becomes an empty
  // string.
  return {
    id: row.id,
    goal_id: row.goalId,
    kind: knownValueOf(row.kind, TASK_OUTPUT_KINDS),
    title: row.title ?? '',
    content: row.content,
    thing_type: knownValueOf(row.thingType, TASK_OUTPUT_THINGS),
    thing_id: row.thingId,
    link: row.link,
    created_at: row.createdAt ?? '',
  };
}

function mapGoalRow(row: ChatTables['aiTaskGoals']): TaskGoal {
  return {
    id: row.id,
    conversation_id: row.conversationId ?? '',
    title: row.title ?? '',
    state: knownValueOf(row.state, TASK_GOAL_STATES),
    position: row.position ?? 0,
  };
}

function mapContextItemRow(row: ChatTables['aiTaskContextItems']): TaskContextItem {
  // A missing position becomes 0 only here, after the query has already sorted the rows.
  return {
    id: row.id,
    conversation_id: row.conversationId ?? '',
    kind: knownValueOf(row.kind, TASK_CONTEXT_KINDS),
    content: row.content ?? '',
    position: row.position ?? 0,
  };
}

async function readWake(queries: ChatQueryBuilder, conversationId: string): Promise<TaskWake | null> {
  // The left join keeps a conversation that has no work folder, with null for the folder's name
  // and kind. The folder's columns get aliases, and `selectAll` is limited to the conversation, so
  // the folder's id cannot replace the conversation's.
  const row = await queries
    .selectFrom('aiConversations as conversation')
    .leftJoin('workFolders as folder', 'folder.id', 'conversation.workFolderId')
    .selectAll('conversation')
    .select(['folder.name as folderName', 'folder.kind as folderKind'])
    .where('conversation.id', '=', conversationId)
    .executeTakeFirst();
  // Null means that the row is absent. A stored conversation without any wake data still gives an
  // object, whose fields are null.
  if (!row) return null;
  return {
    task_wake_at: row.taskWakeAt,
    task_awake_since: row.taskAwakeSince,
    task_paused_reason: row.taskPausedReason,
    task_wake_wait_reason: row.taskWakeWaitReason,
    task_subtask_wait_reason: row.taskSubtaskWaitReason,
    work_folder_id: row.workFolderId,
    environment_name: row.folderName,
    environment_kind: row.folderKind,
  };
}
