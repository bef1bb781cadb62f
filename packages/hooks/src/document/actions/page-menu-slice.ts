/*
 * Holds whether the menu is open and which dialog is shown. One field holds the dialog, so opening
 * another replaces it, while `setMenuOpen` leaves it alone. The lifecycle actions call
 * `closeDialog` as their first step.
 */
import type { PageLifecycleAction } from '@velmora/core/document/page-lifecycle-words';
import type { Slice } from './slice';

export type PageDialog = 'share' | 'move' | 'history' | 'export' | 'import' | PageLifecycleAction;

export interface PageMenuSlice {
  menuOpen: boolean;
  dialog: PageDialog | null;
  setMenuOpen(open: boolean): void;
  /** Also closes the menu. */
  openDialog(kind: PageDialog): void;
  closeDialog(): void;
  /** Closes this dialog, but not another one that was opened meanwhile. */
  closeDialogOf(kind: PageDialog): void;
}

export const pageMenuSlice: Slice<PageMenuSlice> = (set, get) => ({
  menuOpen: false,
  dialog: null,
  setMenuOpen: (menuOpen) => set({ menuOpen }),
  openDialog: (dialog) => set({ dialog, menuOpen: false }),
  closeDialog: () => set({ dialog: null }),
  closeDialogOf(kind) {
    if (get().dialog === kind) set({ dialog: null });
  },
});
