import type { SortLine } from '@velmora/core/custom-table/row-order/sort-line';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';
import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * The Sort Lines and the grouping of one view, as they are stored on the device. They may contain fields that no longer
 * exist, which must not be sent, so compare them with the table before use.
 */
export interface SortSetting {
  lines: unknown;
  grouping?: unknown;
}

export interface SortSettingState {
  /** By the key of the view. Each is read from the device once. */
  settings: Readonly<Record<string, SortSetting>>;
  /** The key of the shown view. */
  key: string | null;
}

export interface SortSettingParts {
  memory: Pick<LocalMemory, 'read' | 'write'>;
  /** Part of the storage key, such as "board". */
  app: string;
  /**
   * Returns the lines that an older version has stored for a view without a setting. Null if there are none, and
   * undefined if that is not known yet.
   */
  legacy?(key: string): readonly SortLine[] | null | undefined;
}

export interface SortSettings {
  store: StoreApi<SortSettingState>;
  select(key: string | null): void;
  /** The setting of the shown view. */
  held(): SortSetting | null;
  /** Changes the setting of the shown view, and stores it on the device. */
  keep(change: Partial<SortSetting>): void;
}

/** How an app sorts and groups the rows of each view. Only stored on this device. */
export function createSortSettingStore({ memory, app, legacy }: SortSettingParts): SortSettings {
  const store = createStore<SortSettingState>(() => ({ settings: {}, key: null }));

  const hold = (key: string, setting: SortSetting) =>
    store.setState(({ settings }) => ({ settings: { ...settings, [key]: setting } }));

  const held = () => {
    const { settings, key } = store.getState();
    if (key === null) return null;
    if (Object.hasOwn(settings, key)) return settings[key]!;

    const kept = readKept(memory, app, key);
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
      rememberText(memory, storageKey(app, key), JSON.stringify(setting));
    },
  };
}

const storageKey = (app: string, key: string) => `${app}:sortSetting:${key}`;

function readKept(memory: Pick<LocalMemory, 'read'>, app: string, key: string): SortSetting | null {
  try {
    const kept = parsedJson(memory.read(storageKey(app, key)) ?? '');
    return isPlainRecord(kept) ? { ...kept, lines: kept['lines'] ?? null } : null;
  } catch {
    return null;
  }
}
