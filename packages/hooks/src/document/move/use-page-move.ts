/*
 * Creates one move store per mounted component, reports each new parent of the row to it in an
 * effect, and returns its busy flag and error along with the actions to move and to reset.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createPageMoveStore, type PageMoveEnvironment } from './page-move-store';

/** Later changes of `environment` are ignored. */
export function usePageMove(environment: PageMoveEnvironment, rowParent: string | null) {
  const [store] = useState(() => createPageMoveStore(environment));
  const { resetError, movePageTo, followRow } = store.getState();
  useEffect(() => followRow(rowParent), [followRow, rowParent]);

  return {
    moveBusy: useStore(store, ({ moveBusy }) => moveBusy),
    moveError: useStore(store, ({ moveError }) => moveError),
    resetError,
    movePageTo,
  };
}
