import { isRecord } from '../value/is-record';
import { failureOf, mayHaveBeenDone } from './request-failures';

/** Nobody knows whether the site has done what was asked, so no line may say that it failed. */
export const NO_RESPONSE_WORDS = '沒有收到回應，可能已經完成了。';

/** Words for a write that shows nothing of the site's own. */
export const failedWords = (error: unknown, failed: string, unsure = NO_RESPONSE_WORDS): string =>
  mayHaveBeenDone(error) ? unsure : failed;

/**
 * The one line that a person sees for a failed call: the first field's message, which says more than the
 * answer's own, else the answer's message, else `fallback`. If the site may have done what was asked, the line is
 * `unsure`.
 */
export function errorMessage(error: unknown, fallback: string, unsure = NO_RESPONSE_WORDS): string {
  if (mayHaveBeenDone(error)) return unsure;
  const body = failureOf(error)?.body;
  return firstFieldError(body?.errors) || textOf(body?.message) || fallback;
}

/** The answer's own message, else `fallback`. Unlike `errorMessage` it ignores the messages of single fields. */
export function serverMessage(error: unknown, fallback: string, unsure = NO_RESPONSE_WORDS): string {
  if (mayHaveBeenDone(error)) return unsure;
  return textOf(failureOf(error)?.body?.message) || fallback;
}

/** Like `errorMessage`, where only a 422 carries words meant for people. */
export function readFailureLine(error: unknown, fallback: string, unsure = NO_RESPONSE_WORDS): string {
  const isTold = mayHaveBeenDone(error) || failureOf(error)?.status === 422;
  return isTold ? errorMessage(error, fallback, unsure) : fallback;
}

export function firstFieldError(errors: unknown): string | undefined {
  if (!isRecord(errors)) return undefined;
  const first = Object.values(errors)[0];
  return Array.isArray(first) && typeof first[0] === 'string' ? first[0] : undefined;
}

export interface SortedFieldMessages<Field extends string> {
  fields: Partial<Record<Field, string>>;
  /** What names no field of the form, as the site sent it. */
  rest: Record<string, unknown>;
}

/** Sorts a refusal's `errors` by the form's fields. The key "scopes.0" belongs to the body field "scopes". */
export function sortFieldMessages<Field extends string>(
  errors: unknown,
  fieldOf: (bodyField: string) => Field | null | undefined,
): SortedFieldMessages<Field> {
  const sorted: SortedFieldMessages<Field> = { fields: {}, rest: {} };
  if (!isRecord(errors)) return sorted;

  for (const [key, messages] of Object.entries(errors)) {
    const field = fieldOf(key.split('.')[0] ?? key);
    if (field == null) {
      sorted.rest[key] = messages;
      continue;
    }
    const message = Array.isArray(messages) ? textOf(messages[0]) : undefined;
    if (message) sorted.fields[field] ??= message;
  }
  return sorted;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);
