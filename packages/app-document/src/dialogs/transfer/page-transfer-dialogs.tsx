/*
 * Shows the export or the import dialog of a page, whichever the actions store names, or nothing.
 * It stays mounted between them and keeps the text of an import that is running or has failed, so
 * the text outlives the import dialog. While such a text is kept, it is reported as unsaved work.
 */
import type { ImportRequest } from '@velmora/core/document/transfer/import-rules';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { ExportDialog } from './export-dialog';
import { ImportDialog } from './import-dialog';
import type { PageTransferParts } from './use-page-export-import';

interface WaitingImport {
  request: ImportRequest | null;
  /** True if the import has failed. The dialog 匯入 then shows the text again when it is opened the next time. */
  hasFailed: boolean;
}

export interface PageTransferDialogsProps {
  actions: PageActionsStore;
  transfer: PageTransferParts;
  title: string;
}

export function PageTransferDialogs({ actions, transfer, title }: PageTransferDialogsProps) {
  const dialog = useStore(actions, (state) => state.dialog);
  const { closeDialog } = actions.getState();
  /** A text that is on its way into the page, or that could not be imported. */
  const [waiting] = useState(() => createStore<WaitingImport>(() => ({ request: null, hasFailed: false })));
  useUnsavedForm({
    hasUnsaved: () => waiting.getState().request !== null,
    words: () => waiting.getState().request?.text ?? '',
  });

  async function importText(request: ImportRequest): Promise<void> {
    waiting.setState({ request, hasFailed: false });
    const isImported = await transfer.importText(request);
    // Another import has started or the dialog was closed meanwhile, so this result must not touch
    // the newer state. The comparison is by identity: the same text imported twice makes two
    // requests.
    if (waiting.getState().request !== request) return;
    // setState merges, so a failure keeps the request next to `hasFailed`, and a success leaves
    // `hasFailed` false.
    waiting.setState(isImported ? { request: null } : { hasFailed: true });
  }

  if (dialog === 'export')
    return (
      <ExportDialog
        title={title}
        ready={transfer.canExport}
        markdown={transfer.exportMarkdown}
        json={transfer.exportJson}
        onClose={closeDialog}
      />
    );
  if (dialog === 'import')
    return (
      <ImportDialog
        start={waiting.getState().hasFailed ? waiting.getState().request : null}
        onImport={(request) => void importText(request)}
        onClose={() => {
          // Closing by hand gives the text up. A close through the store does not pass here, so
          // the text of a running import is kept.
          waiting.setState({ request: null });
          closeDialog();
        }}
      />
    );
  return null;
}
