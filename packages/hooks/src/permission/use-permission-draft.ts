import { useStore } from 'zustand';
import type { PermissionDraftStore } from './permission-draft-store';

/** Draws again with every edit of the list, so only the pane that shows the whole draft calls it. */
export const usePermissionDraftState = (draft: PermissionDraftStore) => useStore(draft);

export const usePermissionDraftStatus = (draft: PermissionDraftStore) =>
  useStore(draft, ({ status }) => status);
