import type { Diff } from '@velmora/core/coding/environment-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { type FolderQuestion, useFolderRead } from './use-folder-read';

const DIFF: FolderQuestion<Diff> = {
  ask: (actions, folder, path) => actions.diffOf(folder, path),
  failsAs: 'git_failed',
};

/**
 * Null while it is being read. It is not read again after a git action, because it would disappear while the person is
 * reading it.
 */
export function useFileDiff(folder: LocalFolderPlace, path: string): LocalFolderAnswer<Diff> | null {
  return useFolderRead(DIFF, folder, { path }).answer;
}
