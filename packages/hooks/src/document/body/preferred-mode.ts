/*
 * Keeps one mode in a closure and lets React components follow it: pick stores the mode and tells
 * the listeners, and the hook then reads it again.
 */
import type { PageMode } from '@velmora/core/document/page-mode';
import { createListeners } from '@velmora/core/async/listeners';
import { useSyncExternalStore } from 'react';

/** The mode in which the next page opens. It is the one that the person has chosen last. */
export interface PreferredMode {
  read(): PageMode;
  pick(mode: PageMode): void;
  subscribe(listener: () => void): () => void;
}

export function createPreferredMode(): PreferredMode {
  const listeners = createListeners();
  let mode: PageMode = 'view';
  return {
    read: () => mode,
    pick(next) {
      if (next === mode) return;
      // Stored before the listeners are told, because they read the mode when called.
      mode = next;
      listeners.tell();
    },
    subscribe: listeners.on,
  };
}

/**
 * Kept outside the hook, since a new subscribe function on each render would make React subscribe
 * again.
 */
const BEFORE_THE_START: Omit<PreferredMode, 'pick'> = { read: () => 'view', subscribe: () => () => {} };

export function usePreferredMode(preferredMode: PreferredMode | null | undefined): PageMode {
  const { subscribe, read } = preferredMode ?? BEFORE_THE_START;
  return useSyncExternalStore(subscribe, read);
}
