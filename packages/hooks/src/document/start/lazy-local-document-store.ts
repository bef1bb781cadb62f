/*
 * Stands in for the local store until `open` has resolved, then passes calls on to it. The order
 * matters for `watchSidebar`, which throws if it is called too early.
 */
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import type { DocumentStartup, OpenedDocumentStore } from './document-startup';

export interface LazyDocumentStore extends Pick<
  DocumentStoreOverWorkspace,
  'open' | 'watchSidebar' | 'renewAccess'
> {
  opened(): OpenedDocumentStore | null;
}

/** Allows the tree and its writes to be created while the local database is still being opened. */
export function lazyLocalDocumentStore(
  openStore: DocumentStartup['openLocalDocumentStore'],
): LazyDocumentStore {
  let opened: OpenedDocumentStore | null = null;
  return {
    async open(personId) {
      // Assigned only on success, so `opened()` stays null after a failed first opening.
      opened = await openStore(personId);
    },
    watchSidebar(onSnapshot) {
      if (!opened) throw new Error('The Local Workspace Store is watched before it opened.');
      return opened.watchSidebar(onSnapshot);
    },
    // Before the opening this resolves without doing anything.
    renewAccess: async () => opened?.renewAccess(),
    opened: () => opened,
  };
}
