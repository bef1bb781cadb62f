import { isRecord } from '../value/is-record';

/** One comparable value of a draft's fields. The order of a list counts, that of a record's keys does not. */
export function shapeOf(parts: object): string {
  return JSON.stringify(parts, (_key, value: unknown) =>
    isRecord(value) && !Array.isArray(value)
      ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
      : value,
  );
}

export function isUnsaved(form: { readonly: boolean; savedShape: string; shape: string }): boolean {
  return !form.readonly && form.shape !== form.savedShape;
}
