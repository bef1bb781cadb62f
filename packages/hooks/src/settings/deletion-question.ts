import { errorMessage } from '@velmora/core/http/failure-lines';
import { createStore } from 'zustand';

export interface DeletionQuestion {
  open: boolean;
  typed: string;
  busy: boolean;
  error: string;
  openDelete(): void;
  type(words: string): void;
  cancel(): void;
  /** Returns whether it was deleted. `name` is what the person must have typed. */
  confirm(name: string): Promise<boolean>;
}

interface DeletionQuestionParts {
  matches(typed: string, name: string): boolean;
  remove(typed: string): Promise<void>;
  /** Shown if the site gives no reason. */
  failed: string;
}

/** The question before something is deleted for good, whose name the person must type. */
export function createDeletionQuestion({ matches, remove, failed }: DeletionQuestionParts) {
  return createStore<DeletionQuestion>((set, get) => ({
    open: false,
    typed: '',
    busy: false,
    error: '',
    openDelete: () => set({ open: true, typed: '', error: '' }),
    type: (typed) => set({ typed }),
    cancel: () => set({ open: false }),
    async confirm(name) {
      const { busy, typed } = get();
      if (busy || !matches(typed, name)) return false;
      set({ busy: true, error: '' });
      try {
        await remove(typed.trim());
        set({ open: false });
        return true;
      } catch (error) {
        set({ error: errorMessage(error, failed) });
        return false;
      } finally {
        set({ busy: false });
      }
    },
  }));
}
