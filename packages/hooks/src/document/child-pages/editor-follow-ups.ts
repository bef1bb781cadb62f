import { documentPathOf } from '@velmora/core/document/page-address';
import type { PageMode } from '@velmora/core/document/page-mode';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { Press } from '@velmora/core/web/press/at-press';
import { keepWordsAhead, writeAhead } from '@velmora/core/web/write-ahead';
import type { PageTreeWrites } from '../tree/page-tree-writes';
import type { PageLinkQueueState } from './page-link-queue-store';

export interface EditorFollowUpParts {
  /** Waits until the tree contains the page, but not for ever. Never rejects. */
  waitForRow(id: string): Promise<void>;
  writes: Pick<PageTreeWrites, 'remove'>;
  openPage: {
    selectedId(): string | null;
    selectedPage(): Pick<SidebarPageRow, 'parent_id'> | null;
    select(id: string | null): void;
  };
  links: Pick<PageLinkQueueState, 'parentChanged'>;
  inTree(id: string): boolean;
  /** The mode in which the next page opens. */
  nextMode(): PageMode;
  /** Puts the caret into the title of this page when it opens. */
  focusTitleOf(id: string): void;
}

export interface EditorFollowUps {
  /** Lets the person write at once in the copy that is being made. */
  beforeDuplicate(): void;
  /** `parentId` is the parent of the page that was copied. */
  onDuplicated(copyId: string, parentId: string | null, press: Press): Promise<void>;
  onArchived(): void;
  /**
   * Deletes the page that is open now, even if another one is opened meanwhile. Does nothing if `mayDelete` resolves to
   * false. Rejects if the site refuses.
   */
  onDeleted(mayDelete?: () => Promise<boolean>): Promise<void>;
}

/** What the app does after a page was created, copied, archived or deleted in the open page. */
export function createEditorFollowUps(parts: EditorFollowUpParts): EditorFollowUps {
  const { waitForRow, writes, openPage, links, inTree } = parts;
  const openParentId = () => openPage.selectedPage()?.parent_id ?? null;
  /** A person may be allowed to archive or delete a page whose parent they cannot open. */
  const ifInTree = (id: string | null) => (id !== null && inTree(id) ? id : null);

  return {
    beforeDuplicate() {
      if (parts.nextMode() === 'edit') writeAhead();
    },

    async onDuplicated(copyId, parentId, press) {
      await waitForRow(copyId);
      links.parentChanged(copyId, null, parentId);
      const open = () => {
        keepWordsAhead();
        if (parts.nextMode() === 'edit') parts.focusTitleOf(copyId);
        openPage.select(copyId);
      };
      press.ifStillWaiting(open, { title: '已建立複本', to: documentPathOf({ id: copyId }) });
    },

    onArchived: () => openPage.select(ifInTree(openParentId())),

    async onDeleted(mayDelete) {
      const id = openPage.selectedId();
      if (id === null) return;
      const parentId = openParentId();
      if (mayDelete && !(await mayDelete())) return;
      await writes.remove(id);
      const nextId = ifInTree(parentId);
      if (nextId !== null) links.parentChanged(id, nextId, null);
      // oxlint-disable-next-line velmora/late-move -- the page on the screen no longer exists
      if (openPage.selectedId() === earlyIds.currentId(id)) openPage.select(nextId);
    },
  };
}
