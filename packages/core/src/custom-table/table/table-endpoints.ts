import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';
import { permissionFieldsShape, type WithPermissionFields } from '../../permission/permission-answer';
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
});
export type SentField = v.InferOutput<typeof sentFieldShape>;

/**
 * The changes of a table. A field without an id is new. The list is always complete: a saved field that is missing is
 * deleted, with its values.
 */
export const tablePartShape = v.partial(
  v.object({
    name: v.string(),
    fields: v.array(sentFieldShape),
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
  /**
   * Confirms that the change may delete views. The site asks for this by refusing the first request and naming the
   * views.
   */
  delete_stranded_views: v.optional(v.boolean()),
});
export type TableSaveBody = WithPermissionFields<v.InferOutput<typeof tableSaveShape>>;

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
