import { isRecord } from '../value/is-record';
import {
  AssetUploadRefusal,
  failureOf,
  mayHaveBeenDone,
  OfflineError,
  siteMessageOf,
  siteWasAway,
} from './request-failures';

/** Shown if it is unknown whether the site has carried out a request. The person must not be told that it failed. */
export const NO_RESPONSE_WORDS = '沒有收到回應，可能已經完成了。';

/** Shown if the request was not sent, because the device is offline. */
export const OFFLINE_WORDS = '目前離線，連上網路後請再試一次。';

/** The error message for a request whose response has no text for the person. */
export const failedWords = (error: unknown, failed: string, unsure = NO_RESPONSE_WORDS): string =>
  wordsWithoutResponse(error, unsure) ?? failed;

/** Null if the site has refused the request. */
export function wordsWithoutResponse(error: unknown, unsure = NO_RESPONSE_WORDS): string | null {
  if (error instanceof OfflineError) return OFFLINE_WORDS;
  if (error instanceof AssetUploadRefusal) return error.words;
  return mayHaveBeenDone(error) ? unsure : null;
}

/**
 * For a change whose refusal needs no words: null if the site has refused it. `act` tells what the person did and to what,
 * such as 移動「週報」.
 */
export function unansweredLine(error: unknown, act: string): string | null {
  if (mayHaveBeenDone(error)) return `連線中斷，不確定有沒有${act}。`;
  return error instanceof OfflineError || siteWasAway(error) ? `連線中斷，沒有${act}，請再試一次。` : null;
}

/**
 * The error message for a failed request: that of the first field with an error, else the general message of the
 * response, else `fallback`. If the site may have carried out the request, returns `unsure`.
 */
export function errorMessage(error: unknown, fallback: string, unsure = NO_RESPONSE_WORDS): string {
  return (
    wordsWithoutResponse(error, unsure) ??
    (firstFieldError(failureOf(error)?.body?.errors) || siteMessageOf(error) || fallback)
  );
}

/**
 * The general message of the response, else `fallback`. Unlike `errorMessage`, it ignores the errors of single fields.
 */
export function serverMessage(error: unknown, fallback: string, unsure = NO_RESPONSE_WORDS): string {
  return wordsWithoutResponse(error, unsure) ?? (siteMessageOf(error) || fallback);
}

/** For wrong input, and for a build that the site no longer supports. */
const STATUSES_WITH_WORDS = [422, 426];

/** Like `errorMessage`, but only uses the messages that are meant for the person. */
export function messageForPerson(error: unknown, fallback: string, unsure = NO_RESPONSE_WORDS): string {
  const isTold =
    wordsWithoutResponse(error) !== null || STATUSES_WITH_WORDS.includes(failureOf(error)?.status ?? 0);
  return isTold ? errorMessage(error, fallback, unsure) : fallback;
}

export function firstFieldError(errors: unknown): string | undefined {
  if (!isRecord(errors)) return undefined;
  const first = Object.values(errors)[0];
  return Array.isArray(first) && typeof first[0] === 'string' ? first[0] : undefined;
}

export interface SortedFieldMessages<Field extends string> {
  fields: Partial<Record<Field, string>>;
  /** The errors that belong to no field of the form, unchanged. */
  rest: Record<string, unknown>;
}

/** Assigns the `errors` of a response to the fields of a form. The key "scopes.0" belongs to the field "scopes". */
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
