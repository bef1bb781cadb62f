import { fieldIdOf, fieldTokenOf } from './field-layout';

const NEW_FIELD = 'new-field:';

/** Names a field that the same save makes, by its place in the sent list of fields. */
export const newFieldTokenOf = (place: number): string => NEW_FIELD + place;

/** The token of the saved field. Null for one that the list does not hold. `places` is the list as it was sent. */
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
