/*
 * Reads the changes of a folder and turns the answer into a state with safe defaults for the list
 * and the refusal. `refresh` raises the shared folder version, which is part of the repository
 * version, so the read depends on it.
 */
import type { FolderChange } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderRefusal } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useFolderRefresh, useRepositoryVersion } from './folder-refresh';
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
  const readAgain = useRepositoryVersion();
  const { bump } = useFolderRefresh();
  const { isActive, answer } = useFolderRead(CHANGES, folder, { readAgain });

  const empty = { changes: [], refusal: null, offersGitSteps: false, refresh: bump };
  // Without an answer, `isActive` decides between a read under way and nothing to read.
  if (!answer) return { ...empty, state: isActive ? 'loading' : 'none' };
  if (answer.ok) return { ...empty, state: 'read', changes: answer.value, offersGitSteps: true };
  // The git steps stay on offer without a connection, but not after another refusal.
  return {
    ...empty,
    state: 'refused',
    refusal: answer,
    offersGitSteps: answer.reason === 'needs_connection',
  };
}
