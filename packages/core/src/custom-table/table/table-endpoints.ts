import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';
import { permissionFieldsShape } from '../../permission/permission-answer';
import { customTableShape, placeProjectShape } from './custom-table';

export const TABLES_PATH = '/custom-data/api/tables';
export const TABLE_PATH = `${TABLES_PATH}/:id` as const;

export const tableListAnswerShape = v.object({
  data: rowsOf(customTableShape),
  /** The projects that the reader is a member of. */
  projects: v.nullish(rowsOf(placeProjectShape), () => []),
});
export type TableListAnswer = v.InferOutput<typeof tableListAnswerShape>;

const sentFieldShape = v.looseObject({
  id: v.optional(v.number()),
  name: v.string(),
  type: v.string(),
  /** The place in the sent list of the new 關聯 field that a 彙總 reads through. */
  rollup_relation_field_index: v.optional(v.number()),
  /** Of a saved field, what this save changes. The site keeps the others as it holds them. Absent, all are written. */
  changed_settings: v.optional(v.array(v.string())),
  /**
   * The sent choices whose name and colour this save writes. The site keeps the others as it holds them, and makes none
   * anew that somebody else has removed. Absent, all are written.
   */
  changed_option_ids: v.optional(v.array(v.string())),
  /** Choices that are neither sent nor named here stay, with their colours. */
  removed_option_ids: v.optional(v.array(v.string())),
  /** Of a new field. One that is sent again with the same key is not made twice. */
  client_key: v.optional(v.string()),
});
export type SentField = v.InferOutput<typeof sentFieldShape>;

/**
 * What a save carries of a table. A field without an id is new. One that is neither sent nor named as removed stays:
 * somebody else may have added it since the list was read.
 */
export const tablePartShape = v.partial(
  v.object({
    name: v.string(),
    fields: v.array(sentFieldShape),
    removed_field_ids: v.array(v.number()),
    /** Absent, the saved fields stay in the order in which the site holds them, and 內容 in its place. */
    fields_above_content: v.number(),
    title_hidden: v.boolean(),
    content_hidden: v.boolean(),
    title_label: v.nullable(v.string()),
    content_label: v.nullable(v.string()),
  }),
);
export type TablePart = v.InferOutput<typeof tablePartShape>;

const tableSaveShape = v.object({
  ...tablePartShape.entries,
  ...permissionFieldsShape.entries,
  /** The answer to a refusal that named the views which the change deletes. */
  delete_stranded_views: v.optional(v.boolean()),
});
export type TableSaveBody = v.InferOutput<typeof tableSaveShape>;

export const tableEndpoints = {
  list: endpoint({ method: 'GET', path: TABLES_PATH, answer: tableListAnswerShape }),
  read: endpoint({ method: 'GET', path: TABLE_PATH, answer: customTableShape }),
  /** All of it is saved, or nothing. */
  save: endpoint({
    method: 'PATCH',
    path: TABLE_PATH,
    body: tableSaveShape,
    whenLost: 'again',
    answer: 'none',
  }),
};
