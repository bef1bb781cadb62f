import { isRecord } from '../value/is-record';

/** A text for comparing two drafts. The order of a list matters, but not the order of keys. */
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
