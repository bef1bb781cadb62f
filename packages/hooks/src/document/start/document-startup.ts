import type { PendingChildBlocks } from '@velmora/core/document/child-blocks/pending-child-blocks';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';

export type OpenedDocumentStore = Pick<
  DocumentStoreOverWorkspace,
  'watchSidebar' | 'renewAccess' | 'database' | 'connectedAt'
>;

/** What the documents need of the window that they run in. */
export interface DocumentStartup {
  /** Rejects when the local database does not open. */
  openLocalDocumentStore(personId: string): Promise<OpenedDocumentStore>;
  /** The window's queue of page-link blocks that parents owe. It outlives a visit of the app. */
  linkQueue: PendingChildBlocks;
  connectivity: Connectivity;
  connectPageSync(): void;
}
