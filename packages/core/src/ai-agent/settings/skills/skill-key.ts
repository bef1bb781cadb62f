import { firstFieldError } from '../../../http/failure-lines';
import { failureOf } from '../../../http/request-failures';
import { isRecord } from '../../../value/is-record';

export const SKILL_KEY_MAX_LENGTH = 50;

const KEY_PATTERN = /^[a-z0-9][a-z0-9_-]*$/;

/** Checks a key by the site's rule before the request. Returns an empty text if the key is valid. */
export function skillKeyError(key: string): string {
  if (key === '') return '請填寫代號。';
  if (key.length > SKILL_KEY_MAX_LENGTH) return `代號最多 ${SKILL_KEY_MAX_LENGTH} 個字。`;
  return KEY_PATTERN.test(key) ? '' : '代號只能用小寫英文、數字、- 和 _，而且要以英文或數字開頭。';
}

/**
 * Separates the site's error about the key from its other errors. Null if the failure is not about the key.
 * `otherError` is empty if there is no other error.
 */
export function skillKeyRefusal(error: unknown): { keyError: string; otherError: string } | null {
  const failure = failureOf(error);
  const errors = failure?.body?.errors;
  if (failure?.status !== 422 || !isRecord(errors)) return null;
  const { key, ...others } = errors;
  const keyError = firstFieldError({ key });
  return keyError ? { keyError, otherError: firstFieldError(others) ?? '' } : null;
}
