import { failedWords } from '@velmora/core/http/failure-lines';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewDeleteFailedLine, viewDeleteLine } from '@velmora/core/table-view/view-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ViewBoxLive } from './view-box-basis';

export interface ViewDeleteState {
  deleting: boolean;
  /** Why the last delete failed, or the empty text. */
  error: string;
  /** What the question says of the view's table. */
  readLine(): Promise<string>;
  confirm(): Promise<void>;
}

export type ViewDelete = StoreApi<ViewDeleteState>;

export interface ViewDeleteParts {
  /** What the kind of view is called. */
  word: string;
  live(): ViewBoxLive;
  deleteView(id: string): Promise<void>;
  onDeleted(view: TableView): void;
  /** Closes the box. */
  close(): void;
}

/** The delete of the view whose settings are open. */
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
      // Called before the box closes, because closing it writes the address of the view on screen. That must no
      // longer be the deleted one.
      onDeleted(view);
      close();
    },
  }));
}
