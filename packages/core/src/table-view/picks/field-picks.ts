import { fieldLabelOf, visibleKeysOf, type PickableFields, type PickOption } from './pickable-fields';

/** The words of a pick that names nothing. */
export const NO_PICK_LABEL = '（無）';

/** The one field that a view uses for a purpose, such as the colour of its cards. */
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

/** The key on which a box opens. None once the saved field is no choice any more. */
export const seededFieldPick = (list: Fields, types: Types, savedFieldId: number | null): string | null =>
  savedFieldId === null
    ? null
    : (fieldPickChoices(list, types).find((key) => list.drafts[key]?.id === savedFieldId) ?? null);

export const fieldPickAfterListChange = (
  picked: FieldPick | null,
  list: Fields,
  types: Types,
): FieldPick | null => (picked && fieldPickChoices(list, types).includes(picked.key) ? picked : null);

/** The place in the whole field list, by which a save names the field: it may be saved with the same request. */
export function fieldPickIndex(picked: FieldPick | null, { order }: Pick<Fields, 'order'>): number | null {
  const place = picked ? order.indexOf(picked.key) : -1;
  return place < 0 ? null : place;
}
