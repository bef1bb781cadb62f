import type {
  SubtaskState,
  TaskContextKind,
  TaskGoalState,
  TaskOutputThing,
} from '@velmora/core/ai-agent/task/task-rows';
import type { Site } from '../../../kit/site';
import { agentOfConversation } from '../conversations/save-conversation';

export type TaskBoard = ReturnType<typeof taskBoardOf>;

export interface SubtaskPlan {
  title: string;
  goalId?: string;
  /** The name of the Specialist who carries it out. Without one, the agent does. */
  specialist?: string;
  workKind?: string;
}

interface Output {
  title: string;
  goalId?: string;
}

/** Writes the rows of one conversation's Task Panel. The functions that add a row return its id. */
export function taskBoardOf(site: Site, conversationId: string) {
  const { tables } = site;
  const own = { conversation_id: conversationId };
  const fresh = () => ({ ...own, created_at: site.time(), updated_at: site.time() });

  return {
    addGoal(title: string): string {
      const position = tables.ai_task_goals.where(own).length;
      return tables.ai_task_goals.add({ ...fresh(), title, position, state: 'in_progress' }).id;
    },

    endGoal(id: string, state: TaskGoalState = 'done'): void {
      tables.ai_task_goals.patch(id, { state, updated_at: site.time() });
    },

    /** Adds a Subtask that has not started. */
    plan({ title, goalId, specialist, workKind }: SubtaskPlan): string {
      const conversation = tables.ai_conversations.get(conversationId)!;
      return tables.ai_task_subtasks.add({
        ...fresh(),
        title,
        goal_id: goalId,
        position: tables.ai_task_subtasks.where(own).length,
        state: 'todo',
        carrier_name: specialist ?? agentOfConversation(site, conversation)?.name,
        is_specialist: specialist ? 1 : 0,
        model: conversation.model,
        thinking_level: conversation.thinking_level,
        work_kind: workKind,
        worked_seconds: 0,
      }).id;
    },

    /** Changes the state of a Subtask. `worked_seconds` counts only the time in the state `running`. */
    moveSubtask(id: string, state: SubtaskState): void {
      const row = tables.ai_task_subtasks.get(id);
      if (!row) return;
      const ranMs = row.state === 'running' ? site.now() - Date.parse(row.started_at ?? '') : NaN;
      const worked = Number.isNaN(ranMs) ? (row.worked_seconds ?? 0) : Math.max(0, Math.round(ranMs / 1000));
      tables.ai_task_subtasks.patch(id, {
        state,
        worked_seconds: worked,
        updated_at: site.time(),
        ...(state === 'running' && { started_at: site.ago(worked / 60) }),
        ...((state === 'done' || state === 'failed') && { ended_at: site.time() }),
      });
    },

    addWriting: ({ title, goalId, content }: Output & { content: string }): string =>
      tables.ai_task_outputs.add({ ...fresh(), title, goal_id: goalId, kind: 'writing', content }).id,

    /** `link` is the thing's address inside the program. An asset needs none. */
    addThing: (thing: Output & { type: TaskOutputThing; id: string; link?: string }): string =>
      tables.ai_task_outputs.add({
        ...fresh(),
        title: thing.title,
        goal_id: thing.goalId,
        kind: 'app_thing',
        thing_type: thing.type,
        thing_id: thing.id,
        link: thing.link,
      }).id,

    note(kind: TaskContextKind, content: string): string {
      const position = tables.ai_task_context_items.where(own).length;
      return tables.ai_task_context_items.add({ ...fresh(), kind, content, position }).id;
    },
  };
}
