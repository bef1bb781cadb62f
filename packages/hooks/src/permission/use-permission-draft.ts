import { useStore } from 'zustand';
import type { PermissionDraftStore } from './permission-draft-store';

/** The component is drawn again at every edit, so only use it in the pane that shows the whole draft. */
export const usePermissionDraftState = (draft: PermissionDraftStore) => useStore(draft);

export const usePermissionDraftStatus = (draft: PermissionDraftStore) =>
  useStore(draft, ({ status }) => status);
