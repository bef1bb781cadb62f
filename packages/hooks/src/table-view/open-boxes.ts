import { createStore, type StoreApi } from 'zustand/vanilla';

/** Which dialogs of a page with views are open. */
export interface OpenBoxes {
  /** The settings of a view. */
  viewBox: boolean;
  /** The dialog for a new view. */
  unsaved: boolean;
}

export const createOpenBoxes = (): StoreApi<OpenBoxes> =>
  createStore<OpenBoxes>(() => ({ viewBox: false, unsaved: false }));

export const isAnyBoxOpen = ({ viewBox, unsaved }: OpenBoxes): boolean => viewBox || unsaved;
