import {
  type EnvironmentPick,
  isTheDefaultEnvironment,
  mayUseTheDefaultEnvironment,
} from '@velmora/core/ai-agent/environments/default-environment';
import { useStore } from 'zustand';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { useEnvironmentPickTarget } from './use-environment-pick';
import type { TaskModeToggle } from './use-task-mode-toggle';
import { useWorkFolder } from './use-work-folder';

/** The Environment of the open Task Conversation, or the one in which the next task will start. */
export interface ChosenEnvironment {
  /** True in a Task Conversation, and elsewhere if the next message may start a task. */
  shown: boolean;
  folder: EnvironmentPick | null;
  /** Whether the conversation has an Environment whose name has not synced yet. `folder` is null then. */
  isUnread: boolean;
  /** Whether this client uses the Default Environment if none is chosen. */
  mayUseTheDefault: boolean;
  isTheDefault: boolean;
}

export function useChosenEnvironment({ taskMode }: { taskMode: TaskModeToggle }): ChosenEnvironment {
  const { parts, workFolder } = useAiChatStores();
  const { key, taskRow } = useEnvironmentPickTarget();
  const picked = useAiChat((state) => (key === null ? null : (state.pickedFolders[key] ?? null)));
  const justSaved = useAiChat((state) => (taskRow ? state.taskFolders[taskRow.id] : undefined));
  const synced = useWorkFolder();
  const areFoldersKnown = useStore(workFolder, ({ isKnown }) => isKnown);
  const syncedFolder = synced && { id: synced.id, name: synced.name };
  const taskFolder = justSaved ? justSaved.folder : syncedFolder;
  const folder = taskRow ? taskFolder : picked;

  return {
    shown: taskRow !== null || taskMode.sendMode() !== 'chat',
    folder,
    isUnread: folder === null && !justSaved && !areFoldersKnown && Boolean(taskRow?.work_folder_id),
    mayUseTheDefault: mayUseTheDefaultEnvironment(parts),
    isTheDefault: isTheDefaultEnvironment(parts, folder),
  };
}
