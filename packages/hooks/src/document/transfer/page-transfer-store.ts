import {
  IMPORT_BAD_JSON,
  IMPORT_FAILED,
  ImportNotSentError,
  importRefusal,
  type ImportRequest,
} from '@velmora/core/document/transfer/import-rules';
import type { TransferFormat } from '@velmora/core/document/transfer/transfer-format';
import { joinTableCellLineBreaks } from '@velmora/core/markdown/join-table-cell-line-breaks';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface PageTransferStoreParts {
  canEdit(): boolean;
  isLocked(): boolean;
  online(): boolean;
  openedOffline(): boolean;
  flash(words: string): void;
  closeDialog(): void;
  /** Resolves when the page is shown in 編輯. */
  switchToEdit(): Promise<void>;
  /** Fails if the body cannot contain the content. */
  insertAtEnd(content: unknown, format: TransferFormat): void | Promise<void>;
}

export interface PageTransferState {
  exportMarkdown: string;
  exportJson: string;
  takeExport(texts: { markdown: string; json: string }): void;
  /** Adds the text to the end of the body. Returns whether that succeeded. Failures are shown as a notice. */
  importText(request: ImportRequest): Promise<boolean>;
}

export function createPageTransferStore(page: PageTransferStoreParts): StoreApi<PageTransferState> {
  function refuse(words: string): false {
    page.flash(words);
    return false;
  }

  async function insertJson(text: string): Promise<boolean> {
    try {
      const content: unknown = JSON.parse(text);
      // None of these values can be added to a body. For an empty text, the editor would not report an error, so the
      // import would look successful.
      if (!content || typeof content === 'number' || content === true) return refuse(IMPORT_BAD_JSON);
      await page.insertAtEnd(content, 'json');
      return true;
    } catch (error) {
      if (error instanceof ImportNotSentError) throw error;
      return refuse(IMPORT_BAD_JSON);
    }
  }

  return createStore<PageTransferState>()((set) => ({
    exportMarkdown: '',
    exportJson: '',
    takeExport: ({ markdown, json }) => set({ exportMarkdown: markdown, exportJson: json }),

    async importText({ format, text }) {
      page.closeDialog();
      const refusal = importRefusal({
        canEdit: page.canEdit(),
        locked: page.isLocked(),
        online: page.online(),
        openedOffline: page.openedOffline(),
      });
      if (refusal) return refuse(refusal);

      try {
        await page.switchToEdit();
        if (format === 'json') return await insertJson(text);
        await page.insertAtEnd(joinTableCellLineBreaks(text), 'markdown');
        return true;
      } catch (error) {
        console.warn('[document] the import failed:', error);
        return refuse(IMPORT_FAILED);
      }
    },
  }));
}
