import * as v from 'valibot';
import { endpoint, idAsText, orAbsent, rowsOf } from '../../http/endpoint';
import { TABLE_PATH } from '../table/table-endpoints';

/** A row that a 關聯 field may link to. */
const linkableRowShape = v.object({
  id: idAsText,
  title: v.nullish(v.string(), ''),
  /** Listed, but the reader may not link it. */
  disabled: v.nullish(v.boolean(), false),
});
export type LinkableRow = v.InferOutput<typeof linkableRowShape>;

/** A person whom a 人員 field of the table may hold. */
const tablePersonShape = v.object({
  id: idAsText,
  name: v.nullish(v.string(), ''),
  email: v.nullish(v.string(), ''),
  avatarUrl: v.nullish(v.string(), null),
});
export type TablePerson = v.InferOutput<typeof tablePersonShape>;

/** What the inputs of a field search. */
export const pickEndpoints = {
  linkableRows: endpoint({
    method: 'GET',
    path: '/custom-data/api/fields/:id/linkable-rows',
    /** `row` is the row whose field is edited. */
    query: v.object({ search: orAbsent(v.string()), row: orAbsent(v.string()) }),
    answer: v.object({ rows: rowsOf(linkableRowShape), has_more: v.optional(v.boolean(), false) }),
  }),
  tablePeople: endpoint({
    method: 'GET',
    path: `${TABLE_PATH}/people`,
    query: v.object({ q: v.string() }),
    answer: v.object({ data: rowsOf(tablePersonShape) }),
  }),
};
