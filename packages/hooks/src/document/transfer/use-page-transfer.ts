/*
 * Gives a component one transfer store for its whole life and renders again when one of the two
 * export texts changes.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { createPageTransferStore, type PageTransferStoreParts } from './page-transfer-store';

/** Later changes of `parts` are ignored. */
export function usePageTransfer(parts: PageTransferStoreParts) {
  const [store] = useState(() => createPageTransferStore(parts));
  // The store never replaces these functions, so they need no subscription.
  const { takeExport, importText } = store.getState();
  return {
    exportMarkdown: useStore(store, ({ exportMarkdown }) => exportMarkdown),
    exportJson: useStore(store, ({ exportJson }) => exportJson),
    takeExport,
    importText,
  };
}
