import { isLocalEnvironmentOfThisComputer, type WorkFolder } from '../ai-agent/environments/work-folder';
import type { RequestOutcome } from '../http/request-outcome';
import type { HttpClient } from '../http/http-client';
import type { FileDiff, LocalFolderActions } from '../platform/local-folder-actions';
import type { LocalFolderAnswer } from '../platform/local-folder-answer';
import type { LocalFolderPlace } from '../platform/local-folder-place';
import { cloudEnvironmentActions, OFFLINE_CLOUD_ENVIRONMENT_ACTIONS } from './cloud-environment-actions';
import { readWorkFolderWorking } from './environment-requests';

export type Diff = Omit<FileDiff, 'path'>;

/** The questions and git steps of an Environment's folder. They behave alike wherever the folder lies. */
export interface EnvironmentActions extends Omit<
  LocalFolderActions,
  'diffOf' | 'runningRecording' | 'stopRecording'
> {
  diffOf(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<Diff>>;
  /** Whether a Subtask of any conversation works in the folder. Only the site knows. */
  isWorking(): Promise<RequestOutcome<boolean>>;
}

export interface EnvironmentActionsInput {
  folder: Pick<WorkFolder, 'id' | 'kind' | 'computer_id'>;
  conversationId: string | null;
  thisComputerId: string | null;
  localFolderActions: LocalFolderActions | null;
  http: HttpClient;
  online: boolean;
}

/** Returns null where this client cannot reach the folder, such as one on another computer. */
export function environmentActionsOf(input: EnvironmentActionsInput): EnvironmentActions | null {
  const { folder, conversationId, thisComputerId, localFolderActions, http, online } = input;
  if (folder.kind === 'cloud') {
    if (!online) return OFFLINE_CLOUD_ENVIRONMENT_ACTIONS;
    return conversationId === null ? null : cloudEnvironmentActions(http, conversationId);
  }
  if (!localFolderActions || !isLocalEnvironmentOfThisComputer(folder, thisComputerId)) return null;
  return { ...localFolderActions, isWorking: () => readWorkFolderWorking(http, folder.id) };
}

/** How often the running Background Commands are read. A computer has them in memory, so it is asked more often. */
export function backgroundListSecondsOf(folder: Pick<WorkFolder, 'kind'>, online: boolean): number | null {
  if (folder.kind === 'local') return 2;
  return online ? 5 : null;
}
