import { dropQuestion, type DropQuestion } from '@velmora/core/document/tree/page-drop';
import { mayTakeChild } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface MovePagePickState {
  /** The id of a page, null for the top level, or undefined while nothing is selected. */
  parentId: string | null | undefined;
  /** The question that must be confirmed before the move. */
  question: DropQuestion | null;
  /** Does nothing for a page that cannot have children. */
  pick(parentId: string | null): void;
  /** Moves the page, unless a question must be asked first. */
  confirm(): void;
  agree(): void;
  dismiss(): void;
}

export interface MovePagePickParts {
  pageId: string;
  pages(): readonly SidebarPageRow[];
  /** The pages that can be selected. Null while they load. */
  pickable(): readonly SidebarPageRow[] | null;
  move(parentId: string | null): void;
}

/** The selection in the dialog 移動文件, and the question before a move that empties permission lists. */
export function createMovePagePick({
  pageId,
  pages,
  pickable,
  move,
}: MovePagePickParts): StoreApi<MovePagePickState> {
  let askedParentId: string | null = null;

  return createStore<MovePagePickState>()((set, get) => ({
    parentId: undefined,
    question: null,

    pick(parentId) {
      if (parentId === null || pickable()?.some((page) => page.id === parentId && mayTakeChild(page)))
        set({ parentId });
    },

    confirm() {
      const { parentId } = get();
      if (parentId === undefined) return;
      const question = dropQuestion(pages(), pageId, parentId);
      if (!question) return move(parentId);
      askedParentId = parentId;
      set({ question });
    },

    agree() {
      if (!get().question) return;
      set({ question: null });
      move(askedParentId);
    },

    dismiss: () => set({ question: null }),
  }));
}
