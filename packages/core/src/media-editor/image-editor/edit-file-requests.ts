import { call } from '../../http/endpoint';
import { errorMessage } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { failureOf, isMissing } from '../../http/request-failures';
import {
  createEditFileEndpoint,
  deleteEditFileEndpoint,
  type EditFileChange,
  listEditFilesEndpoint,
  type NewEditFile,
  readEditFileEndpoint,
  switchEditFileVersionEndpoint,
  updateEditFileEndpoint,
} from './edit-file-endpoints';

export async function readEditFiles(http: HttpClient) {
  return (await call(http, listEditFilesEndpoint)).data;
}

export async function readEditFile(http: HttpClient, id: string) {
  return (await call(http, readEditFileEndpoint, { params: { id } })).data;
}

export async function createEditFile(http: HttpClient, body: NewEditFile) {
  return (await call(http, createEditFileEndpoint, { body })).data;
}

export async function updateEditFile(http: HttpClient, id: string, body: EditFileChange) {
  return (await call(http, updateEditFileEndpoint, { params: { id }, body })).data;
}

export function deleteEditFile(http: HttpClient, id: string): Promise<void> {
  const look = () => isMissing(readEditFile(http, id));
  return call(http, deleteEditFileEndpoint, { params: { id }, look });
}

export async function switchEditFileVersion(http: HttpClient, id: string, versionId: string) {
  return (await call(http, switchEditFileVersionEndpoint, { params: { id, versionId } })).data;
}

/** Whether the design or the requested version no longer exists. */
export function isEditFileGone(error: unknown): boolean {
  return [404, 410].includes(failureOf(error)?.status ?? 0);
}

/** The statuses of a refused save whose message is meant for the person. */
const REFUSAL_STATUSES = [403, 413, 422, 429];

/** The message for the person if a save was refused. Null if there is none. */
export function saveRefusalWords(error: unknown): string | null {
  return REFUSAL_STATUSES.includes(failureOf(error)?.status ?? 0) ? errorMessage(error, '') || null : null;
}
