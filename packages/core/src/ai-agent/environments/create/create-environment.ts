import type * as v from 'valibot';
import { call } from '../../../http/endpoint';
import { firstFieldError, sortFieldMessages } from '../../../http/failure-lines';
import { HttpError, type HttpClient } from '../../../http/http-client';
import { failureOf } from '../../../http/request-failures';
import { isRecord } from '../../../is-record';
import type { FolderPicking, FolderPickPlace, PickedFolder } from '../../../platform/folder-picking';
import { createEnvironmentEndpoint } from '../create-environment-endpoint';
import type { SetupTexts } from '../environment-setup';
import type { WorkFolder } from '../work-folder';
import type { EnvironmentPlace } from './environment-places';

/** The fields of the body that the site may refuse, each with the form's field that shows the refusal. */
const REFUSED_FIELDS = [
  ['name', 'name'],
  ['path', 'path'],
  ['wsl_distribution', 'path'],
  ['github_repository', 'repository'],
  ['github_credential_id', 'repository'],
  ['setup_script', 'setupScript'],
  ['environment_variables', 'environmentVariables'],
] as const;

export type EnvironmentCreateField = (typeof REFUSED_FIELDS)[number][1];

export type EnvironmentCreateAnswer =
  | { ok: true; value: WorkFolder }
  | { ok: false; field: EnvironmentCreateField | null; refusal: string | null };

/** The repository that a new Environment is cloned from, and the person's account that reaches it. */
export interface GitHubStart {
  credentialId: string;
  /** "owner/name". */
  repository: string;
}

export interface NewEnvironment {
  place: EnvironmentPlace;
  /** The folder that the person picked. Without one, a new folder is made at `pickPlace`. */
  folder: PickedFolder | null;
  pickPlace: FolderPickPlace;
  gitHub: GitHubStart | null;
  setup?: Partial<SetupTexts>;
}

/** Returns null, and sends nothing, when the new folder could not be made. */
export async function createEnvironmentAt(
  http: HttpClient,
  folderPicking: Pick<FolderPicking, 'make'> | null,
  name: string,
  { place, folder, pickPlace, gitHub, setup = {} }: NewEnvironment,
): Promise<EnvironmentCreateAnswer | null> {
  if (place === 'cloud') return createCloudEnvironment(http, name, gitHub, setup);
  if (folder) return createLocalEnvironment(http, name, folder);

  const made = await folderPicking?.make(name, pickPlace).catch(() => null);
  return made ? createLocalEnvironment(http, name, made, { gitHub }) : null;
}

/** `made` is given for a folder that the program has just made. */
function createLocalEnvironment(
  http: HttpClient,
  name: string,
  { path, computerKey, wslDistribution }: PickedFolder,
  made?: { gitHub: GitHubStart | null },
) {
  return createEnvironment(http, {
    kind: 'local',
    name,
    path,
    computer_key: computerKey,
    wsl_distribution: wslDistribution,
    ...(made && { made_folder: true, ...gitHubFieldsOf(made.gitHub) }),
  });
}

function createCloudEnvironment(
  http: HttpClient,
  name: string,
  gitHub: GitHubStart | null,
  setup: Partial<SetupTexts>,
) {
  return createEnvironment(http, {
    kind: 'cloud',
    name,
    setup_script: setup.setupScript,
    environment_variables: setup.environmentVariables,
    ...gitHubFieldsOf(gitHub),
  });
}

const gitHubFieldsOf = (start: GitHubStart | null) =>
  start && { github_credential_id: start.credentialId, github_repository: start.repository };

async function createEnvironment(
  http: HttpClient,
  body: v.InferInput<typeof createEnvironmentEndpoint.body>,
): Promise<EnvironmentCreateAnswer> {
  try {
    return { ok: true, value: (await call(http, createEnvironmentEndpoint, { body })).data };
  } catch (error) {
    const failure = failureOf(error);
    if (failure?.status === 422 && isRecord(failure.body?.errors)) return refusedFieldOf(failure.body.errors);
    if (error instanceof HttpError && error.status === 403)
      return { ok: false, field: null, refusal: error.message };
    console.error('Error creating the environment:', error);
    return { ok: false, field: null, refusal: null };
  }
}

function refusedFieldOf(errors: Record<string, unknown>): EnvironmentCreateAnswer {
  const messages = sortFieldMessages(errors, (bodyField) => bodyField).fields;
  for (const [bodyField, field] of REFUSED_FIELDS) {
    const refusal = messages[bodyField];
    if (refusal) return { ok: false, field, refusal };
  }
  return { ok: false, field: null, refusal: firstFieldError(errors) || null };
}
