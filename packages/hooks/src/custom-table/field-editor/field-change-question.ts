import type { FieldChangeRow } from '@velmora/core/custom-table/field-editor/field-change-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createAnswerWait } from '../../permission/held-move';

export interface FieldChangeQuestionState {
  /** The values that would be lost by the save. Null while no question is open. */
  rows: readonly FieldChangeRow[] | null;
  /** Resolves to whether to continue with the save. If `rows` is empty, resolves to true without a question. */
  ask(rows: readonly FieldChangeRow[]): Promise<boolean>;
  answer(confirm: boolean): void;
}

export type FieldChangeQuestion = StoreApi<FieldChangeQuestionState>;

/** The question before a save that deletes stored values. If another one is asked, the previous one is cancelled. */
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
