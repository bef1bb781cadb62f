import { isLocalEnvironmentOfThisComputer, type WorkFolder } from '../ai-agent/environments/work-folder';
import type { LocalFolderActions } from '../platform/local-folder-actions';

export type FolderRecordings = Pick<LocalFolderActions, 'runningRecording' | 'stopRecording'>;

/** Only the computer that holds an Environment records for it, and only that computer knows of the recording. */
export function folderRecordingsOf(
  folder: Pick<WorkFolder, 'kind' | 'computer_id'>,
  thisComputerId: string | null,
  localFolderActions: FolderRecordings | null,
): FolderRecordings | null {
  return isLocalEnvironmentOfThisComputer(folder, thisComputerId) ? localFolderActions : null;
}
