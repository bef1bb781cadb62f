import * as v from 'valibot';
import { clientKeyEntry } from '../../http/client-key';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccess } from '../asset/asset';
import type { EditorData } from './layer';
import { editorData } from './stored-layer';

const editFileVersion = v.object({ id: idAsText, created_at: v.nullish(v.string(), '') });

/** What a save tells of its design. The canvas is not read: it is the one that was sent. */
const savedFile = v.object({
  id: idAsText,
  /** The newest first. */
  versions: v.nullish(rowsOf(editFileVersion), () => []),
  /** The version at which the site opens the design. */
  current_version_id: v.nullish(idAsText, null),
});

const editFileRow = v.object({
  id: idAsText,
  name: v.nullish(v.string(), null),
  thumbnail_url: v.nullish(v.string(), null),
  updated_at: v.nullish(v.string(), ''),
  access: v.nullish(mediaAccess, {}),
});
/** A design in the list of 「設計檔案」. */
export type EditFileRow = v.InferOutput<typeof editFileRow>;

const madeFile = v.object({
  ...editFileRow.entries,
  ...savedFile.entries,
  description: v.nullish(v.string(), null),
});
/** A design as the site answers its making. */
export type MadeEditFile = v.InferOutput<typeof madeFile>;

const editFile = v.object({
  ...madeFile.entries,
  /** Null for a design that holds no canvas, which counts as gone. */
  editor_data: v.nullish(editorData, null),
});
export type EditFile = v.InferOutput<typeof editFile>;

const sentCanvas = v.custom<EditorData>((data) => v.is(editorData, data), 'Expected a canvas');

const newEditFile = v.object({
  name: v.optional(v.string()),
  editor_data: sentCanvas,
  /** The same for every try, so that a design whose response was lost is not made again. */
  ...clientKeyEntry,
});
export type NewEditFile = v.InferInput<typeof newEditFile>;

const editFileChange = v.object({
  name: v.optional(v.string()),
  description: v.optional(v.string()),
  /** Makes a new version, and opens the design there from now on. */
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
  whenLost: 'again',
  answer: v.object({ data: madeFile }),
});

export const updateEditFileEndpoint = endpoint({
  method: 'PATCH',
  path: `${EDIT_FILES_PATH}/:id`,
  body: editFileChange,
  whenLost: 'again',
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
