import type { SortLine } from '@velmora/core/custom-table/row-order/sort-line';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * The Sort Lines and the grouping of one view, as the device keeps them. Read them back against the table each time:
 * a field that is gone must never be sent.
 */
export interface SortSetting {
  lines: unknown;
  grouping?: unknown;
}

export interface SortSettingState {
  /** By a view's key. Each is read from the device once. */
  settings: Readonly<Record<string, SortSetting>>;
  /** The key of the view that is shown. */
  key: string | null;
}

export interface SortSettingParts {
  memory: Pick<LocalMemory, 'read' | 'write'>;
  page: string;
  /**
   * The lines of a view for which the device keeps nothing: null for none, undefined while that cannot be told yet.
   */
  legacy?(key: string): readonly SortLine[] | null | undefined;
}

export interface SortSettings {
  store: StoreApi<SortSettingState>;
  select(key: string | null): void;
  /** The setting of the view that is shown. */
  held(): SortSetting | null;
  keep(change: Partial<SortSetting>): void;
}

/** How a page orders and groups the rows of each view: on this device alone. */
export function createSortSettingStore({ memory, page, legacy }: SortSettingParts): SortSettings {
  const store = createStore<SortSettingState>(() => ({ settings: {}, key: null }));

  const hold = (key: string, setting: SortSetting) =>
    store.setState(({ settings }) => ({ settings: { ...settings, [key]: setting } }));

  const held = () => {
    const { settings, key } = store.getState();
    if (key === null) return null;
    if (Object.hasOwn(settings, key)) return settings[key]!;

    const kept = readKept(memory, page, key);
    const lines = kept || !legacy ? null : legacy(key);
    if (lines === undefined) return null;
    const setting = kept ?? { lines };
    hold(key, setting);
    return setting;
  };

  return {
    store,
    held,

    select(key) {
      store.setState({ key });
      held();
    },

    keep(change) {
      const { key } = store.getState();
      if (key === null) return;
      const setting = { ...(held() ?? { lines: null }), ...change };
      hold(key, setting);
      try {
        memory.write(storageKey(page, key), JSON.stringify(setting));
      } catch {
        // The setting holds until the page is left.
      }
    },
  };
}

const storageKey = (page: string, key: string) => `${page}:sortSetting:${key}`;

export function readKept(memory: Pick<LocalMemory, 'read'>, page: string, key: string): SortSetting | null {
  try {
    const kept = parsedJson(memory.read(storageKey(page, key)) ?? '');
    return isPlainRecord(kept) ? { ...kept, lines: kept['lines'] ?? null } : null;
  } catch {
    return null;
  }
}
