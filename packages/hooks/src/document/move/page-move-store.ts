import { movePage } from '@velmora/core/document/page-requests';
import { LAST_POSITION } from '@velmora/core/document/tree/page-drop';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Null is the top level. */
type ParentId = string | null;

export interface PageMoveStoreParts {
  http: HttpClient;
  pageId: string;
  /** The parent in the current row of the page. */
  rowParentId(): ParentId;
  dialogOpen(): boolean;
  flash(message: string): void;
  /** Unlike `flash`, this also works after the person has left the page. */
  sayFailure(message: string): void;
  closeDialog(): void;
  onMoved(id: string, oldParentId: ParentId, newParentId: ParentId): void;
}

export interface PageMoveState {
  moveBusy: boolean;
  moveError: string | null;
  resetError(): void;
  followRow(rowParent: ParentId): void;
  /** Moves the page to the end of the children of `parentId`. Never rejects. */
  movePageTo(parentId: ParentId): Promise<void>;
}

export function createPageMoveStore(parts: PageMoveStoreParts): StoreApi<PageMoveState> {
  const { http, pageId, rowParentId, dialogOpen, flash, sayFailure, closeDialog, onMoved } = parts;
  /** The former parents of the page, which its row may still contain until the sync. */
  const parentsLeft = new Set<ParentId>();
  let newestParent: ParentId = null;

  function followRow(rowParent: ParentId): void {
    if (!parentsLeft.has(rowParent)) parentsLeft.clear();
  }

  function parentNow(): ParentId {
    const rowParent = rowParentId();
    followRow(rowParent);
    return parentsLeft.has(rowParent) ? newestParent : rowParent;
  }

  return createStore<PageMoveState>()((set, get) => ({
    moveBusy: false,
    moveError: null,
    resetError: () => set({ moveError: null }),
    followRow,

    async movePageTo(parentId) {
      if (get().moveBusy) return;
      const oldParentId = parentNow();
      set({ moveBusy: true, moveError: null });
      try {
        await movePage(http, pageId, parentId, LAST_POSITION);
      } catch (error) {
        const words = errorMessage(error, '移動失敗，請再試一次。');
        set({ moveBusy: false, moveError: dialogOpen() ? words : null });
        if (!dialogOpen()) sayFailure(words);
        return;
      }
      set({ moveBusy: false });
      parentsLeft.add(oldParentId);
      parentsLeft.delete(parentId);
      newestParent = parentId;
      // If the sync was faster than the response, the row will not change again.
      if (rowParentId() === parentId) followRow(parentId);
      closeDialog();
      onMoved(earlyIds.currentId(pageId), oldParentId, parentId);
      flash('已移動');
    },
  }));
}
