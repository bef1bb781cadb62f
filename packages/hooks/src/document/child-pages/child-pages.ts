import { failedWords } from '@velmora/core/http/failure-lines';
import { failureOf } from '@velmora/core/http/request-failures';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { atPress } from '@velmora/core/web/press/at-press';
import type { Press } from '@velmora/core/web/press/presses';
import type { SlashItem } from '@velmora/editor/content-editor/slash-items';
import type { OwedSends } from '../../live-body/owed-sends';

export interface ChildPagesOptions {
  pageId: string;
  pages(): readonly Pick<SidebarPageRow, 'id' | 'parent_id' | 'can_trash'>[];
  notify(message: string): void;
  /** The page has closed, and what its person asked for did not happen. */
  onFailedAfterClose(message: string): void;
  /** Makes a child of this page at the site. */
  createPage(): Promise<{ id: string }>;
  deletePage(childId: string): Promise<unknown>;
  restorePage(childId: string): Promise<unknown>;
  owedSends: Pick<OwedSends, 'owe'>;
  /** Puts a block at the caret. Returns false when there is no editor that takes edits. */
  insertPageLink(childId: string, press: Press): boolean;
  queueChildBlock(parentId: string, childId: string): void;
  onCreated(childId: string, press: Press): void;
}

export interface ChildPages {
  /** The person removed the last link to a page. Returns whether the page goes to 已刪除 with it. */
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
  const tellFailure = (words: string) => (isOpen ? options.notify(words) : options.onFailedAfterClose(words));

  /** The body's own change is sent until the site has it, and so the child must follow it. */
  function bringInStep(childId: string, send: () => Promise<unknown>, done: string, refused: string): void {
    options.owedSends.owe({
      lane: `child-page:${childId}`,
      replaceable: true,
      async send() {
        await send();
        options.notify(done);
      },
      onRefused: () => tellFailure(refused),
    });
  }

  async function makeChild(): Promise<void> {
    const press = atPress();
    let id: string;
    try {
      ({ id } = await options.createPage());
    } catch (error) {
      console.error('[document] the child page could not be made:', error);
      tellFailure(failedWords(error, '建立失敗'));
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
      const deleteOnce = () => options.deletePage(childId).catch(unlessGone);
      bringInStep(childId, deleteOnce, '已將子頁面移到已刪除', '子頁面沒有移到已刪除，仍在頁面列表裡。');
      return true;
    },

    onRestored(childId) {
      const restore = () => options.restorePage(childId);
      bringInStep(childId, restore, '已還原子頁面', '子頁面無法還原。');
    },

    open() {
      isOpen = true;
    },
    close() {
      isOpen = false;
    },
  };
}

/** A colleague may have deleted the child already, or an earlier try whose response was lost. */
function unlessGone(error: unknown): void {
  if (failureOf(error)?.status !== 404) throw error;
}
