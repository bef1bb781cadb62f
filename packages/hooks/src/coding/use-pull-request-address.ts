import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useRepositoryVersion } from './folder-refresh';
import { type FolderQuestion, useFolderRead } from './use-folder-read';

const ADDRESS: FolderQuestion<string> = {
  ask: (actions, folder) => actions.pullRequestAddress(folder),
  failsAs: 'git_failed',
  waitsForStart: false,
};

/** The address is read in advance, because browsers only open a page directly after a click. */
export function usePullRequestAddress(folder: LocalFolderPlace): {
  reading: boolean;
  answer: LocalFolderAnswer<string> | null;
} {
  const { answer, isFresh } = useFolderRead(ADDRESS, folder, { readAgain: useRepositoryVersion() });
  return { reading: !isFresh, answer };
}
