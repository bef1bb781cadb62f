import { createLatestGate } from '@velmora/core/async/latest-gate';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** What the question says of the delete's effects. */
export type DeleteLine = { state: 'reading' | 'failed' } | { state: 'read'; text: string };

export interface DeleteQuestionState {
  asking: boolean;
  line: DeleteLine;
  /** 刪除 was pressed in this opening of the question. */
  pressed: boolean;
  ask(): void;
  cancel(): void;
  /** Returns whether to delete now: once in each opening, and only after the line could be read. */
  press(): boolean;
}

export type DeleteQuestion = StoreApi<DeleteQuestionState>;

/** A question before a delete, which first reads what the delete takes along. */
export function createDeleteQuestion(readLine: () => Promise<string>): DeleteQuestion {
  const openings = createLatestGate();

  return createStore<DeleteQuestionState>((set, get) => ({
    asking: false,
    line: { state: 'reading' },
    pressed: false,

    ask() {
      const isNewest = openings.begin();
      const put = (line: DeleteLine) => {
        if (isNewest()) set({ line });
      };
      set({ asking: true, line: { state: 'reading' }, pressed: false });
      readLine().then(
        (text) => put({ state: 'read', text }),
        () => put({ state: 'failed' }),
      );
    },

    cancel() {
      openings.begin();
      set({ asking: false });
    },

    press() {
      const { line, pressed } = get();
      if (line.state !== 'read' || pressed) return false;
      set({ pressed: true });
      return true;
    },
  }));
}

/** What a question in its place draws. */
export const useDeleteQuestion = (question: DeleteQuestion) => useStore(question);
