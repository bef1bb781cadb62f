import * as v from 'valibot';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { TABLE_PATH } from '../table/table-endpoints';

/** A row to which a 關聯 field can link. */
const linkableRowShape = v.object({
  id: idAsText,
  title: v.nullish(v.string(), ''),
  /** The row is listed, but the person may not link it. */
  disabled: v.nullish(v.boolean(), false),
});
export type LinkableRow = v.InferOutput<typeof linkableRowShape>;

/** A person who can be chosen in a 人員 field of the table. */
const tablePersonShape = v.object({
  id: idAsText,
  name: v.nullish(v.string(), ''),
  email: v.nullish(v.string(), ''),
  avatarUrl: v.nullish(v.string(), null),
});
export type TablePerson = v.InferOutput<typeof tablePersonShape>;

/** The searches for options of 關聯 and 人員 fields. */
export const pickEndpoints = {
  linkableRows: endpoint({
    method: 'GET',
    path: '/custom-data/api/fields/:id/linkable-rows',
    /** `row` is the id of the row that is being edited. */
    query: v.object({ search: lenientOptional(v.string()), row: lenientOptional(v.string()) }),
    answer: v.object({ rows: rowsOf(linkableRowShape), has_more: v.optional(v.boolean(), false) }),
  }),
  tablePeople: endpoint({
    method: 'GET',
    path: `${TABLE_PATH}/people`,
    query: v.object({ q: v.string() }),
    answer: v.object({ data: rowsOf(tablePersonShape) }),
  }),
};
