import type { BodyDoc } from '@velmora/core/document/body-doc';
import { bodyTextOf } from '@velmora/core/document/body-text';
import { shownPageTitle } from '@velmora/core/document/page-title';
import type { Toast } from '@velmora/core/workspace/toast';
import { refusalReason } from '@velmora/hooks/document/body/save-failure-words';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/** Tells what went wrong for a page after it closed, when its own notice and save line are gone. */
export function useClosedPageToasts(pageTitle: () => string) {
  const toasts = useWorkspaceServices()?.toast;
  const clipboard = useClipboard();
  const name = () => `「${shownPageTitle(pageTitle())}」`;
  const warn = (toast: Toast) => void toasts?.show({ ...toast, tone: 'warning' });

  /** The toast is the last place that holds the words, so it stays until they are copied or it is closed. */
  function offerLostWords(what: '內文' | '標題', error: unknown, words: string): void {
    async function copy(): Promise<void> {
      if (!(await clipboard.writeText(words))) offerLostWords(what, error, words);
    }
    warn({
      title: `${name()}的${what}有修改沒有存起來`,
      description: refusalReason(error),
      action: words ? { label: `複製${what}`, run: () => void copy() } : undefined,
      persistent: true,
    });
  }

  return {
    onEditsLost: (error: unknown, body: BodyDoc | undefined) =>
      offerLostWords('內文', error, body ? bodyTextOf(body) : ''),
    onTitleLost: (error: unknown, title: string) => offerLostWords('標題', error, title),
    onActionFailed: (words: string) => warn({ title: `對${name()}的操作沒有完成`, description: words }),
  };
}
