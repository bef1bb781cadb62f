/*
 * Turns the general folder read into the state of one folder in the tree. `useFolderRead` sends
 * the request and picks the response, and the hook only maps its result to closed, loading, read
 * or refused.
 */
import type { FolderLevel } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderRefusal } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { type FolderQuestion, useFolderRead } from './use-folder-read';

export type LevelRead =
  | { state: 'closed' }
  | { state: 'loading' }
  | { state: 'read'; level: FolderLevel }
  | { state: 'refused'; refusal: LocalFolderRefusal };

const LEVEL: FolderQuestion<FolderLevel> = {
  ask: (actions, folder, path) => actions.listLevel(folder, path),
  failsAs: 'not_found',
};

/** The entries of one folder in the tree. `relativePath` is empty for the top level. */
export function useFolderLevel(
  folder: LocalFolderPlace,
  relativePath: string,
  open: boolean,
  readAgain = 0,
): LevelRead {
  const { isActive, answer } = useFolderRead(LEVEL, folder, { path: relativePath, open, readAgain });
  // A closed view gets no answer even if one is kept, so a reopened folder shows its old entries
  // at once instead of loading.
  if (!answer) return isActive ? { state: 'loading' } : { state: 'closed' };
  return answer.ok ? { state: 'read', level: answer.value } : { state: 'refused', refusal: answer };
}
