/*
 * Names the page in each message, and offers the lost text for copying if an edit of the body or
 * the title could not be saved.
 */
import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { bodyTextOf } from '@velmora/core/document/body-text';
import { refusalReason } from '@velmora/hooks/document/body/save-failure-words';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/**
 * Returns functions that report lost text and errors of a page that was already closed, whose own messages are no
 * longer visible.
 */
export function useClosedPageToasts(pageTitle: () => string) {
  const toasts = useWorkspaceServices()?.toast;
  const offerLostWords = useLostWordsToast();
  // The title is read when a message is made, so it includes a later rename.
  const name = () => (pageTitle() ? `「${pageTitle()}」` : '無標題的頁面');

  const lost = (what: '內文' | '標題', error: unknown, words: string) =>
    offerLostWords({
      title: `${name()}的${what}有修改沒有存起來`,
      reason: refusalReason(error),
      words,
      copyLabel: `複製${what}`,
    });

  return {
    // Without a body there is no text to offer, so the words are empty.
    onEditsLost: (error: unknown, body: BodyDoc | undefined) =>
      lost('內文', error, body ? bodyTextOf(body) : ''),
    onTitleLost: (error: unknown, title: string) => lost('標題', error, title),
    // Shows nothing where there are no workspace services.
    onActionFailed: (words: string) =>
      void toasts?.show({ title: `對${name()}的操作沒有完成`, description: words, tone: 'warning' }),
  };
}
