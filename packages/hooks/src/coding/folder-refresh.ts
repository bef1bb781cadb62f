import { endedSubtasks } from '@velmora/core/ai-agent/task/subtask-groups';
import { createContext, useContext, useMemo, useReducer } from 'react';
import { useTaskPanel } from '../ai-agent/chat/visit/visit-store-hooks';

/**
 * Goes up after each git step, at 重新整理 of 變更, and when the person comes back to the window. The views of the
 * folder then read again.
 */
export interface FolderRefresh {
  version: number;
  bump(): void;
}

export const FolderRefreshContext = createContext<FolderRefresh>({ version: 0, bump() {} });

export const useFolderRefresh = () => useContext(FolderRefreshContext);

/**
 * For what is read of the repository: the changes, the branch and the pull request. It also changes whenever the agent
 * writes an output or ends a Subtask, since it may have changed files, committed, or switched the branch.
 */
export function useRepositoryVersion(): string {
  const outputs = useTaskPanel((state) => state.outputs.length);
  const ended = useTaskPanel((state) => endedSubtasks(state.subtasksByGoal));
  return [outputs, ended, useFolderRefresh().version].join();
}

/** A count of the caller's own. The frame provides one to all views, and each 重新整理 button has another. */
export function useFolderRefreshCount(): FolderRefresh {
  const [version, bump] = useReducer((count: number) => count + 1, 0);
  return useMemo(() => ({ version, bump: () => bump() }), [version]);
}
