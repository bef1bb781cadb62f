import type { FolderPickRefusal, PickedFolder } from '../../../platform/folder-picking';
import type { SetupTexts } from '../environment-setup';
import type { EnvironmentCreateAnswer, EnvironmentCreateField, GitHubStart } from './create-environment';
import { ENVIRONMENT_CREATE_WORDS } from './environment-create-words';
import type { EnvironmentPlace } from './environment-places';

export const ENVIRONMENT_NAME_MAX_LENGTH = 100;

/** The error under each field, and the one under the whole form. */
export type EnvironmentCreateErrors = Readonly<Record<EnvironmentCreateField | 'form', string | null>>;

export const NO_ERRORS: EnvironmentCreateErrors = {
  name: null,
  path: null,
  repository: null,
  setupScript: null,
  environmentVariables: null,
  form: null,
};

export interface GitHubPick {
  /** False if the person picked a folder, because a repository is never cloned into an existing folder. */
  mayStartFromGitHub: boolean;
  account: string | null;
  repository: string | null;
}

export function mayCreateEnvironment(name: string): boolean {
  const characters = Array.from(name.trim()).length;
  return characters > 0 && characters <= ENVIRONMENT_NAME_MAX_LENGTH;
}

export function isPickedFolder(answer: PickedFolder | FolderPickRefusal): answer is PickedFolder {
  return !('refusal' in answer);
}

export function gitHubStartOf({ mayStartFromGitHub, account, repository }: GitHubPick): GitHubStart | null {
  return mayStartFromGitHub && account !== null && repository !== null
    ? { credentialId: account, repository }
    : null;
}

export const lacksRepository = ({ mayStartFromGitHub, account, repository }: GitHubPick): boolean =>
  mayStartFromGitHub && account !== null && repository === null;

/** Only a Cloud Environment has a setup. Blank texts are left out. */
export function setupOfCreate(place: EnvironmentPlace, texts: SetupTexts): Partial<SetupTexts> {
  if (place !== 'cloud') return {};
  const { setupScript, environmentVariables } = texts;
  return {
    ...(setupScript.trim() !== '' && { setupScript }),
    ...(environmentVariables.trim() !== '' && { environmentVariables }),
  };
}

/** `answer` is null if nothing was sent, because the folder could not be made. */
export function errorsOfFailedCreate(
  answer: Extract<EnvironmentCreateAnswer, { ok: false }> | null,
): EnvironmentCreateErrors {
  if (!answer) return { ...NO_ERRORS, form: ENVIRONMENT_CREATE_WORDS.makeFailed };
  return { ...NO_ERRORS, [answer.field ?? 'form']: answer.refusal ?? ENVIRONMENT_CREATE_WORDS.notCreated };
}
