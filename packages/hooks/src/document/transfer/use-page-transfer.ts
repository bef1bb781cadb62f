import { useState } from 'react';
import { useStore } from 'zustand';
import { createPageTransferStore, type PageTransferEnvironment } from './page-transfer-store';

/** Later changes of `environment` are ignored. */
export function usePageTransfer(environment: PageTransferEnvironment) {
  const [store] = useState(() => createPageTransferStore(environment));
  const { takeExport, importText } = store.getState();
  return {
    exportMarkdown: useStore(store, ({ exportMarkdown }) => exportMarkdown),
    exportJson: useStore(store, ({ exportJson }) => exportJson),
    takeExport,
    importText,
  };
}
