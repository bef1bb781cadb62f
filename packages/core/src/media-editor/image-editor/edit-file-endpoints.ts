import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccess } from '../asset/asset';
import type { EditorData } from './layer';
import { editorData } from './stored-layer';

const editFileVersion = v.object({ id: idAsText, created_at: v.nullish(v.string(), '') });

/** The response to a save. It does not include the canvas, which the client has just sent. */
const savedFile = v.object({
  id: idAsText,
  /** The newest version comes first. Null if the site does not say. */
  versions: v.nullish(rowsOf(editFileVersion), null),
  /** The version that opens with the design. */
  current_version_id: v.nullish(idAsText, null),
});

export type SavedEditFile = v.InferOutput<typeof savedFile>;

const editFileRow = v.object({
  id: idAsText,
  name: v.nullish(v.string(), null),
  thumbnail_url: v.nullish(v.string(), null),
  updated_at: v.nullish(v.string(), ''),
  access: v.nullish(mediaAccess, {}),
});
/** A design in the list 「設計檔案」. */
export type EditFileRow = v.InferOutput<typeof editFileRow>;

const madeFile = v.object({
  ...editFileRow.entries,
  ...savedFile.entries,
  versions: v.nullish(rowsOf(editFileVersion), () => []),
  description: v.nullish(v.string(), null),
});
/** The response to creating a design. */
export type MadeEditFile = v.InferOutput<typeof madeFile>;

const editFile = v.object({
  ...madeFile.entries,
  /** Null if the design has no canvas. It is then treated as deleted. */
  editor_data: v.nullish(editorData, null),
});
export type EditFile = v.InferOutput<typeof editFile>;

const sentCanvas = v.custom<EditorData>((data) => v.is(editorData, data), 'Expected a canvas');

const newEditFile = v.object({
  name: v.optional(v.string()),
  editor_data: sentCanvas,
});
export type NewEditFile = v.InferInput<typeof newEditFile>;

const editFileChange = v.object({
  name: v.optional(v.string()),
  description: v.optional(v.string()),
  /** Creates a new version, which becomes the current one. */
  editor_data: v.optional(sentCanvas),
});
export type EditFileChange = v.InferInput<typeof editFileChange>;

export const EDIT_FILES_PATH = '/media-editor/api/edit-files';

export const listEditFilesEndpoint = endpoint({
  method: 'GET',
  path: EDIT_FILES_PATH,
  answer: v.object({ data: rowsOf(editFileRow) }),
});

export const readEditFileEndpoint = endpoint({
  method: 'GET',
  path: `${EDIT_FILES_PATH}/:id`,
  answer: v.object({ data: editFile }),
});

export const createEditFileEndpoint = endpoint({
  method: 'POST',
  path: EDIT_FILES_PATH,
  body: newEditFile,
  whenLost: 'if-missing',
  answer: v.object({ data: madeFile }),
});

export const updateEditFileEndpoint = endpoint({
  method: 'PATCH',
  path: `${EDIT_FILES_PATH}/:id`,
  body: editFileChange,
  // A repeated canvas would become another version.
  whenLost: 'if-missing',
  answer: v.object({ data: savedFile }),
});

export const deleteEditFileEndpoint = endpoint({
  method: 'DELETE',
  path: `${EDIT_FILES_PATH}/:id`,
  whenLost: 'again',
  answer: 'none',
});

export const switchEditFileVersionEndpoint = endpoint({
  method: 'POST',
  path: `${EDIT_FILES_PATH}/:id/versions/:versionId/switch`,
  whenLost: 'again',
  does: 'set',
  answer: v.object({ data: editFile }),
});
