import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';

/** The sync's token names what the person may reach, so a change of that shows only with a new token. */
export function renewAccessOf(store: Pick<DocumentStoreOverWorkspace, 'renewAccess'> | null): void {
  store?.renewAccess().catch((error) => console.warn('[document] the access was not renewed:', error));
}
