import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import type { FatherChanged } from '../sidebar/tree-drop-send';
import type { PageTreeStore } from '../tree/page-tree-store';
import type { OpenPageStore } from './open-page-store';

/** What the open page's dialogs tell the app after a save. */
export interface OpenPageEvents {
  onMoved: FatherChanged;
  onLinkChanged(slug: string | null): void;
  onAccessChanged(): void;
}

export interface OpenPageEventsParts {
  store: Pick<DocumentStoreOverWorkspace, 'renewAccess'> | null;
  tree: PageTreeStore;
  openPage: OpenPageStore;
  fatherChanged: FatherChanged;
}

export function openPageEvents({
  store,
  tree,
  openPage,
  fatherChanged,
}: OpenPageEventsParts): OpenPageEvents {
  // The sync's token names what the person may reach, so a change of that shows only with a new token.
  function onAccessChanged(): void {
    store?.renewAccess().catch((error) => console.warn('[document] the access was not renewed:', error));
  }

  return {
    onAccessChanged,

    onMoved(id, oldFatherId, newFatherId) {
      fatherChanged(id, oldFatherId, newFatherId);
      onAccessChanged();
    },

    onLinkChanged(slug) {
      const { selectedId, select } = openPage.getState();
      if (selectedId === null) return;
      tree.getState().patchRow(selectedId, { slug });
      select(selectedId, 'replace');
    },
  };
}
