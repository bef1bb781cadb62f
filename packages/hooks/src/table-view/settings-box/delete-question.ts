import { createLatestGate } from '@velmora/core/async/latest-gate';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The text about the consequences of the delete. */
export type DeleteLine = { state: 'reading' | 'failed' } | { state: 'read'; text: string };

export interface DeleteQuestionState {
  asking: boolean;
  line: DeleteLine;
  /** Whether 刪除 was pressed since the question was opened. */
  pressed: boolean;
  ask(): void;
  cancel(): void;
  /** Returns whether to delete now. This is only true once, and only after the text was read. */
  press(): boolean;
}

export type DeleteQuestion = StoreApi<DeleteQuestionState>;

/** The question before a delete. It first reads what else would be deleted. */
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

/** The state of the question, for the component that shows it. */
export const useDeleteQuestion = (question: DeleteQuestion) => useStore(question);
