import * as v from 'valibot';
import { logError } from '../../../http/log-error';
import { call } from '../../../http/endpoint';
import { firstFieldError, sortFieldMessages, wordsWithoutResponse } from '../../../http/failure-lines';
import { lookInList } from '../../../http/find-new';
import { HttpError, type HttpClient } from '../../../http/http-client';
import { failureOf } from '../../../http/request-failures';
import { isRecord } from '../../../value/is-record';
import type { FolderPicking, FolderPickPlace, PickedFolder } from '../../../platform/folder-picking';
import { readListRows } from '../../../list-table/look-in-list-table';
import { createEnvironmentEndpoint, environmentShape } from '../create-environment-endpoint';
import { ENVIRONMENT_LIST_ADDRESS } from '../environment-edit';
import type { SetupTexts } from '../environment-setup';
import type { Environment } from '../environment';
import type { EnvironmentPlace } from './environment-places';
import { isSameText } from '../../../text/same-text';

/** The fields of the request that the site may refuse, each with the form field that shows the refusal. */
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
  | { ok: true; value: Environment }
  | { ok: false; field: EnvironmentCreateField | null; refusal: string | null };

/** The repository that a new Environment is cloned from, and the person's GitHub account that can read it. */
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

type CreateBody = v.InferInput<typeof createEnvironmentEndpoint.body>;

export interface EnvironmentCreationParts {
  http: HttpClient;
  folderPicking: Pick<FolderPicking, 'make'> | null;
}

/** Returns null, without a request, if the new folder could not be made. */
export type CreateEnvironment = (
  name: string,
  wanted: NewEnvironment,
) => Promise<EnvironmentCreateAnswer | null>;

/**
 * Creates the Environment of one form. A second press reuses the folder of the first, and makes no second Environment
 * if the response to the first was lost.
 */
export function createEnvironmentCreation(parts: EnvironmentCreationParts): CreateEnvironment {
  const { http, folderPicking } = parts;
  let lastMade: { wanted: string; folder: PickedFolder } | null = null;

  async function newFolder(name: string, place: FolderPickPlace): Promise<PickedFolder | null> {
    const wanted = JSON.stringify([name, place]);
    if (lastMade?.wanted === wanted) return lastMade.folder;
    const folder = (await folderPicking?.make(name, place).catch(() => null)) ?? null;
    lastMade = folder && { wanted, folder };
    return folder;
  }

  async function send(body: CreateBody): Promise<EnvironmentCreateAnswer> {
    try {
      const look = lookInList(createEnvironmentEndpoint, {
        read: () => readListRows(http, ENVIRONMENT_LIST_ADDRESS, body.name),
        isSent: ({ name }) => isSameText(name, body.name),
        answerOf: ({ id }) => ({ data: madeEnvironment(String(id), body) }),
      });
      const { data: made } = await call(http, createEnvironmentEndpoint, { body, look });
      return { ok: true, value: made };
    } catch (error) {
      return failedCreateOf(error);
    }
  }

  return async function createEnvironmentAt(name, { place, folder, pickPlace, gitHub, setup = {} }) {
    if (place === 'cloud') return send(cloudEnvironment(name, gitHub, setup));
    if (folder) return send(localEnvironment(name, folder));
    const made = await newFolder(name, pickPlace);
    return made && send({ ...localEnvironment(name, made), made_folder: true, ...gitHubFieldsOf(gitHub) });
  };
}

/** The new Environment as it is shown until the sync brings its whole row. */
const madeEnvironment = (id: string, body: CreateBody) =>
  v.parse(environmentShape, { ...body, id, kind: 'path' in body ? 'local' : 'cloud' });

const localEnvironment = (name: string, { path, computerKey, wslDistribution }: PickedFolder) => ({
  name,
  path,
  computer_key: computerKey,
  wsl_distribution: wslDistribution,
});

const cloudEnvironment = (name: string, gitHub: GitHubStart | null, setup: Partial<SetupTexts>) => ({
  name,
  setup_script: setup.setupScript,
  environment_variables: setup.environmentVariables,
  ...gitHubFieldsOf(gitHub),
});

const gitHubFieldsOf = (start: GitHubStart | null) =>
  start && { github_credential_id: start.credentialId, github_repository: start.repository };

function failedCreateOf(error: unknown): EnvironmentCreateAnswer {
  const failure = failureOf(error);
  if (failure?.status === 422 && isRecord(failure.body?.errors)) return refusedFieldOf(failure.body.errors);
  if (error instanceof HttpError && error.status === 403)
    return { ok: false, field: null, refusal: error.message };
  logError('Error creating the environment:', error);
  return { ok: false, field: null, refusal: wordsWithoutResponse(error) };
}

function refusedFieldOf(errors: Record<string, unknown>): EnvironmentCreateAnswer {
  const messages = sortFieldMessages(errors, (bodyField) => bodyField).fields;
  for (const [bodyField, field] of REFUSED_FIELDS) {
    const refusal = messages[bodyField];
    if (refusal) return { ok: false, field, refusal };
  }
  return { ok: false, field: null, refusal: firstFieldError(errors) || null };
}
