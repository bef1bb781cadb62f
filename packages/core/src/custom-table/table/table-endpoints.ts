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

/**
 * What a save carries of a table. `fields` is the whole list: a field that it leaves out is deleted, one without an
 * id is new. A 彙總 that reads through a new 關聯 field names it by its place in the list.
 */
export const tablePartShape = v.partial(
  v.object({
    name: v.string(),
    fields: v.array(
      v.looseObject({
        id: v.optional(v.number()),
        name: v.string(),
        type: v.string(),
        rollup_relation_field_index: v.optional(v.number()),
      }),
    ),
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
  save: endpoint({ method: 'PATCH', path: TABLE_PATH, body: tableSaveShape, answer: 'none' }),
};
