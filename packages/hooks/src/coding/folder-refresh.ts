import { endedSubtaskCount } from '@velmora/core/ai-agent/task/subtask-groups';
import { createContext, useContext, useMemo, useReducer } from 'react';
import { useTaskPanel } from '../ai-agent/chat/visit/visit-store-hooks';

/**
 * `version` increases after each git action, when 重新整理 is pressed in 變更, and when the person returns to the
 * window. The changes, the branch, the pull request and the file tree are then read again, but no open file or diff.
 */
export interface FolderRefresh {
  version: number;
  bump(): void;
}

export const FolderRefreshContext = createContext<FolderRefresh>({ version: 0, bump() {} });

export const useFolderRefresh = () => useContext(FolderRefreshContext);

/**
 * The version of the repository, for reading the changes, the branch and the pull request. It also changes when the
 * agent writes an output or ends a Subtask, because the agent may have changed files, committed, or switched the
 * branch.
 */
export function useRepositoryVersion(): string {
  const outputs = useTaskPanel((state) => state.outputs.length);
  const ended = useTaskPanel((state) => endedSubtaskCount(state.subtasksByGoal));
  return [outputs, ended, useFolderRefresh().version].join();
}

/** Creates a separate count. All views of the folder share one, and the file tree has another for its own 重新整理. */
export function useFolderRefreshCount(): FolderRefresh {
  const [version, bump] = useReducer((count: number) => count + 1, 0);
  return useMemo(() => ({ version, bump: () => bump() }), [version]);
}
