import { fieldIdOf, fieldTokenOf } from './field-layout';

const NEW_FIELD = 'new-field:';

/** The token of a field that the same request creates. It contains the field's position in the list that is sent. */
export const newFieldTokenOf = (place: number): string => NEW_FIELD + place;

/** Null for a saved field, 標題 and 內容. */
export const newFieldPlaceOf = (token: string): number | null =>
  token.startsWith(NEW_FIELD) ? Number(token.slice(NEW_FIELD.length)) : null;

/**
 * Converts a token of a request to the stored one, because a new field only gets its id when it is saved. Null if the
 * table has no such field. `fields` are those of the saved table, and `places` the same fields in the order of the
 * request.
 */
export function savedTokenOf(
  token: string,
  fields: readonly { id: number }[],
  places: readonly { id: number }[] = fields,
): string | null {
  const place = newFieldPlaceOf(token);
  if (place !== null) {
    const field = places[place];
    return field ? fieldTokenOf(field.id) : null;
  }
  const id = fieldIdOf(token);
  return id === null || fields.some((field) => field.id === id) ? token : null;
}
