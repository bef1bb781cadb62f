import { fieldIdOf, fieldTokenOf } from './field-layout';

const NEW_FIELD = 'new-field:';

/** The token of a field that the same request creates. It contains the field's position in the list. */
export const newFieldTokenOf = (place: number): string => NEW_FIELD + place;

/** The token of that field once it is saved. Null if it is not in the list. `places` is the list as it was sent. */
export function savedTokenOf(
  token: string,
  fields: readonly { id: number }[],
  places: readonly ({ id: number } | null)[] = fields,
): string | null {
  if (token.startsWith(NEW_FIELD)) {
    const field = places[Number(token.slice(NEW_FIELD.length))];
    return field ? fieldTokenOf(field.id) : null;
  }
  const id = fieldIdOf(token);
  return id === null || fields.some((field) => field.id === id) ? token : null;
}
