import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { PageTreeWrites } from '../tree/page-tree-writes';
import type { PageLinkQueueState } from './page-link-queue-store';

export interface EditorFollowUpParts {
  /** Waits, for a while, until the tree holds the page. Never rejects. */
  waitForRow(id: string): Promise<void>;
  writes: Pick<PageTreeWrites, 'remove' | 'restore'>;
  openPage: {
    selectedId(): string | null;
    selectedPage(): Pick<SidebarPageRow, 'parent_id'> | null;
    select(id: string | null): void;
  };
  links: Pick<PageLinkQueueState, 'parentChanged'>;
  /** Opens a new page in 編輯, with the focus in its title. */
  openCreated(id: string): void;
  inTree(id: string): boolean;
}

export interface EditorFollowUps {
  onChildCreated(id: string): Promise<void>;
  onChildDeleted(id: string): Promise<void>;
  onChildRestored(id: string): Promise<void>;
  /** `id` is the copy of the open page. */
  onDuplicated(id: string): Promise<void>;
  onArchived(): void;
  /**
   * Deletes the page that is open now, if `mayGo` resolves to true, even when another is open by then. It alone
   * rejects when the site refuses.
   */
  onDeleted(mayGo?: () => Promise<boolean>): Promise<void>;
}

/** What the app does after an event of the open page. Whoever has opened another page meanwhile stays there. */
export function createEditorFollowUps(parts: EditorFollowUpParts): EditorFollowUps {
  const { waitForRow, writes, openPage, links, openCreated, inTree } = parts;
  const openParentId = () => openPage.selectedPage()?.parent_id ?? null;

  return {
    async onChildCreated(id) {
      const from = openPage.selectedId();
      await waitForRow(id);
      if (openPage.selectedId() === from) openCreated(id);
    },

    // A refusal is no error here: a colleague may have deleted or restored the child already.
    onChildDeleted: (id) => writes.remove(id).catch(() => {}),
    onChildRestored: (id) => writes.restore(id).catch(() => {}),

    async onDuplicated(id) {
      const from = openPage.selectedId();
      const parentId = openParentId();
      await waitForRow(id);
      links.parentChanged(id, null, parentId);
      if (openPage.selectedId() === from) openPage.select(id);
    },

    onArchived: () => openPage.select(openParentId()),

    async onDeleted(mayGo) {
      const id = openPage.selectedId();
      if (id === null) return;
      const parentId = openParentId();
      if (mayGo && !(await mayGo())) return;
      await writes.remove(id);
      // A holder of 刪除 may delete a page whose parent they cannot open.
      const nextId = parentId !== null && inTree(parentId) ? parentId : null;
      if (nextId !== null) links.parentChanged(id, nextId, null);
      if (openPage.selectedId() === id) openPage.select(nextId);
    },
  };
}
