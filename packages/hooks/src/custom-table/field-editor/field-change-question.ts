import type { FieldChangeRow } from '@velmora/core/custom-table/field-editor/field-change-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createAnswerWait } from '../../permission/held-move';

export interface FieldChangeQuestionState {
  /** What the save would cost, while the question waits for its answer. */
  rows: readonly FieldChangeRow[] | null;
  /** Resolves with whether the save goes on. Without rows nothing is asked, and it does. */
  ask(rows: readonly FieldChangeRow[]): Promise<boolean>;
  answer(confirm: boolean): void;
}

export type FieldChangeQuestion = StoreApi<FieldChangeQuestionState>;

/** The question before a save that clears stored values. A new one ends an old one as 取消 does. */
export function createFieldChangeQuestion(): FieldChangeQuestion {
  const wait = createAnswerWait();
  return createStore<FieldChangeQuestionState>((set) => ({
    rows: null,
    ask(rows) {
      wait.settle(false);
      set({ rows: rows.length > 0 ? rows : null });
      return rows.length > 0 ? wait.wait() : Promise.resolve(true);
    },
    answer(confirm) {
      set({ rows: null });
      wait.settle(confirm);
    },
  }));
}
