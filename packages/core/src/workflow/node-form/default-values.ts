import type { NodeField } from './node-type';

/**
 * The values of a new node, row or group. A field without a default gets no value, so that rules treat it as not set.
 */
export function defaultValues(fields: readonly NodeField[]): Record<string, unknown> {
  return Object.fromEntries(
    fields.flatMap((field) => ((field.default ?? null) === null ? [] : [[field.key, field.default]])),
  );
}
