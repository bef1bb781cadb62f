import { type LocalFolderPlace, localFolderPlace } from '../../platform/local-folder-place';
import type { WorkFolder } from './work-folder';

/** Converts an Environment's folder to the form that the main process uses. */
export function localFolderPlaceOf(
  environment: Pick<WorkFolder, 'path' | 'wsl_distribution'>,
): LocalFolderPlace {
  return localFolderPlace(environment.path, environment.wsl_distribution || null);
}
