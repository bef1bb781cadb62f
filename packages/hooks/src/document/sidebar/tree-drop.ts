import type { DropQuestion, ResolvedDrop } from '@velmora/core/document/tree/page-drop';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TreeDropState {
  question: DropQuestion | null;
  /** Moves the page, unless a question must be asked first. `drop` and `agree` reject if the request fails. */
  drop(id: string, resolved: ResolvedDrop): Promise<void>;
  agree(): Promise<void>;
  refuse(): void;
}

/** Keeps a drop while its question is open. */
export function createTreeDrop(
  send: (id: string, resolved: ResolvedDrop) => Promise<void>,
): StoreApi<TreeDropState> {
  let held: { id: string; resolved: ResolvedDrop } | null = null;

  return createStore<TreeDropState>()((set) => {
    function hold(next: typeof held): void {
      held = next;
      set({ question: next?.resolved.asks ?? null });
    }

    return {
      question: null,
      async drop(id, resolved) {
        if (resolved.asks) hold({ id, resolved });
        else await send(id, resolved);
      },
      async agree() {
        const agreed = held;
        hold(null);
        if (agreed) await send(agreed.id, agreed.resolved);
      },
      refuse: () => hold(null),
    };
  });
}
