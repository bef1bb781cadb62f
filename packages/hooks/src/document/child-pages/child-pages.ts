import { earlyIds } from '@velmora/core/http/early-ids';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { SlashItem } from '@velmora/editor/content-editor/slash-items';
import type { BackgroundSender } from '../../live-body/background-sender';

export interface ChildPagesOptions {
  pageId: string;
  pages(): readonly Pick<SidebarPageRow, 'id' | 'parent_id' | 'can_trash'>[];
  notify(message: string): void;
  /** Called if an action of the person has failed after the page was closed. */
  onFailedAfterClose(message: string): void;
  /** Opens a new child of this page. `addLink` is called when the site has created it. */
  openNewChild(addLink: (id: string) => void): void;
  deletePage(childId: string): Promise<unknown>;
  restorePage(childId: string): Promise<unknown>;
  backgroundSender: Pick<BackgroundSender, 'sendLater'>;
  /**
   * Holds the caret's place for a link. The returned function adds it there, and returns false if there is no editor or
   * it is read-only.
   */
  holdLinkPlace(): (childId: string) => boolean;
  queueChildBlock(parentId: string, childId: string): void;
}

export interface ChildPages {
  /** Called when the person has removed the last link to a page. Returns whether the page is moved to 已刪除. */
  onRemoved(pageId: string): boolean;
  /** Called when the link to a child that was deleted here is back, for example by an undo. */
  onRestored(pageId: string): void;
  slashItems: readonly SlashItem[];
  open(): void;
  close(): void;
}

/** Creates, deletes and restores child pages when their links in the body of the open page change. */
export function createChildPages(options: ChildPagesOptions): ChildPages {
  const { pageId } = options;
  let isOpen = true;
  /** The children that were deleted here. If one is restored and deleted again at once, the tree does not show it yet. */
  const deletedHere = new Set<string>();
  const tellFailure = (words: string) => (isOpen ? options.notify(words) : options.onFailedAfterClose(words));

  /** The change of the body is sent until it is saved, so the change of the child must be repeated too. */
  function changeChild(childId: string, send: () => Promise<unknown>, done: string, refused: string): void {
    options.backgroundSender.sendLater({
      queueName: `child-page:${childId}`,
      replaceable: true,
      async send() {
        await send();
        options.notify(done);
      },
      onRefused: () => tellFailure(refused),
    });
  }

  function openNewChild(): void {
    const addLink = options.holdLinkPlace();
    options.openNewChild((id) => {
      if (!isOpen || !addLink(id)) options.queueChildBlock(earlyIds.currentId(pageId), id);
    });
  }

  return {
    slashItems: [
      {
        key: 'page',
        title: '新的頁面',
        hint: 'Make a child page and link it',
        icon: 'page',
        keywords: ['subpage', 'child', 'document'],
        run: openNewChild,
      },
    ],

    onRemoved(childId) {
      // The link may lead to an unrelated page, or to a child that belongs to somebody else.
      const child = options.pages().find(({ id }) => id === childId);
      const isOwn = child
        ? child.parent_id === earlyIds.currentId(pageId) && child.can_trash
        : deletedHere.has(childId);
      if (!isOwn) return false;
      deletedHere.add(childId);
      const remove = () => options.deletePage(childId);
      changeChild(childId, remove, '已將子頁面移到已刪除', '子頁面沒有移到已刪除，仍在頁面列表裡。');
      return true;
    },

    onRestored(childId) {
      const restore = () => options.restorePage(childId);
      changeChild(childId, restore, '已還原子頁面', '子頁面無法還原。');
    },

    open() {
      isOpen = true;
    },
    close() {
      isOpen = false;
    },
  };
}
