import { createStore, type StoreApi } from 'zustand/vanilla';

/** Which dialogs of a page with views are open. */
export interface OpenBoxes {
  /** Whether the settings of a view are open. */
  viewBox: boolean;
  /** Whether the dialog for a new view is open. */
  newViewBox: boolean;
}

export const createOpenBoxes = (): StoreApi<OpenBoxes> =>
  createStore<OpenBoxes>(() => ({ viewBox: false, newViewBox: false }));

export const isAnyBoxOpen = ({ viewBox, newViewBox }: OpenBoxes): boolean => viewBox || newViewBox;
