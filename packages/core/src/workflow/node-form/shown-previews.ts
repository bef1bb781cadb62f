import { ownValue } from '../../own-value';
import { holdsExpression } from './expression/expression-value';
import { fieldValueAt, placeOf } from './field-places';
import type { NodePreview } from './node-form-requests';
import type { NodeField } from './node-type';

export interface ShownPreviews {
  /** What each field comes out as, by its key. */
  values: Record<string, unknown>;
  /** Why it cannot be worked out. */
  errors: Record<string, string>;
}

/**
 * The site's answer as the fields show it. It is read where each field is read, and only for fields that still hold an
 * Expression: the answer may be older than the last key.
 */
export function shownPreviews(
  fields: readonly NodeField[],
  held: Readonly<Record<string, unknown>>,
  { values, errors }: NodePreview,
): ShownPreviews {
  const shown = fields.flatMap((field) => {
    const place = placeOf(fields, held, field);
    if (!holdsExpression(fieldValueAt(place, held, field))) return [];
    const error = ownValue(errors, place?.key ?? field.key);
    return [{ key: field.key, value: fieldValueAt(place, values, field), error }];
  });
  return {
    values: Object.fromEntries(shown.map(({ key, value }) => [key, value])),
    errors: Object.fromEntries(shown.flatMap(({ key, error }) => (error ? [[key, error]] : []))),
  };
}
