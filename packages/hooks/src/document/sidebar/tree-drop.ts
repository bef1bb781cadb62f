import type { DropQuestion, ResolvedDrop } from '@velmora/core/document/tree/page-drop';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TreeDropState {
  question: DropQuestion | null;
  /** Sends the move, unless it has a question to ask first. Rejects when the send fails, as `agree` does. */
  drop(id: string, resolved: ResolvedDrop): Promise<void>;
  agree(): Promise<void>;
  refuse(): void;
}

/** Holds a drop while its question is open. */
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
