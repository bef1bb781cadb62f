import {
  type EnvironmentPick,
  isTheDefaultEnvironment,
  mayUseTheDefaultEnvironment,
} from '@velmora/core/ai-agent/environments/default-environment';
import { useStore } from 'zustand';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { useEnvironmentPickTarget } from './use-environment-pick';
import type { TaskModeToggle } from './use-task-mode-toggle';
import { useSyncedEnvironment } from './use-synced-environment';

/** The Environment of the open Task Conversation, or the one in which the next task will start. */
export interface ChosenEnvironment {
  /** True in a Task Conversation, and elsewhere if the next message may start a task. */
  shown: boolean;
  environment: EnvironmentPick | null;
  /** Whether the conversation has an Environment whose name has not synced yet. `environment` is null then. */
  isUnread: boolean;
  /** Whether this client uses the Default Environment if none is chosen. */
  mayUseTheDefault: boolean;
  isTheDefault: boolean;
}

export function useChosenEnvironment({ taskMode }: { taskMode: TaskModeToggle }): ChosenEnvironment {
  const { parts, environmentList } = useAiChatStores();
  const { key, taskRow } = useEnvironmentPickTarget();
  const picked = useAiChat((state) => (key === null ? null : (state.pickedEnvironments[key] ?? null)));
  const justSaved = useAiChat((state) => (taskRow ? state.taskEnvironments[taskRow.id] : undefined));
  const synced = useSyncedEnvironment();
  const areEnvironmentsKnown = useStore(environmentList, ({ isKnown }) => isKnown);
  const syncedEnvironment = synced && { id: synced.id, name: synced.name };
  const taskEnvironment = justSaved ? justSaved.environment : syncedEnvironment;
  const environment = taskRow ? taskEnvironment : picked;

  return {
    shown: taskRow !== null || taskMode.sendMode() !== 'chat',
    environment,
    isUnread: environment === null && !justSaved && !areEnvironmentsKnown && Boolean(taskRow?.work_folder_id),
    mayUseTheDefault: mayUseTheDefaultEnvironment(parts),
    isTheDefault: isTheDefaultEnvironment(parts, environment),
  };
}
