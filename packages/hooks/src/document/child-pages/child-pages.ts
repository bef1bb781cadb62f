import { failedWords } from '@velmora/core/http/failure-lines';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { atPress } from '@velmora/core/web/press/at-press';
import type { Press } from '@velmora/core/web/press/presses';
import type { SlashItem } from '@velmora/editor/content-editor/slash-items';

export interface ChildPagesOptions {
  pageId: string;
  pages(): readonly Pick<SidebarPageRow, 'id' | 'parent_id' | 'can_trash'>[];
  notify(message: string): void;
  /** Makes a child of this page at the site. */
  createPage(): Promise<{ id: string }>;
  /** Puts a block at the caret. Returns false when there is no editor that takes edits. */
  insertPageLink(childId: string, press: Press): boolean;
  queueChildBlock(parentId: string, childId: string): void;
  onCreated(childId: string, press: Press): void;
  onDeleted(childId: string): void;
  onRestored(childId: string): void;
}

export interface ChildPages {
  /** The person removed the last link to a page. Returns whether that sent the page to 已刪除. */
  onRemoved(pageId: string): boolean;
  /** The block of a child that was deleted from here is back, as after an undo. */
  onRestored(pageId: string): void;
  slashItems: readonly SlashItem[];
  open(): void;
  close(): void;
}

export const NO_SLASH_ITEMS: readonly SlashItem[] = [];

/** What an open page's body does to its child pages: it makes them, deletes them and brings them back. */
export function createChildPages(options: ChildPagesOptions): ChildPages {
  const { pageId } = options;
  let isOpen = true;

  async function makeChild(): Promise<void> {
    const press = atPress();
    let id: string;
    try {
      ({ id } = await options.createPage());
    } catch (error) {
      console.error('[document] the child page could not be made:', error);
      if (isOpen) options.notify(failedWords(error, '建立失敗'));
      return;
    }
    if (!isOpen || !options.insertPageLink(id, press)) options.queueChildBlock(pageId, id);
    options.onCreated(id, press);
  }

  return {
    slashItems: [
      {
        key: 'page',
        title: '新的頁面',
        hint: 'Make a child page and link it',
        icon: 'page',
        keywords: ['subpage', 'child', 'document'],
        run: () => void makeChild(),
      },
    ],

    onRemoved(childId) {
      // A block may also link an unrelated page, or a child that somebody else owns.
      const child = options.pages().find(({ id }) => id === childId);
      if (child?.parent_id !== pageId || !child.can_trash) return false;
      options.notify('已將子頁面移到已刪除');
      options.onDeleted(childId);
      return true;
    },

    onRestored(childId) {
      options.notify('已還原子頁面');
      options.onRestored(childId);
    },

    open() {
      isOpen = true;
    },
    close() {
      isOpen = false;
    },
  };
}
