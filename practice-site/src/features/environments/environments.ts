import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { Site } from '../../kit/site';
import type { AskOptions, FolderStep } from '../computer/computer-ask';
import type { EnvironmentRow } from './rows';

/** How work reaches an Environment, wherever it is: `site.services.environments`. */
export interface Environments {
  /** Carries out one step in an Environment. It checks no allowance. */
  ask(request: EnvironmentAsk): Promise<RequestAnswer>;
  /**
   * Puts a feature between every step and its Computer, to note the step or to carry it out elsewhere. Without
   * one, a Cloud Environment fails with "no_sandbox". Call it in the feature's `start`.
   */
  intercept(interceptor: Interceptor): void;
  /** Until a feature sets it, no Environment can start from a repository. */
  gitHubStart: GitHubStart | null;
}

export type EnvironmentAsk = { environmentId: string; conversationId?: string } & FolderStep & AskOptions;

export type Interceptor = (
  request: EnvironmentAsk,
  environment: EnvironmentRow,
  goOn: () => Promise<RequestAnswer>,
) => Promise<RequestAnswer>;

export interface GitHubStart {
  /** Whether the person may clone this repository with this account. Asked before the Environment is made. */
  allows(personId: string, credentialId: string, repository: string): boolean;
  /** Called once the row exists, with `clone_state` "cloning". */
  clone(environment: EnvironmentRow, repository: string): void;
}

export function createEnvironments({ tables, services }: Site): Environments {
  const interceptors: Interceptor[] = [];

  const onItsComputer = async (
    request: EnvironmentAsk,
    environment: EnvironmentRow,
  ): Promise<RequestAnswer> =>
    environment.kind === 'cloud'
      ? { outcome: 'failed', reason: 'no_sandbox' }
      : services.computers.ask({
          ...request,
          computerId: environment.computer_id ?? '',
          folderPath: environment.path ?? '',
          wslDistribution: environment.wsl_distribution,
        });

  return {
    async ask(request) {
      const environment = tables.work_folders.get(request.environmentId);
      if (!environment) return { outcome: 'failed', reason: 'environment_gone' };
      const from = (at: number): Promise<RequestAnswer> =>
        interceptors[at]?.(request, environment, () => from(at + 1)) ?? onItsComputer(request, environment);
      return from(0);
    },
    intercept: (interceptor) => void interceptors.push(interceptor),
    gitHubStart: null,
  };
}
