import { isLocalEnvironmentOfThisComputer, type Environment } from '../ai-agent/environments/environment';
import type { RequestOutcome } from '../http/request-outcome';
import type { HttpClient } from '../http/http-client';
import type { FileDiff, LocalFolderActions } from '../platform/local-folder-actions';
import type { LocalFolderAnswer } from '../platform/local-folder-answer';
import type { LocalFolderPlace } from '../platform/local-folder-place';
import { cloudEnvironmentActions, OFFLINE_CLOUD_ENVIRONMENT_ACTIONS } from './cloud-environment-actions';
import { readEnvironmentWorking } from './environment-requests';

export type Diff = Omit<FileDiff, 'path'>;

/** The reads and git commands for an Environment's folder. They work the same on a computer and in the cloud. */
export interface EnvironmentActions extends Omit<
  LocalFolderActions,
  'diffOf' | 'runningRecording' | 'stopRecording'
> {
  diffOf(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<Diff>>;
  /** Whether a Subtask of any conversation is working in the folder. Only the site knows. */
  isWorking(): Promise<RequestOutcome<boolean>>;
}

export interface EnvironmentActionsInput {
  environment: Pick<Environment, 'id' | 'kind' | 'computer_id'>;
  conversationId: string | null;
  thisComputerId: string | null;
  localFolderActions: LocalFolderActions | null;
  http: HttpClient;
  online: boolean;
}

/** Returns null if the folder cannot be reached from here, for example because it is on another computer. */
export function environmentActionsOf(input: EnvironmentActionsInput): EnvironmentActions | null {
  const { environment, conversationId, thisComputerId, localFolderActions, http, online } = input;
  if (environment.kind === 'cloud') {
    if (!online) return OFFLINE_CLOUD_ENVIRONMENT_ACTIONS;
    return conversationId === null ? null : cloudEnvironmentActions(http, conversationId);
  }
  if (!localFolderActions || !isLocalEnvironmentOfThisComputer(environment, thisComputerId)) return null;
  return { ...localFolderActions, isWorking: () => readEnvironmentWorking(http, environment.id) };
}

/**
 * After how many seconds the running Background Commands are read again. A local folder costs no request, so it is read
 * more often. Null while it cannot be read.
 */
export function backgroundListSecondsOf(
  environment: Pick<Environment, 'kind'>,
  online: boolean,
): number | null {
  if (environment.kind === 'local') return 2;
  return online ? 5 : null;
}
