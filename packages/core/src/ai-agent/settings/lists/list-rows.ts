import * as v from 'valibot';
import { idAsText, rowsOf } from '../../../http/endpoint';
import type { PermissionFields } from '../../../permission/permission-answer';
import { templateNumbersShape, templateSourceShape } from '../../../template/template-records';

const projectShape = v.object({ id: idAsText, name: v.string() });

/** The person's projects. The list has a group for each. */
export const projectsShape = v.optional(rowsOf(projectShape), () => []);

/** A boolean that is false if the site does not send it. */
export const flag = v.fallback(v.boolean(), false);

/** The fields that the rows of all three settings lists have. */
export const listRowEntries = {
  id: idAsText,
  can_edit: flag,
  can_delete: flag,
  /** The address of the row's Grant List. Null for people who may not read it. */
  permissions: v.nullish(v.string(), null),
  project: v.nullish(projectShape, null),
  /** Whether the person is a member of the row's project. */
  reader_is_member: flag,
  is_mine: flag,
};

/** The fields of rows that can be shared as a template and made from one. */
export const templateRowEntries = {
  shared_as_template: flag,
  /** Whether the person may change `shared_as_template`. Only the owner may. */
  can_share: flag,
  /** The template from which the row was made. */
  template_source: v.fallback(v.nullable(templateSourceShape), null),
  /** How often the row was used as a template, and how it was rated. Null if it is not shared as one. */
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

/**
 * Whether a save changes the owner or the place. The row must then be read again, because the person may no longer have
 * access.
 */
export function changesAccess({ owner_id, place }: PermissionFields): boolean {
  return owner_id !== undefined || place !== undefined;
}
