import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import { useStore } from 'zustand';
import { ExportDialog } from './export-dialog';
import { ImportDialog } from './import-dialog';
import type { PageTransferParts } from './use-page-export-import';

export interface PageTransferDialogsProps {
  actions: PageActionsStore;
  transfer: PageTransferParts;
  title: string;
}

export function PageTransferDialogs({ actions, transfer, title }: PageTransferDialogsProps) {
  const dialog = useStore(actions, (state) => state.dialog);
  const { closeDialog } = actions.getState();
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
    return <ImportDialog onImport={(request) => void transfer.importText(request)} onClose={closeDialog} />;
  return null;
}
