import { useStore } from 'zustand';
import type { SortSetting, SortSettings } from './sort-setting-store';

/**
 * The order and the grouping of the shown view. Null while no view is shown, or while a sort order that was saved by an
 * older version cannot be converted yet.
 */
export const useHeldSortSetting = ({ store }: Pick<SortSettings, 'store'>): SortSetting | null =>
  useStore(store, ({ settings, key }) => (key === null ? null : (settings[key] ?? null)));
