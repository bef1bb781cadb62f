import { type LocalFolderPlace, localFolderPlace } from '../../platform/local-folder-place';
import type { Environment } from './environment';

/** Converts an Environment's folder to the form that the main process uses. */
export function localFolderPlaceOf(
  environment: Pick<Environment, 'path' | 'wsl_distribution'>,
): LocalFolderPlace {
  return localFolderPlace(environment.path, environment.wsl_distribution || null);
}
