/*
 * Ties the mode store to a mounted page and lets callers wait until the editable page is really
 * drawn. `switchToEdit` changes the mode and returns a promise, which the page settles by calling
 * `drawn` after rendering. A lock or an unmount rejects the promises that are still waiting.
 */
import type { PageMode } from '@velmora/core/document/page-mode';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../../shared/use-latest';
import { createPageModeStore, type PageModeParts, type PageModeStore } from './page-mode-store';

export interface PageModeSwitchParts extends Omit<PageModeParts, 'flash'> {
  /** Whether the page is read-only at this render. */
  lockedNow: boolean;
  notify(message: string): void;
}

/** The page must call `drawn` after each render in a new mode. `switchToEdit` resolves when the page is shown in 編輯. */
export function usePageModeSwitch(parts: PageModeSwitchParts) {
  const latest = useLatest(parts);
  const [modeStore] = useState(() =>
    createPageModeStore({
      preferredMode: parts.preferredMode,
      // The store outlives a render, so it reads the callbacks through `latest` instead of keeping
      // those of the first render.
      locked: () => latest.read().locked(),
      canEdit: () => latest.read().canEdit(),
      flash: (message) => latest.read().notify(message),
      onModeChanged: (mode) => latest.read().onModeChanged(mode),
    }),
  );
  const [{ switchToEdit, drawn, giveUp }] = useState(() => createWaitForEditMode(modeStore));
  const { lockedNow } = parts;

  useEffect(() => {
    modeStore.getState().lockChanged(lockedNow);
    if (lockedNow) giveUp();
  }, [modeStore, lockedNow, giveUp]);
  // Without this cleanup, a caller would wait for ever when the page is unmounted before it is
  // drawn.
  useEffect(() => giveUp, [giveUp]);

  return { modeStore, mode: useStore(modeStore, ({ mode }) => mode), switchToEdit, drawn };
}

function createWaitForEditMode(modeStore: PageModeStore) {
  const waits: { resolve(): void; reject(error: Error): void }[] = [];
  // The mode last drawn, which may lag behind the mode in the store.
  let drawnMode: PageMode | null = null;

  return {
    switchToEdit: () =>
      new Promise<void>((resolve, reject) => {
        if (drawnMode === 'edit') resolve();
        else waits.push({ resolve, reject });
        // Comes after the wait is stored, so a `drawn` caused by this change finds it.
        modeStore.getState().enterEdit();
      }),

    drawn(mode: PageMode) {
      drawnMode = mode;
      if (mode === 'edit') for (const wait of waits.splice(0)) wait.resolve();
    },

    giveUp() {
      for (const wait of waits.splice(0))
        wait.reject(new Error('The page can no longer be drawn for editing.'));
    },
  };
}
