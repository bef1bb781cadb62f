/*
 * Decides the state of the 同步 button and builds the question asked before synchronising.
 */
import type { TemplateSource } from './template-records';

export const TEMPLATE_SYNC_FAILED = '同步失敗，請再試一次。';
const TEMPLATE_SYNC_OVER_UNSAVED = '表單裡還沒儲存的改動也會被換掉。';

/** The state of the button 同步. With "none", it is hidden. */
export function templateSyncState(
  { is_shared, is_synced }: Pick<TemplateSource, 'is_shared' | 'is_synced'>,
  mayEdit: boolean,
): 'none' | 'synced' | 'ready' {
  // A missing `is_synced` hides the button, while false gives "ready".
  if (!mayEdit || !is_shared || is_synced === undefined) return 'none';
  return is_synced ? 'synced' : 'ready';
}

/**
 * The warning is appended without a space.
 */
export const templateSyncQuestion = (question: string, dirty: boolean) =>
  dirty ? question + TEMPLATE_SYNC_OVER_UNSAVED : question;
