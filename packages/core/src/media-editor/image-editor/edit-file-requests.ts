import { call } from '../../http/endpoint';
import { lookSince } from '../../http/find-new';
import { errorMessage } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { failureOf, isMissing } from '../../http/request-failures';
import { isSameText } from '../../text/same-text';
import { holdsValues } from '../../value/holds-values';
import { hasSameCanvas } from './edit-file-draft';
import { editFileEndpoints, type EditFileChange, type NewEditFile } from './edit-file-endpoints';

export async function readEditFiles(http: HttpClient) {
  return (await call(http, editFileEndpoints.list)).data;
}

export async function readEditFile(http: HttpClient, id: string) {
  return (await call(http, editFileEndpoints.read, { params: { id } })).data;
}

/** `remember` gets the ids of the designs that were there before. */
export async function createEditFile(
  http: HttpClient,
  body: NewEditFile,
  remember?: (known: string[]) => void,
) {
  const readKnown = async () => {
    const known = (await readEditFiles(http)).map(({ id }) => id);
    remember?.(known);
    return known;
  };
  const look = lookSince(readKnown, (known) => findMadeDesign(http, body, known));
  return (await call(http, editFileEndpoints.create, { body, look })).data;
}

/**
 * Finds the design that was made from this canvas, also if layers were added since. `known` are the ids of the designs
 * that were there before. The ids of layers are unique, and a design without layers is found by its name.
 */
export async function findMadeDesign(
  http: HttpClient,
  { name, editor_data }: NewEditFile,
  known: readonly string[],
) {
  const ids = new Set(editor_data.layers.map(({ id }) => id));
  for (const row of (await readEditFiles(http)).filter(({ id }) => !known.includes(id))) {
    const data = await readEditFile(http, row.id);
    const layers = data.editor_data?.layers ?? [];
    const isMade =
      ids.size > 0 ? layers.some(({ id }) => ids.has(id)) : layers.length === 0 && isSameText(row.name, name);
    if (isMade) return { data };
  }
  return null;
}

export async function updateEditFile(http: HttpClient, id: string, body: EditFileChange) {
  const { editor_data: canvas, ...words } = body;
  const look = async () => {
    const data = await readEditFile(http, id);
    const isSaved = !canvas || (data.editor_data !== null && hasSameCanvas(data.editor_data, canvas));
    return isSaved && holdsValues(data, words) ? { data } : null;
  };
  return (await call(http, editFileEndpoints.update, { params: { id }, body, look })).data;
}

export function deleteEditFile(http: HttpClient, id: string): Promise<void> {
  const look = () => isMissing(readEditFile(http, id));
  return call(http, editFileEndpoints.delete, { params: { id }, look });
}

export async function switchEditFileVersion(http: HttpClient, id: string, versionId: string) {
  return (await call(http, editFileEndpoints.switchVersion, { params: { id, versionId } })).data;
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
