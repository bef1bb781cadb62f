import {
  calendarSettingsOf,
  keptCalendarSettings,
  writeCalendarSettings,
  type CalendarSettings,
  type KeptCalendarSettings,
} from '@velmora/core/calendar/calendar-settings';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { useMemo, useSyncExternalStore } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useLocalMemory } from '../platform/platform-context';

export interface CalendarSettingsState {
  /** Choices that the device could not store. They apply until the page is closed. All others are only on the device. */
  unstored: Partial<CalendarSettings>;
  change(change: Partial<CalendarSettings>): void;
}

const stores = new WeakMap<LocalMemory, StoreApi<CalendarSettingsState>>();

/** Returns the same store for each memory, so that the calendar is updated when its settings change. */
export function calendarSettingsStoreOf(memory: LocalMemory): StoreApi<CalendarSettingsState> {
  const made = stores.get(memory);
  if (made) return made;
  const store = createStore<CalendarSettingsState>((set, get) => ({
    unstored: {},
    change(change) {
      const choices = { ...get().unstored, ...change };
      set({ unstored: writeCalendarSettings(memory, choices) ? {} : choices });
    },
  }));
  stores.set(memory, store);
  return store;
}

export function useCalendarSettings() {
  const memory = useLocalMemory();
  const store = calendarSettingsStoreOf(memory);
  const kept = useSyncExternalStore(store.subscribe, () =>
    JSON.stringify({ ...keptCalendarSettings(memory), ...store.getState().unstored }),
  );
  const settings = useMemo(() => calendarSettingsOf(JSON.parse(kept) as KeptCalendarSettings), [kept]);
  return { settings, change: store.getState().change };
}
