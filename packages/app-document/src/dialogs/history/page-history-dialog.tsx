/*
 * Fits the shared history dialog to pages: it sets the address that versions are read from and
 * draws a chosen version with the lazily loaded content. Restoring, rights and closing stay with
 * the caller, whose props pass straight through.
 */
import { HistoryDialog, type HistoryDialogProps } from '@velmora/app-shared/history/history-dialog';
import { pageHistoryBasePath } from '@velmora/core/document/page-requests';
import type { PageRestore } from '@velmora/hooks/document/history/page-restore';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';

// The content of a version needs Tiptap, which is loaded with the first editor and not with the app.
const PageHistoryContent = lazyPart(async () => (await import('./page-history-content')).PageHistoryContent);

export interface PageHistoryDialogProps extends PageRestore {
  pageId: string;
  tree: PageTreeStore;
  canRestore: boolean;
  canPressRestore: boolean;
  beforeRead: HistoryDialogProps['beforeRead'];
  onClose: () => void;
}

/**
 * `pageId` and `tree` are taken out here because the shared dialog gets them in another form.
 */
export function PageHistoryDialog({ pageId, tree, ...dialog }: PageHistoryDialogProps) {
  return (
    <HistoryDialog
      {...dialog}
      basePath={pageHistoryBasePath(pageId)}
      renderRecord={(record) => <PageHistoryContent record={record} tree={tree} />}
    />
  );
}
