import * as v from 'valibot';
import { call, endpoint, idAsText } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import type { FolderPicking, PickedFolder } from '../../platform/folder-picking';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';

// On the desktop, a task for which no Environment was chosen works in the computer's Default Environment.

export const DEFAULT_ENVIRONMENT_NAME = '預設環境';

export interface EnvironmentPick {
  id: string;
  name: string;
}

type Folders = Pick<FolderPicking, 'defaultFolder'>;

export interface DefaultEnvironmentParts {
  http: HttpClient;
  folderPicking?: Folders | null;
}

export const defaultEnvironmentEndpoint = endpoint({
  method: 'POST',
  path: '/ai-agent/api/environments/default',
  body: v.object({ computer_key: v.string(), path: v.string(), name: v.string() }),
  whenLost: 'again',
  // Once the Environment exists, this only finds it, so it may be repeated whenever no response came. Otherwise a task
  // would start without an Environment.
  does: 'ask',
  answer: v.object({ data: v.object({ id: idAsText, name: v.string() }) }),
});

// The keys are the page's `folderPicking`. The AI agent and the Coding App use the same object, so they share these
// values.
const readsUnderWay = new WeakMap<Folders, Promise<EnvironmentPick | null>>();
const knownIds = new WeakMap<Folders, string>();

export async function pickedOrDefaultEnvironment(
  parts: DefaultEnvironmentParts,
  picked: EnvironmentPick | null | undefined,
): Promise<EnvironmentPick | null> {
  return picked ?? readDefaultEnvironment(parts);
}

/**
 * Asks the site each time, because the person may have deleted the Environment. Calls made during a read share its
 * result.
 */
export function readDefaultEnvironment({
  http,
  folderPicking,
}: DefaultEnvironmentParts): Promise<EnvironmentPick | null> {
  if (!folderPicking) return Promise.resolve(null);
  const read =
    readsUnderWay.get(folderPicking) ??
    readOnce(http, folderPicking).finally(() => readsUnderWay.delete(folderPicking));
  readsUnderWay.set(folderPicking, read);
  return read;
}

export function mayUseTheDefaultEnvironment({ folderPicking }: DefaultEnvironmentParts): boolean {
  return Boolean(folderPicking);
}

export function knownDefaultEnvironmentId({ folderPicking }: DefaultEnvironmentParts): string | null {
  return (folderPicking && knownIds.get(folderPicking)) ?? null;
}

/** Until its id has been read, the Default Environment is recognised by its name. */
export function isTheDefaultEnvironment(
  parts: DefaultEnvironmentParts,
  environment: EnvironmentPick | null,
): boolean {
  const knownId = knownDefaultEnvironmentId(parts);
  return knownId === null ? environment?.name === DEFAULT_ENVIRONMENT_NAME : environment?.id === knownId;
}

export function findOrMakeDefaultEnvironment(
  http: HttpClient,
  { computerKey, path, name }: PickedFolder,
): Promise<RequestOutcome<EnvironmentPick>> {
  const body = { computer_key: computerKey, path, name };
  return outcomeOf(
    'finding the Default Environment',
    async () => (await call(http, defaultEnvironmentEndpoint, { body })).data,
  );
}

async function readOnce(http: HttpClient, folders: Folders): Promise<EnvironmentPick | null> {
  const folder = await folders.defaultFolder().catch(() => null);
  if (!folder) {
    console.warn('The folder of the Default Environment could not be made.');
    return null;
  }
  const found = await findOrMakeDefaultEnvironment(http, folder);
  if (!found.ok) {
    console.warn('The Default Environment could not be had.', found.refusal);
    return null;
  }
  knownIds.set(folders, found.value.id);
  return found.value;
}
