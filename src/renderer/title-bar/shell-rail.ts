import type { RailLayoutState } from '@velmora/shell/rail/rail-layout';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Gives the Title Bar, which is drawn in a React root of its own, the rail of the Workspace Shell on screen. */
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
