import { createUseKeptForPlace } from '@velmora/app-shared/conversation/send-box/use-kept-for-place';
import type { ImportRequest } from '@velmora/core/document/transfer/import-rules';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import { createStore, type StoreApi, useStore } from 'zustand';
import { ExportDialog } from './export-dialog';
import { ImportDialog } from './import-dialog';
import type { PageTransferParts } from './use-page-export-import';

/** Text that could not be imported. The dialog 匯入 shows it when it is opened again. */
const useKeptImport = createUseKeptForPlace<StoreApi<ImportRequest | null>>(
  (request) => request.getState() !== null,
);

export interface PageTransferDialogsProps {
  pageId: string;
  actions: PageActionsStore;
  transfer: PageTransferParts;
  title: string;
}

export function PageTransferDialogs({ pageId, actions, transfer, title }: PageTransferDialogsProps) {
  const dialog = useStore(actions, (state) => state.dialog);
  const { closeDialog } = actions.getState();
  const keptImport = useKeptImport(pageId, () => createStore<ImportRequest | null>(() => null));

  async function importText(request: ImportRequest): Promise<void> {
    keptImport.setState(null, true);
    if (!(await transfer.importText(request))) keptImport.setState(request, true);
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
        start={keptImport.getState()}
        onImport={(request) => void importText(request)}
        onClose={() => {
          keptImport.setState(null, true);
          closeDialog();
        }}
      />
    );
  return null;
}
