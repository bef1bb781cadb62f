import type { IconName } from '@velmora/core/look/icons';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** One tab on the rail of a settings box. */
export interface BoxTab {
  /** Names the tab in the box's state and in the page's address. */
  value: string;
  label: string;
  icon?: IconName;
  /** False for a tab that this reader does not get. */
  shown?: boolean;
  /** The `data-test` of the panel. */
  dataTest?: string;
}

export interface BoxTabState {
  tab: string;
  open(tab: string): void;
}

export type BoxTabStore = StoreApi<BoxTabState>;

export const createBoxTab = (initial: string): BoxTabStore =>
  createStore((set, get) => ({
    tab: initial,
    open(tab) {
      if (tab !== get().tab) set({ tab });
    },
  }));

export const useBoxTab = (store: BoxTabStore): string => useStore(store, ({ tab }) => tab);

/**
 * A store as the panel of one tab reads it. All panels stay on the page, so it stands still while another tab is open:
 * what is typed there draws nothing here.
 */
export function followedOnTab<State>(
  store: StoreApi<State>,
  tab: Pick<BoxTabStore, 'getState' | 'subscribe'>,
  value: string,
): StoreApi<State> {
  let seen = store.getState();
  const getState = () => {
    if (tab.getState().tab === value) seen = store.getState();
    return seen;
  };
  return {
    ...store,
    getState,
    subscribe(listener) {
      let told = getState();
      const tell = () => {
        const before = told;
        told = getState();
        if (told !== before) listener(told, before);
      };
      const stops = [store.subscribe(tell), tab.subscribe(tell)];
      return () => stops.forEach((stop) => stop());
    },
  };
}

export const shownTabs = <Tab extends Pick<BoxTab, 'shown'>>(tabs: readonly Tab[]): Tab[] =>
  tabs.filter(({ shown }) => shown !== false);

/** A tab that is not drawn gives way to the first that is, so that something is always open. */
export function openTabOf(tabs: readonly BoxTab[], tab: string): string {
  const shown = shownTabs(tabs);
  return (shown.find(({ value }) => value === tab) ?? shown[0])?.value ?? tab;
}
