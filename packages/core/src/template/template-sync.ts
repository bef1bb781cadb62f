import type { TemplateSource } from './template-records';

export const TEMPLATE_SYNC_FAILED = '同步失敗，請再試一次。';
export const TEMPLATE_SYNC_OVER_UNSAVED = '表單裡還沒儲存的改動也會被換掉。';

/** The state of the 同步 button; with "none" it is not drawn. */
export function templateSyncState(
  { is_shared, is_synced }: Pick<TemplateSource, 'is_shared' | 'is_synced'>,
  mayEdit: boolean,
): 'none' | 'synced' | 'ready' {
  if (!mayEdit || !is_shared || is_synced === undefined) return 'none';
  return is_synced ? 'synced' : 'ready';
}

export const templateSyncQuestion = (question: string, dirty: boolean) =>
  dirty ? question + TEMPLATE_SYNC_OVER_UNSAVED : question;
