import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';

/** The sync's token contains what the person may open, so changes of that only have an effect with a new token. */
export function renewAccessOf(store: Pick<DocumentStoreOverWorkspace, 'renewAccess'> | null): void {
  store?.renewAccess().catch((error) => console.warn('[document] the access was not renewed:', error));
}
