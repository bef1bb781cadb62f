import type { ViewedFile } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { type FolderQuestion, useFolderRead } from './use-folder-read';

const FILE: FolderQuestion<ViewedFile> = {
  ask: (actions, folder, path) => actions.readForViewing(folder, path),
  failsAs: 'not_found',
};

/** Null while it is being read. It is not read again after a git action. */
export function useViewedFile(folder: LocalFolderPlace, path: string): LocalFolderAnswer<ViewedFile> | null {
  return useFolderRead(FILE, folder, { path }).answer;
}
