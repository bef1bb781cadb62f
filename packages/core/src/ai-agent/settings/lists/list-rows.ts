import * as v from 'valibot';
import { idAsText, rowsOf } from '../../../http/endpoint';
import type { PermissionFields } from '../../../permission/permission-answer';
import { templateNumbersShape, templateSourceShape } from '../../../template/template-records';

const projectShape = v.object({ id: idAsText, name: v.string() });

/** The reader's projects, which head the groups of a list. */
export const projectsShape = v.optional(rowsOf(projectShape), () => []);

/** A flag that counts as off unless the site says otherwise. */
export const flagShape = v.fallback(v.boolean(), false);

/** What a row of each of the three lists holds. */
export const listRowEntries = {
  id: idAsText,
  can_edit: flagShape,
  can_delete: flagShape,
  /** The address of the row's Grant List. Only a reader who may read the list gets one. */
  permissions: v.nullish(v.string(), null),
  project: v.nullish(projectShape, null),
  reader_is_member: flagShape,
  is_mine: flagShape,
};

/** What a row adds that can be shared as a template and made from one. */
export const templateRowEntries = {
  shared_as_template: flagShape,
  /** Only the owner may turn `shared_as_template`. */
  can_share: flagShape,
  template_source: v.fallback(v.nullable(templateSourceShape), null),
  template_numbers: v.fallback(v.nullable(templateNumbersShape), null),
};

export function withSavedRow<Row extends { id: string }>(
  rows: readonly Row[],
  row: Row,
  order: (one: Row, other: Row) => number,
): Row[] {
  const isListed = rows.some(({ id }) => id === row.id);
  return (isListed ? rows.map((each) => (each.id === row.id ? row : each)) : [...rows, row]).sort(order);
}

export function withoutRow<Row extends { id: string }>(rows: readonly Row[], id: string): Row[] {
  return rows.filter((row) => row.id !== id);
}

export function byName(one: { name: string }, other: { name: string }): number {
  return one.name.localeCompare(other.name, 'zh-TW');
}

/** After a hand-over or a move, only a fresh read tells whether the reader still reaches the row. */
export function changesWhoReaches({ owner_id, place }: PermissionFields): boolean {
  return owner_id !== undefined || place !== undefined;
}
