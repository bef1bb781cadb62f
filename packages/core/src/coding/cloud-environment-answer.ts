import { isRetryable } from '../http/is-retryable';
import { wordsWithoutResponse } from '../http/failure-lines';
import { failureOf } from '../http/request-failures';
import { knownValueOf } from '../value/known-value-of';
import { REASON_WORDS } from './local-folder-words';
import {
  LOCAL_FOLDER_REASONS,
  type LocalFolderReason,
  type LocalFolderRefusal,
} from '../platform/local-folder-answer';

/**
 * Reasons that a 422 of the site never has. They come from a folder on a computer, from another status or from the page
 * itself.
 */
export const REASONS_NEVER_FROM_SITE: readonly LocalFolderReason[] = [
  'not_a_picked_folder',
  'git_missing',
  'wsl_share_folder',
  'unreachable_name',
  'environment_starting',
  'environment_unavailable',
  'no_sandbox',
  'needs_connection',
  'no_response',
  'changes_differ',
];

/** The reasons that a 422 of the site may have. */
export const SITE_REASONS = LOCAL_FOLDER_REASONS.filter(
  (reason) => !REASONS_NEVER_FROM_SITE.includes(reason),
);

const SANDBOX_REASONS = ['environment_unavailable', 'no_sandbox'] as const;

export const NEEDS_CONNECTION_ANSWER: LocalFolderRefusal = { ok: false, reason: 'needs_connection' };
export const GIT_FAILED_ANSWER: LocalFolderRefusal = { ok: false, reason: 'git_failed' };

/** Converts a failed request to a sandbox into a refusal. */
export function refusalOf(error: unknown): LocalFolderRefusal {
  const failure = failureOf(error);
  const { reason, message, size, most } = failure?.body ?? {};
  const words = typeof message === 'string' && { message };

  if (failure?.status === 422) {
    return {
      ok: false,
      reason: knownValueOf(reason, SITE_REASONS) ?? 'git_failed',
      ...words,
      ...(typeof size === 'number' && { size }),
      ...(typeof most === 'number' && { most }),
    };
  }
  const sandboxReason = failure?.status === 409 && knownValueOf(reason, SANDBOX_REASONS);
  return sandboxReason ? { ok: false, reason: sandboxReason, ...words } : GIT_FAILED_ANSWER;
}

/** Like `refusalOf`, for a read. If the site could not be reached, the read only has to be repeated. */
export const refusalOfRead = (error: unknown): LocalFolderRefusal =>
  isRetryable(error) && failureOf(error)?.status !== 500 ? NEEDS_CONNECTION_ANSWER : refusalOf(error);

/**
 * Like `refusalOf`, for a request that changes the folder. Without a response, the words tell whether the change may
 * have been made.
 */
export function refusalOfStep(error: unknown): LocalFolderRefusal {
  const message = wordsWithoutResponse(error, REASON_WORDS.no_response);
  return message === null ? refusalOf(error) : { ok: false, reason: 'no_response', message };
}
