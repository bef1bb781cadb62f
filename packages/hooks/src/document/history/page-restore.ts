import { isJsonNode, type BodyDoc } from '@velmora/core/document/body-doc';
import { isPageRecordedContent } from '@velmora/core/document/page-recorded-content';
import type { RestoreAnswer, WholeHistoryRecord } from '@velmora/core/history/history-record';
import { textOrNull } from '@velmora/core/text/text-or-null';
import { sendBeforeRestore } from '../../live-body/send-before-restore';
import type { OnRenamed, PageTitleStore } from '../title/page-title-store';

/** The functions of the live body that are needed for restoring a version. */
export interface RestoreBodyCalls {
  flush(): Promise<unknown>;
  cachedCopyWaiting(): boolean;
  showRestoredBody(body: BodyDoc): void;
}

export interface PageRestoreParts {
  pageId: string;
  live: RestoreBodyCalls;
  title: PageTitleStore;
  onRenamed: OnRenamed;
}

export interface PageRestore {
  /** Sends unsaved changes, so that they are in the history. Rejects if the title or the body could not be saved. */
  beforeRestore(): Promise<void>;
  onRestored(answer: RestoreAnswer, record: WholeHistoryRecord): void;
}

const TITLE_UNSENT_BEFORE_RESTORE = '目前的標題還沒存起來，所以沒有還原。請等標題存好之後再試一次。';

const EMPTY_BODY: BodyDoc = { type: 'doc', content: [{ type: 'paragraph' }] };

export function createPageRestore({ pageId, live, title, onRenamed }: PageRestoreParts): PageRestore {
  const { sendWaitingRename, renameIsUnsent, showRestored } = title.getState();
  return {
    async beforeRestore() {
      await sendWaitingRename();
      await sendBeforeRestore(live.flush, live.cachedCopyWaiting);
      if (renameIsUnsent()) throw new Error(TITLE_UNSENT_BEFORE_RESTORE);
    },

    onRestored({ record: written, body, updated_at: editedAt }, { content }) {
      // The page already had this version. Showing it again would remove what a colleague has not saved yet.
      if (!written) return;
      if (body === null || isJsonNode(body)) live.showRestoredBody(body ?? EMPTY_BODY);
      if (!isPageRecordedContent(content)) return;
      showRestored(content.title);
      onRenamed(content.title, pageId, textOrNull(editedAt));
    },
  };
}
