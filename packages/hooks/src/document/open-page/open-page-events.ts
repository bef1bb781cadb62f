/*
 * Turns saves in the dialogs of the open page into follow-up work: a move is reported to
 * parentChanged and then access is renewed, while a new Custom Link goes straight into the row in
 * the tree.
 */
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import type { ParentChanged } from '../sidebar/tree-drop-send';
import type { PageTreeStore } from '../tree/page-tree-store';
import { renewAccessOf } from '../tree/renew-access-of';
import type { OpenPageStore } from './open-page-store';

/** What the dialogs of the open page call after a save. */
export interface OpenPageEvents {
  onMoved: ParentChanged;
  onLinkChanged(slug: string | null): void;
  onAccessChanged(): void;
}

export interface OpenPageEventsParts {
  store: Pick<DocumentStoreOverWorkspace, 'renewAccess'> | null;
  tree: PageTreeStore;
  openPage: OpenPageStore;
  parentChanged: ParentChanged;
}

export function openPageEvents({
  store,
  tree,
  openPage,
  parentChanged,
}: OpenPageEventsParts): OpenPageEvents {
  const onAccessChanged = () => renewAccessOf(store);

  return {
    onAccessChanged,

    onMoved(id, oldParentId, newParentId) {
      parentChanged(id, oldParentId, newParentId);
      onAccessChanged();
    },

    onLinkChanged(slug) {
      const { selectedId } = openPage.getState();
      // The selection is read when the save is reported, so the slug goes to the page open at that
      // moment. With no page open, nothing is patched.
      if (selectedId !== null) tree.getState().patchRow(selectedId, { slug });
    },
  };
}
