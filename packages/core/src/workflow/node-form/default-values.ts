import type { NodeField } from './node-type';

/** What a new node, row or group holds. A field without a default holds nothing, so that rules read it as unset. */
export function defaultValues(fields: readonly NodeField[]): Record<string, unknown> {
  return Object.fromEntries(
    fields.flatMap((field) => ((field.default ?? null) === null ? [] : [[field.key, field.default]])),
  );
}
