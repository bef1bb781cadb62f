import { failedWords } from '@velmora/core/http/failure-lines';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewDeleteFailedLine, viewDeleteLine } from '@velmora/core/table-view/view-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ViewBoxLive } from './view-box-basis';

export interface ViewDeleteState {
  deleting: boolean;
  /** Why the last delete failed, or an empty text. */
  error: string;
  /** Reads what the question says about the table of the view. */
  readLine(): Promise<string>;
  confirm(): Promise<void>;
}

export type ViewDelete = StoreApi<ViewDeleteState>;

export interface ViewDeleteParts {
  /** The name of the kind of view. */
  word: string;
  live(): ViewBoxLive;
  deleteView(id: string): Promise<void>;
  onDeleted(view: TableView): void;
  /** Closes the dialog. */
  close(): void;
}

/** Deletes the view whose settings are open. */
export function createViewDelete({ word, live, deleteView, onDeleted, close }: ViewDeleteParts): ViewDelete {
  return createStore<ViewDeleteState>((set) => ({
    deleting: false,
    error: '',
    readLine: async () => viewDeleteLine(live().table.name),

    async confirm() {
      const { view } = live();
      if (!view) return;
      set({ error: '', deleting: true });
      try {
        await deleteView(view.id);
      } catch (error) {
        return set({ error: failedWords(error, viewDeleteFailedLine(word)), deleting: false });
      }
      set({ deleting: false });
      // Called before the dialog closes, because closing it changes the address to the shown view, which must not be
      // the deleted one.
      onDeleted(view);
      close();
    },
  }));
}
