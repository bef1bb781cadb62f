import type { ServerPage } from '@velmora/core/document/page-address';
import type { ReadPageFromSite } from '@velmora/core/document/page-body-source';
import { openPageBodies, type PageBodies } from '@velmora/sync/document/page-bodies';
import type { DocumentStartState, DocumentStores } from './document-start-state';
import type { DocumentStartup } from './document-startup';
import type { LazyDocumentStore } from './lazy-local-document-store';

export interface RunDocumentStartParts
  extends
    Pick<DocumentStartup, 'connectivity' | 'connectPageSync'>,
    Pick<DocumentStores, 'tree' | 'openPage' | 'gate'> {
  readPageUpdates: ReadPageFromSite;
  lazyStore: LazyDocumentStore;
  shownPath(): string;
  serverPage: ServerPage | null;
}

/**
 * Opens the socket and the local database at the same time, and then the page in the address. Returns the function that
 * stops it.
 */
export function runDocumentStart(parts: RunDocumentStartParts, state: DocumentStartState): () => void {
  const { tree, openPage, gate, connectivity, connectPageSync } = parts;
  let isStopped = false;
  let pageBodies: PageBodies | null = null;

  function openBodies(): void {
    const store = parts.lazyStore.opened();
    if (!store || state.getState().store) return;
    state.setState({ store });
    try {
      pageBodies = openPageBodies(store, () => connectivity.isOnline(), parts.readPageUpdates);
    } catch (error) {
      console.warn('[document] the page bodies did not open:', error);
      return;
    }
    state.setState({ pageBodies });
    gate.getState().setBodies(pageBodies);
  }

  async function open(): Promise<void> {
    await tree.getState().start();
    if (isStopped) return;
    openBodies();
    openPage.getState().openAddressed(parts.shownPath(), parts.serverPage);
    connectPageSync();
  }

  gate.getState().start();
  const stopListening = connectivity.subscribe((online) => {
    if (online) connectPageSync();
  });
  void open();
  // If the local database could not be opened, the person may try again later.
  const stopOpening = tree.subscribe(({ isRead }, before) => {
    if (isRead && !before.isRead) openBodies();
  });

  return () => {
    isStopped = true;
    stopListening();
    stopOpening();
    tree.getState().stop();
    openPage.getState().stop();
    gate.getState().stop();
    pageBodies?.stop();
    state.setState({ store: null, pageBodies: null });
  };
}
