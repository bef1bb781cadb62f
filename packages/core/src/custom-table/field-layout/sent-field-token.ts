import { fieldIdOf, fieldTokenOf } from './field-layout';

const NEW_FIELD = 'new-field:';

/** The token of a field that the same request creates. It contains the field's position in the list that is sent. */
export const newFieldTokenOf = (place: number): string => NEW_FIELD + place;

/**
 * Returns the token under which a sent one is stored: a new field has an id by then. Null if the table has no such
 * field. `fields` are those of the saved table. `places` are the same fields in the order of the request, with null for
 * one that was deleted meanwhile.
 */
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
