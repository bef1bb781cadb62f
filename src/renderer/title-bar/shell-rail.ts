import type { RailLayoutState } from '@velmora/shell/rail/rail-layout';
import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * Gives the Title Bar access to the current Workspace Shell's navigation rail. Both are drawn in separate React
 * roots.
 */
export interface ShellRail {
  /** Null while no shell is drawn. */
  layout: StoreApi<RailLayoutState> | null;
  show(layout: StoreApi<RailLayoutState>): void;
  hide(): void;
}

export function createShellRail(): StoreApi<ShellRail> {
  return createStore<ShellRail>()((set) => ({
    layout: null,
    show: (layout) => set({ layout }),
    hide: () => set({ layout: null }),
  }));
}
