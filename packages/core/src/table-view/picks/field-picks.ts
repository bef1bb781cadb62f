import { fieldLabelOf, visibleKeysOf, type PickableFields, type PickOption } from './pickable-fields';

/** Shown if no field is picked. */
export const NO_PICK_LABEL = '（無）';

/** A field that a view uses for a purpose, such as the colour of its cards. */
export interface FieldPick {
  /** The field's client key. */
  key: string;
  /** Null for a field that is not saved yet. */
  id: number | null;
}

type Fields = Pick<PickableFields, 'order' | 'drafts'>;
type Types = readonly string[];

export const fieldPickChoices = (list: Fields, types: Types): string[] =>
  visibleKeysOf(list, (type) => types.includes(type));

export const fieldPickOptions = (list: Fields, types: Types): PickOption[] =>
  fieldPickChoices(list, types).map((key) => ({ value: key, label: fieldLabelOf(list.drafts[key]) }));

/** The key of the saved field when the dialog opens. Null if that field can no longer be picked. */
export const seededFieldPick = (list: Fields, types: Types, savedFieldId: number | null): string | null =>
  savedFieldId === null
    ? null
    : (fieldPickChoices(list, types).find((key) => list.drafts[key]?.id === savedFieldId) ?? null);

/**
 * The position in the list of fields. A save refers to the field by it, because the field may be created by the same
 * request.
 */
export function fieldPickIndex(picked: FieldPick | null, { order }: Pick<Fields, 'order'>): number | null {
  const place = picked ? order.indexOf(picked.key) : -1;
  return place < 0 ? null : place;
}
