import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';
import { permissionFieldsShape } from '../../permission/permission-answer';
import { customTableShape, placeProjectShape } from './custom-table';

export const TABLES_PATH = '/custom-data/api/tables';
export const TABLE_PATH = `${TABLES_PATH}/:id` as const;

const tableListAnswerShape = v.object({
  data: rowsOf(customTableShape),
  /** The projects of which the person is a member. */
  projects: v.nullish(rowsOf(placeProjectShape), () => []),
});
export type TableListAnswer = v.InferOutput<typeof tableListAnswerShape>;

const sentFieldShape = v.looseObject({
  id: v.optional(v.number()),
  name: v.string(),
  type: v.string(),
  /** The 關聯 field that a 彙總 uses, if the same request creates it. It is identified by its position in the list. */
  rollup_relation_field_index: v.optional(v.number()),
  /** The settings of a saved field that were changed. The site keeps the others. If missing, all settings are saved. */
  changed_settings: v.optional(v.array(v.string())),
  /**
   * The ids of the options whose name or colour was changed. The site keeps the others, and does not add options again
   * that somebody else has removed. If missing, all options are saved.
   */
  changed_option_ids: v.optional(v.array(v.string())),
  /** The options to delete. Others that are not in the request are kept with their colours. */
  removed_option_ids: v.optional(v.array(v.string())),
  /** Only for a new field. If it is sent again with the same key, it is not made twice. */
  client_key: v.optional(v.string()),
});
export type SentField = v.InferOutput<typeof sentFieldShape>;

/**
 * The changes of a table. A field without an id is new. A saved field is only deleted if it is listed as removed,
 * because somebody else may have added fields since the list was read.
 */
export const tablePartShape = v.partial(
  v.object({
    name: v.string(),
    fields: v.array(sentFieldShape),
    removed_field_ids: v.array(v.number()),
    /** If missing, the site keeps the order of the fields and the position of 內容. */
    fields_above_content: v.number(),
    /**
     * The ids of all fields in the order from which they were moved, with the card keys of 標題 and 內容 at their places.
     * The site then keeps what others have moved since. If missing, it takes the order as it was sent.
     */
    changed_from: v.object({ order: v.array(v.string()) }),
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
  /**
   * Confirms that the change may delete views. The site asks for this by refusing the first request and naming the
   * views.
   */
  delete_stranded_views: v.optional(v.boolean()),
});
export type TableSaveBody = v.InferOutput<typeof tableSaveShape>;

export const tableEndpoints = {
  list: endpoint({ method: 'GET', path: TABLES_PATH, answer: tableListAnswerShape }),
  read: endpoint({ method: 'GET', path: TABLE_PATH, answer: customTableShape }),
  /** Saves either all changes or none. */
  save: endpoint({
    method: 'PATCH',
    path: TABLE_PATH,
    body: tableSaveShape,
    whenLost: 'again',
    answer: 'none',
  }),
};
