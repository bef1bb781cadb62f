/*
 * Holds whether a page is shown for viewing or editing. The lock and the right to edit are asked
 * anew at each change, and they decide both whether a toggle is accepted and whether the new mode
 * is reported as the preference.
 */
import type { PageMode } from '@velmora/core/document/page-mode';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface PageModeState {
  mode: PageMode;
  toggle(): void;
  lockChanged(locked: boolean): void;
  enterEdit(): void;
}

export type PageModeStore = StoreApi<PageModeState>;

export interface PageModeParts {
  preferredMode: PageMode;
  /** Whether the page is read-only now, for any reason. */
  locked(): boolean;
  canEdit(): boolean;
  flash(message: string): void;
  /** Only called for changes by the person. The next page opens in this mode. */
  onModeChanged(mode: PageMode): void;
}

export function createPageModeStore(parts: PageModeParts): PageModeStore {
  const { preferredMode, locked, canEdit, flash, onModeChanged } = parts;

  return createStore<PageModeState>()((set, get) => {
    function change(mode: PageMode): void {
      if (mode === get().mode) return;
      set({ mode });
      if (!locked() && canEdit()) onModeChanged(mode);
    }

    return {
      mode: locked() || !canEdit() ? 'view' : preferredMode,

      toggle() {
        const next = get().mode === 'view' ? 'edit' : 'view';
        // Going back to view is still accepted on a locked page; only entering edit is stopped by
        // the lock.
        if (!canEdit() || (next === 'edit' && locked())) return;
        change(next);
        flash(next === 'edit' ? '已切換到編輯模式' : '已切換到檢視模式');
      },

      lockChanged(isLocked) {
        // Bypasses `change`, so a lock never becomes the preference. Unlocking leaves the page in
        // view.
        if (isLocked) set({ mode: 'view' });
      },

      enterEdit: () => change('edit'),
    };
  });
}
