import { createStore, type StoreApi } from 'zustand/vanilla';

/** The boxes that stand over a page of views. Its frame says which are open. */
export interface OpenBoxes {
  /** The settings of a view. */
  viewBox: boolean;
  /** A view that is being made. */
  unsaved: boolean;
}

export const createOpenBoxes = (): StoreApi<OpenBoxes> =>
  createStore<OpenBoxes>(() => ({ viewBox: false, unsaved: false }));

export const isAnyBoxOpen = ({ viewBox, unsaved }: OpenBoxes): boolean => viewBox || unsaved;
