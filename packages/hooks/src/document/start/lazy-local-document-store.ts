import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import type { DocumentStartup, OpenedDocumentStore } from './document-startup';

export interface LazyDocumentStore extends Pick<
  DocumentStoreOverWorkspace,
  'open' | 'watchSidebar' | 'renewAccess'
> {
  opened(): OpenedDocumentStore | null;
}

/** Lets the tree and its writes be made at once, while the local database is still loading. */
export function lazyLocalDocumentStore(
  openStore: DocumentStartup['openLocalDocumentStore'],
): LazyDocumentStore {
  let opened: OpenedDocumentStore | null = null;
  return {
    async open(personId) {
      opened = await openStore(personId);
    },
    watchSidebar(onSnapshot) {
      if (!opened) throw new Error('The Local Workspace Store is watched before it opened.');
      return opened.watchSidebar(onSnapshot);
    },
    renewAccess: async () => opened?.renewAccess(),
    opened: () => opened,
  };
}
