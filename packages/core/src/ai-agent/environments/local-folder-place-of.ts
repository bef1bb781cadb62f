import { type LocalFolderPlace, localFolderPlace } from '../../platform/local-folder-place';
import type { WorkFolder } from './work-folder';

/** Names an Environment's folder as the main process knows it. */
export function localFolderPlaceOf(
  environment: Pick<WorkFolder, 'path' | 'wsl_distribution'>,
): LocalFolderPlace {
  return localFolderPlace(environment.path, environment.wsl_distribution || null);
}
