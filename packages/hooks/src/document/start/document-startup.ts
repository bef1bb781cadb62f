import type { PendingChildBlocks } from '@velmora/core/document/child-blocks/pending-child-blocks';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';

export type OpenedDocumentStore = Pick<
  DocumentStoreOverWorkspace,
  'watchSidebar' | 'renewAccess' | 'database' | 'connectedAt'
>;

/** What the documents need from their window. */
export interface DocumentStartup {
  /** Rejects if the local database cannot be opened. */
  openLocalDocumentStore(personId: string): Promise<OpenedDocumentStore>;
  /** The links to child pages that must still be added or removed. Kept when the person leaves the app. */
  linkQueue: PendingChildBlocks;
  connectivity: Connectivity;
  connectPageSync(): void;
}
