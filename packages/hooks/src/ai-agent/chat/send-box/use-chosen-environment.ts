import {
  type EnvironmentPick,
  isTheDefaultEnvironment,
  mayUseTheDefaultEnvironment,
} from '@velmora/core/ai-agent/environments/default-environment';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { useEnvironmentPickTarget } from './use-environment-pick';
import type { TaskModeToggle } from './use-task-mode-toggle';
import { useWorkFolder } from './use-work-folder';

/** The Environment that will be used for the next task. */
export interface ChosenEnvironment {
  /** False if the next message cannot start a task. */
  shown: boolean;
  folder: EnvironmentPick | null;
  /** Whether this client uses the Default Environment if none is chosen. */
  mayUseTheDefault: boolean;
  isTheDefault: boolean;
}

export function useChosenEnvironment({ taskMode }: { taskMode: TaskModeToggle }): ChosenEnvironment {
  const { environment } = useAiChatStores();
  const { key, taskRow } = useEnvironmentPickTarget();
  const picked = useAiChat((state) => (key === null ? null : (state.pickedFolders[key] ?? null)));
  const taken = useAiChat((state) => (taskRow ? state.taskFolders[taskRow.id] : undefined));
  const synced = useWorkFolder();
  const ofTheRow = synced && { id: synced.id, name: synced.name };
  const ofTheTask = taken ? taken.folder : ofTheRow;
  const folder = taskRow ? ofTheTask : picked;

  return {
    shown: taskRow !== null || taskMode.sendMode() !== 'chat',
    folder,
    mayUseTheDefault: mayUseTheDefaultEnvironment(environment),
    isTheDefault: isTheDefaultEnvironment(environment, folder),
  };
}
