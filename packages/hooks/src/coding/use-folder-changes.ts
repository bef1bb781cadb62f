import { endedSubtasks } from '@velmora/core/ai-agent/task/subtask-groups';
import type { FolderChange } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderRefusal } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useTaskPanel } from '../ai-agent/chat/visit/visit-store-hooks';
import { useFolderRefresh, useFolderRefreshCount } from './folder-refresh';
import { type FolderQuestion, useFolderRead } from './use-folder-read';

export interface ChangesRead {
  state: 'none' | 'loading' | 'read' | 'refused';
  changes: readonly FolderChange[];
  refusal: LocalFolderRefusal | null;
  offersGitSteps: boolean;
  refresh(): void;
}

const CHANGES: FolderQuestion<FolderChange[]> = {
  ask: (actions, folder) => actions.changes(folder),
  failsAs: 'git_failed',
};

export function useFolderChanges(folder: LocalFolderPlace | null): ChangesRead {
  // The agent may have changed the folder whenever it writes an output or ends a Subtask.
  const outputs = useTaskPanel((state) => state.outputs.length);
  const ended = useTaskPanel((state) => endedSubtasks(state.subtasksByGoal));
  const presses = useFolderRefreshCount();
  const steps = useFolderRefresh();
  const readAgain = [outputs, ended, presses.version, steps.version].join();
  const { isActive, answer } = useFolderRead(CHANGES, folder, { readAgain });

  const empty = { changes: [], refusal: null, offersGitSteps: false, refresh: presses.bump };
  if (!answer) return { ...empty, state: isActive ? 'loading' : 'none' };
  if (answer.ok) return { ...empty, state: 'read', changes: answer.value, offersGitSteps: true };
  return {
    ...empty,
    state: 'refused',
    refusal: answer,
    offersGitSteps: answer.reason === 'needs_connection',
  };
}
