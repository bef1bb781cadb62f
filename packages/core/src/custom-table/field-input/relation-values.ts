import { isPlainRecord } from '../../value/is-plain-record';
import type { CustomTableField } from '../field/custom-table-field';
import { linkIsFilled, type FieldRelationValue, type LinkedRow } from '../field/relation-value';

type RelationField = Pick<CustomTableField, 'is_multiple'>;

/** The titles of rows by their id, for values that contain only ids. */
export type KnownPicks = ReadonlyMap<string, string>;
const NO_KNOWN_PICKS: KnownPicks = new Map();

/** Accepts every form of the value: that of the site, a row, the id of a row, or a list of rows or ids. */
export function relationValueOf(value: unknown, known: KnownPicks = NO_KNOWN_PICKS): FieldRelationValue {
  const { rows, unseen }: Record<string, unknown> = isPlainRecord(value) ? value : {};
  const links: unknown[] = Array.isArray(rows) ? rows : [value].flat();
  return {
    rows: links.filter(linkIsFilled).map((link) => linkedRowOf(link as string | LinkedRow, known)),
    unseen: typeof unseen === 'number' ? Math.max(0, unseen) : 0,
  };
}

export const relationPickedIds = ({ rows }: FieldRelationValue): string[] => rows.map(({ id }) => id);

/** The value for a save: only the ids. The site keeps the linked rows that the person may not see. */
export const relationSentIds = relationPickedIds;

/**
 * A field with a single link is locked if it links to a row that the person may not see, because choosing another would
 * remove that link.
 */
export const relationIsLocked = ({ is_multiple }: RelationField, { unseen }: FieldRelationValue): boolean =>
  !is_multiple && unseen > 0;

export function relationAfterPick(
  { is_multiple }: RelationField,
  { rows, unseen }: FieldRelationValue,
  { id, title }: LinkedRow,
): FieldRelationValue {
  const others = is_multiple ? rows.filter((row) => row.id !== id) : [];
  return { rows: [...others, { id, title }], unseen };
}

export const relationAfterRemove = (
  { rows, unseen }: FieldRelationValue,
  id: string,
): FieldRelationValue => ({
  rows: rows.filter((row) => row.id !== id),
  unseen,
});

export const relationAfterMove = (
  { rows, unseen }: FieldRelationValue,
  ids: readonly string[],
): FieldRelationValue => ({
  rows: rows.toSorted((one, other) => ids.indexOf(one.id) - ids.indexOf(other.id)),
  unseen,
});

function linkedRowOf(link: string | LinkedRow, known: KnownPicks): LinkedRow {
  const { id, title } = typeof link === 'string' ? { id: link, title: null } : link;
  return { id, title: typeof title === 'string' ? title : (known.get(id) ?? null) };
}
