import { basename, posix } from 'node:path';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { PickedLocalFolder } from '../../../shared/velmora-desktop';
import type { PickedFolders } from './picked-folders';

/**
 * Adds a folder to the picked ones, and returns it with the name that the page shows. For a root folder, that is its
 * path.
 */
export async function rememberFolder(
  pickedFolders: PickedFolders,
  folder: LocalFolderPlace,
): Promise<PickedLocalFolder> {
  await pickedFolders.remember(folder);
  const lastName = folder.wslDistribution === undefined ? basename(folder.path) : posix.basename(folder.path);
  return { ...folder, name: lastName || folder.path };
}
