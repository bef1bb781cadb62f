import { ownValue } from '../../value/own-value';
import { fieldValueAt, placeOf } from './field-places';
import type { NodePreview } from './node-form-requests';
import type { NodeField } from './node-type';
import { previewOf } from './preview-of';

export interface ShownPreviews {
  /** The result of each field, by its key. */
  values: Record<string, unknown>;
  /** By the key of a field, why its expression cannot be calculated. */
  errors: Record<string, string>;
}

/**
 * The site's results for the fields. Only fields that still contain an expression are included, because the response
 * may be older than the last edit.
 */
export function shownPreviews(
  fields: readonly NodeField[],
  held: Readonly<Record<string, unknown>>,
  { values, errors }: NodePreview,
): ShownPreviews {
  const shown = fields.map((field) => {
    const place = placeOf(fields, held, field);
    const value = fieldValueAt(place, held, field);
    const showing = (workedOut: unknown) => previewOf(field, value, workedOut);
    return {
      key: field.key,
      value: showing(fieldValueAt(place, values, field)),
      error: showing(ownValue(errors, place?.key ?? field.key)),
    };
  });
  const byKey = (entries: [string, unknown][]) =>
    Object.fromEntries(entries.filter(([, shows]) => shows !== undefined));
  return {
    values: byKey(shown.map(({ key, value }) => [key, value])),
    errors: byKey(shown.map(({ key, error }) => [key, error])) as Record<string, string>,
  };
}
