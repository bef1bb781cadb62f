import { isLocalEnvironmentOfThisComputer, type Environment } from '../ai-agent/environments/environment';
import type { LocalFolderActions } from '../platform/local-folder-actions';

export type FolderRecordings = Pick<LocalFolderActions, 'runningRecording' | 'stopRecording'>;

/**
 * The recordings of an Environment's folder. Null unless the folder is on this computer, because no other computer
 * knows of them.
 */
export function folderRecordingsOf(
  environment: Pick<Environment, 'kind' | 'computer_id'>,
  thisComputerId: string | null,
  localFolderActions: FolderRecordings | null,
): FolderRecordings | null {
  return isLocalEnvironmentOfThisComputer(environment, thisComputerId) ? localFolderActions : null;
}
