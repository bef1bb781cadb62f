import type { DropQuestion, ResolvedDrop } from '@velmora/core/document/tree/page-drop';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TreeDropState {
  question: DropQuestion | null;
  /**
   * Moves the page, unless a question must be asked first. `resolve` reads the place from the current tree. `drop` and
   * `agree` reject if the request fails.
   */
  drop(id: string, resolve: () => ResolvedDrop | null): Promise<void>;
  agree(): Promise<void>;
  refuse(): void;
}

/** Keeps a drop while its question is open. */
export function createTreeDrop(
  send: (id: string, resolved: ResolvedDrop) => Promise<void>,
): StoreApi<TreeDropState> {
  let held: { id: string; resolved: ResolvedDrop; resolve: () => ResolvedDrop | null } | null = null;

  return createStore<TreeDropState>()((set) => {
    function hold(next: typeof held): void {
      held = next;
      set({ question: next?.resolved.asks ?? null });
    }

    return {
      question: null,
      async drop(id, resolve) {
        const resolved = resolve();
        if (resolved?.asks) hold({ id, resolved, resolve });
        else if (resolved) await send(id, resolved);
      },
      async agree() {
        if (!held) return;
        const { id, resolved, resolve } = held;
        hold(null);
        // Others may have sorted the pages since the question was asked, so the place is read again. The answer only
        // applies to the parent that the question was about.
        const now = resolve();
        await send(id, now?.parentId === resolved.parentId ? now : resolved);
      },
      refuse: () => hold(null),
    };
  });
}
