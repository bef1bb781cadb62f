import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccessShape } from '../asset/asset';
import type { EditorData } from './layer';
import { editorDataShape } from './stored-layer';

const editFileVersionShape = v.object({ id: idAsText, created_at: v.nullish(v.string(), '') });

/** The response to a save. It does not include the canvas, which the client has just sent. */
const savedFileShape = v.object({
  id: idAsText,
  /** The newest version comes first. Null if the site does not say. */
  versions: v.nullish(rowsOf(editFileVersionShape), null),
  /** The version that opens with the design. */
  current_version_id: v.nullish(idAsText, null),
});

export type SavedEditFile = v.InferOutput<typeof savedFileShape>;

const editFileRowShape = v.object({
  id: idAsText,
  name: v.nullish(v.string(), null),
  thumbnail_url: v.nullish(v.string(), null),
  updated_at: v.nullish(v.string(), ''),
  access: v.nullish(mediaAccessShape, {}),
});
/** A design in the list 「設計檔案」. */
export type EditFileRow = v.InferOutput<typeof editFileRowShape>;

const madeFileShape = v.object({
  ...editFileRowShape.entries,
  ...savedFileShape.entries,
  versions: v.nullish(rowsOf(editFileVersionShape), () => []),
  description: v.nullish(v.string(), null),
});
/** The response to creating a design. */
export type MadeEditFile = v.InferOutput<typeof madeFileShape>;

const editFileShape = v.object({
  ...madeFileShape.entries,
  /** Null if the design has no canvas. It is then treated as deleted. */
  editor_data: v.nullish(editorDataShape, null),
});
export type EditFile = v.InferOutput<typeof editFileShape>;

const sentCanvasShape = v.custom<EditorData>((data) => v.is(editorDataShape, data), 'Expected a canvas');

const newEditFileShape = v.object({
  name: v.optional(v.string()),
  editor_data: sentCanvasShape,
});
export type NewEditFile = v.InferInput<typeof newEditFileShape>;

const editFileChangeShape = v.object({
  name: v.optional(v.string()),
  description: v.optional(v.string()),
  /** Creates a new version, which becomes the current one. */
  editor_data: v.optional(sentCanvasShape),
});
export type EditFileChange = v.InferInput<typeof editFileChangeShape>;

export const EDIT_FILES_PATH = '/media-editor/api/edit-files';

export const editFileEndpoints = {
  list: endpoint({
    method: 'GET',
    path: EDIT_FILES_PATH,
    answer: v.object({ data: rowsOf(editFileRowShape) }),
  }),
  read: endpoint({
    method: 'GET',
    path: `${EDIT_FILES_PATH}/:id`,
    answer: v.object({ data: editFileShape }),
  }),
  create: endpoint({
    method: 'POST',
    path: EDIT_FILES_PATH,
    body: newEditFileShape,
    whenLost: 'if-missing',
    answer: v.object({ data: madeFileShape }),
  }),
  update: endpoint({
    method: 'PATCH',
    path: `${EDIT_FILES_PATH}/:id`,
    body: editFileChangeShape,
    // A repeated canvas would become another version.
    whenLost: 'if-missing',
    answer: v.object({ data: savedFileShape }),
  }),
  delete: endpoint({
    method: 'DELETE',
    path: `${EDIT_FILES_PATH}/:id`,
    whenLost: 'again',
    answer: 'none',
  }),
  switchVersion: endpoint({
    method: 'POST',
    path: `${EDIT_FILES_PATH}/:id/versions/:versionId/switch`,
    whenLost: 'again',
    does: 'set',
    answer: v.object({ data: editFileShape }),
  }),
};
