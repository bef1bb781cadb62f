import { useStore } from 'zustand';
import type { SortSetting, SortSettings } from './sort-setting-store';

/** The order and the grouping of the shown view. Null while none is shown, or its older order cannot be read yet. */
export const useHeldSortSetting = ({ store }: Pick<SortSettings, 'store'>): SortSetting | null =>
  useStore(store, ({ settings, key }) => (key === null ? null : (settings[key] ?? null)));
