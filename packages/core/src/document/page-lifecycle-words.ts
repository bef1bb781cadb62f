/*
 * Holds the texts for duplicating, archiving and deleting a page: the question asked beforehand,
 * with title, message and button, and the line for a failure.
 */
import { shownPageTitle } from './page-title';
import { canManagePage } from './tree/page-rights';
import type { SidebarPageRow } from './tree/page-rows';

export type PageLifecycleAction = 'duplicate' | 'archive' | 'delete';

export const LIFECYCLE_REFUSALS: Record<PageLifecycleAction, string> = {
  duplicate: '無法複製頁面，請再試一次。',
  archive: '無法封存頁面，請再試一次。',
  delete: '無法刪除頁面，請再試一次。',
};

/** The question before one of these actions. */
export function pageLifecycleWords(
  kind: PageLifecycleAction,
  page: Pick<SidebarPageRow, 'title' | 'my_role'>,
) {
  const tree = `「${shownPageTitle(page.title)}」和它的子頁面`;
  // Only the message for deleting uses this. Whoever cannot manage the page is told that only the
  // owner can restore it.
  const wayBack = canManagePage(page) ? '之後可以從那裡還原。' : '只有這份文件的擁有者可以還原。';
  return {
    duplicate: { title: '要複製這個頁面嗎？', message: `${tree}會各複製一份。`, confirm: '複製' },
    archive: {
      title: '要封存這個頁面嗎？',
      message: `${tree}會移到「封存」，之後可以從那裡還原。`,
      confirm: '封存',
    },
    delete: { title: '要刪除這個頁面嗎？', message: `${tree}會移到「已刪除」，${wayBack}`, confirm: '刪除' },
  }[kind];
}
