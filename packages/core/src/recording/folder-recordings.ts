import { isLocalEnvironmentOfThisComputer, type WorkFolder } from '../ai-agent/environments/work-folder';
import type { LocalFolderActions } from '../platform/local-folder-actions';

export type FolderRecordings = Pick<LocalFolderActions, 'runningRecording' | 'stopRecording'>;

/**
 * The recordings of an Environment's folder. Null unless the folder is on this computer, because no other computer
 * knows of them.
 */
export function folderRecordingsOf(
  folder: Pick<WorkFolder, 'kind' | 'computer_id'>,
  thisComputerId: string | null,
  localFolderActions: FolderRecordings | null,
): FolderRecordings | null {
  return isLocalEnvironmentOfThisComputer(folder, thisComputerId) ? localFolderActions : null;
}
