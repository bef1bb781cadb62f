import { type SubtaskGroup, subtasksByGoal } from '@velmora/core/ai-agent/task/subtask-groups';
import type { TaskContextItem, TaskGoal, TaskOutput } from '@velmora/core/ai-agent/task/task-rows';
import { isTaskWorking, type WorkStatusLine, workStatusOf } from '@velmora/core/ai-agent/task/work-status';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import {
  readTaskPanel,
  subscribeTaskPanelStreams,
  type TaskPanelRead,
} from '@velmora/sync/ai-agent/task-panel-reads';
import { TASK_PANEL_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  type ConversationFollow,
  followConversationStreams,
} from '../../../chat/follow-conversation-streams';

interface TaskPanelView {
  goals: readonly TaskGoal[];
  subtasksByGoal: readonly SubtaskGroup[];
  outputs: readonly TaskOutput[];
  contextItems: readonly TaskContextItem[];
  workStatus: readonly WorkStatusLine[];
  working: boolean;
  /**
   * Whether the Subtasks of this task have the Environment to themselves. Those of other conversations then wait for
   * them.
   */
  worksInEnvironment: boolean;
  /** True until the first read, and while a conversation without rows on the device waits for its first sync. */
  loading: boolean;
}

export interface TaskPanelState extends TaskPanelView, ConversationFollow {}

export type TaskPanelStore = StoreApi<TaskPanelState>;

const NO_ROWS: TaskPanelRead = { goals: [], subtasks: [], outputs: [], contextItems: [], wake: null };

export function createTaskPanelStore(): TaskPanelStore {
  return createStore<TaskPanelState>()((set, get) => {
    // The panel is read again whenever any conversation changes, so only values that differ are replaced.
    const show = (read: TaskPanelRead, loading = get().loading) => {
      const changed = Object.entries(viewOf(read, loading)).filter(
        ([key, value]) => !holdsSameData(value, get()[key as keyof TaskPanelView]),
      );
      if (changed.length > 0) set(Object.fromEntries(changed));
    };

    return {
      // A task may be open before the first read, when the person returns to the app.
      ...viewOf(NO_ROWS, true),
      ...followConversationStreams({
        name: 'useTaskPanel',
        tables: TASK_PANEL_TABLES,
        read: readTaskPanel,
        subscribe: subscribeTaskPanelStreams,
        hasRows: ({ goals, subtasks, outputs, contextItems }) =>
          [goals, subtasks, outputs, contextItems].some((rows) => rows.length > 0),
        onRows: show,
        onLeave: (conversationId) => show(NO_ROWS, conversationId !== null),
      }),
    };
  });
}

function viewOf(
  { goals, subtasks, outputs, contextItems, wake }: TaskPanelRead,
  loading: boolean,
): TaskPanelView {
  return {
    goals,
    subtasksByGoal: subtasksByGoal(goals, subtasks),
    outputs,
    contextItems,
    workStatus: workStatusOf(wake, subtasks),
    working: isTaskWorking(wake, subtasks),
    worksInEnvironment:
      wake?.task_subtask_wait_reason !== 'environment_busy' &&
      subtasks.some(({ state }) => state === 'running'),
    loading,
  };
}
