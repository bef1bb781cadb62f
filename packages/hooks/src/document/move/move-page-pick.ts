import { dropQuestion, type DropQuestion } from '@velmora/core/document/tree/page-drop';
import { mayTakeChild } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface MovePagePickState {
  /** A page's id, null for the top level, or undefined while nothing is picked. */
  parentId: string | null | undefined;
  waiting: DropQuestion | null;
  /** A page that may not take a child is ignored. */
  pick(parentId: string | null): void;
  /** Hands the move on, unless it has a question to ask first. */
  confirm(): void;
  agree(): void;
  dismiss(): void;
}

export interface MovePagePickParts {
  pageId: string;
  pages(): readonly SidebarPageRow[];
  /** The pages that the picker offers, or null while they load. */
  pickable(): readonly SidebarPageRow[] | null;
  move(parentId: string | null): void;
}

/** What the dialog 移動文件 has picked, and the question before a move that empties permission lists. */
export function createMovePagePick({
  pageId,
  pages,
  pickable,
  move,
}: MovePagePickParts): StoreApi<MovePagePickState> {
  let askedFor: string | null = null;

  return createStore<MovePagePickState>()((set, get) => ({
    parentId: undefined,
    waiting: null,

    pick(parentId) {
      if (parentId === null || pickable()?.some((page) => page.id === parentId && mayTakeChild(page)))
        set({ parentId });
    },

    confirm() {
      const { parentId } = get();
      if (parentId === undefined) return;
      const waiting = dropQuestion(pages(), pageId, parentId);
      if (!waiting) return move(parentId);
      askedFor = parentId;
      set({ waiting });
    },

    agree() {
      if (!get().waiting) return;
      set({ waiting: null });
      move(askedFor);
    },

    dismiss: () => set({ waiting: null }),
  }));
}
