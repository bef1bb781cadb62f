/*
 * Reads the branches of a folder, again whenever the repository version changes, and reduces the
 * answer to a list, a missing connection, or nothing.
 */
import type { FolderBranches } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useRepositoryVersion } from './folder-refresh';
import { type FolderQuestion, useFolderRead } from './use-folder-read';

export interface BranchesRead {
  branches: FolderBranches | null;
  refusal: 'needs_connection' | null;
}

const NOTHING_READ: BranchesRead = { branches: null, refusal: null };

const BRANCHES: FolderQuestion<FolderBranches> = {
  ask: (actions, folder) => actions.branches(folder),
  failsAs: 'git_failed',
};

export function useFolderBranches(folder: LocalFolderPlace): BranchesRead {
  return branchesReadOf(useFolderRead(BRANCHES, folder, { readAgain: useRepositoryVersion() }).answer);
}

/** The list of changes already shows why a folder cannot be read, so other refusals are not shown here. */
function branchesReadOf(answer: LocalFolderAnswer<FolderBranches> | null): BranchesRead {
  if (answer?.ok) return { branches: answer.value, refusal: null };
  // A null answer and a refusal such as `git_failed` both give `NOTHING_READ`, so a caller cannot
  // tell them apart. Only `needs_connection` is passed on, and `branches` is null in each of these
  // cases.
  return answer?.reason === 'needs_connection' ? { branches: null, refusal: answer.reason } : NOTHING_READ;
}
