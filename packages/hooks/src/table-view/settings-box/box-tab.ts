import type { IconName } from '@velmora/core/look/icons';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** A tab of a settings dialog. */
export interface BoxTab {
  /** The key of the tab in the state of the dialog and in the address of the page. */
  value: string;
  label: string;
  icon?: IconName;
  /** False if the person may not see the tab. */
  shown?: boolean;
  /** The `data-test` attribute of the panel. */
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
 * A store whose changes only reach the panel of a tab while that tab is open. All panels stay mounted, so typing in one
 * would otherwise draw the others again.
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
      let reported = getState();
      const reportChange = () => {
        const before = reported;
        reported = getState();
        if (reported !== before) listener(reported, before);
      };
      const stops = [store.subscribe(reportChange), tab.subscribe(reportChange)];
      return () => stops.forEach((stop) => stop());
    },
  };
}

export const shownTabs = <Tab extends Pick<BoxTab, 'shown'>>(tabs: readonly Tab[]): Tab[] =>
  tabs.filter(({ shown }) => shown !== false);

/** If the selected tab is not shown, returns the first one that is. */
export function openTabOf(tabs: readonly BoxTab[], tab: string): string {
  const shown = shownTabs(tabs);
  return (shown.find(({ value }) => value === tab) ?? shown[0])?.value ?? tab;
}
