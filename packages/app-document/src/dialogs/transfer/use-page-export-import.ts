import type { Editor } from '@tiptap/core';
import { readableJson } from '@velmora/core/json/readable-json';
import { ImportNotSentError, type ImportRequest } from '@velmora/core/document/transfer/import-rules';
import { atPress } from '@velmora/core/web/press/at-press';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import type { Notify } from '@velmora/hooks/document/actions/page-notice';
import type { PageTransferStoreParts } from '@velmora/hooks/document/transfer/page-transfer-store';
import { usePageTransfer } from '@velmora/hooks/document/transfer/use-page-transfer';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { bodyMarkdownOf } from './body-markdown-of';

/** Only the values of the first render are used, so each function must read the current page when it is called. */
export interface PageExportImportParts extends Pick<
  PageTransferStoreParts,
  'canEdit' | 'isLocked' | 'online' | 'openedOffline' | 'switchToEdit'
> {
  actions: PageActionsStore;
  editor(): Editor | null;
  /** The only value that is read at every render. */
  bodyLoaded: boolean;
  notify: Notify;
}

export type PageTransferParts = ReturnType<typeof usePageExportImport>;

export function usePageExportImport({ actions, editor, bodyLoaded, notify, ...page }: PageExportImportParts) {
  const isLoaded = useLatest(bodyLoaded);
  const { takeExport, ...transfer } = usePageTransfer({
    ...page,
    flash: notify,
    closeDialog: () => actions.getState().closeDialog(),
    async insertAtEnd(content, format) {
      // Tiptap is loaded with the first editor, not with the app.
      const inserting = await import('@velmora/editor/content-editor/insert-at-end').catch(() => null);
      const body = editor();
      if (!inserting || !body || body.isDestroyed) throw new ImportNotSentError('The body has no editor.');
      // Otherwise, the stored blocks could be added after the imported ones.
      if (!isLoaded.read()) throw new ImportNotSentError('The body has not loaded.');
      inserting.insertAtEndOf(body, content, format);
    },
  });

  const [readExport] = useState(() => () => {
    const body = editor();
    takeExport({ markdown: bodyMarkdownOf(body), json: readableJson(body?.getJSON() ?? {}) });
  });
  const [openExport] = useState(() => () => {
    readExport();
    actions.getState().openDialog('export');
  });
  // A dialog that was opened before the body has loaded shows an empty text until then.
  useEffect(() => {
    if (bodyLoaded && actions.getState().dialog === 'export') readExport();
  }, [bodyLoaded, actions, readExport]);

  return {
    ...transfer,
    /** Afterwards, the person can go on writing below the imported text. */
    async importText(request: ImportRequest): Promise<boolean> {
      const press = atPress();
      const isImported = await transfer.importText(request);
      if (isImported) press.ifStillWaiting(() => editor()?.view.focus());
      return isImported;
    },
    openExport,
    canExport: bodyLoaded,
  };
}
