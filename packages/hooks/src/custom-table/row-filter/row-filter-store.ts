import type { FieldFilterValue, RowFilter } from '@velmora/core/custom-table/row-filter/field-filter';
import {
  keptRowFiltersWith,
  readKeptRowFilters,
  writeBackOf,
  type KeptRowFilters,
} from '@velmora/core/custom-table/row-filter/kept-row-filters';
import type { RowFilterBasis } from '@velmora/core/custom-table/row-filter/row-filter-basis';
import {
  defaultFiltersChanged,
  rowFilterMarkOf,
  type RowFilterMark,
} from '@velmora/core/custom-table/row-filter/row-filter-mark';
import { rowFilterKeyOf } from '@velmora/core/custom-table/row-filter/row-filter-memory';
import { rowFilterOf } from '@velmora/core/custom-table/row-filter/shown-row-filter';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowFilterState {
  kept: KeptRowFilters;
  /** Changes or removes the filter of one field. Like `clear`, returns whether the rows must be read again. */
  set(basis: RowFilterBasis, key: string, value: FieldFilterValue | null): boolean;
  clear(basis: RowFilterBasis): boolean;
  /** Must be called after each render with all views that the page shows. */
  follow(bases: readonly RowFilterBasis[]): void;
}

export type RowFilterStore = StoreApi<RowFilterState>;

export interface RowFilterStoreParts {
  page: TableViewKind;
  localMemory: Pick<LocalMemory, 'read' | 'write'>;
  /** Whether the tables may be older than the filters. Filters of fields that a table lacks are then kept. */
  mayLackFields(): boolean;
  /**
   * Called when the filters have changed without `set` or `clear`, so that the rows must be read again. For example, the
   * view may have new default filters.
   */
  onChangedWithoutSet(): void;
}

/**
 * The Row Filters of the views on a page, for one visit. They are stored on the device, and shared with other windows.
 */
export function createRowFilterStore(parts: RowFilterStoreParts): RowFilterStore {
  const { page, localMemory, mayLackFields, onChangedWithoutSet } = parts;
  const storageKey = rowFilterKeyOf(page);

  const storedNow = () => {
    try {
      return readKeptRowFilters(parsedJson(localMemory.read(storageKey) ?? ''));
    } catch {
      return {};
    }
  };

  /**
   * What this window has last read from the device or stored there. If the device has something else, it comes from
   * another window.
   */
  let seen = storedNow();
  let drawn: readonly RowFilterBasis[] = [];
  let marks = new Map<string | null, RowFilterMark>();

  return createStore<RowFilterState>((set, get) => {
    const remember = (kept: KeptRowFilters, fresh: KeptRowFilters) => {
      seen = fresh;
      set({ kept });
      try {
        localMemory.write(storageKey, JSON.stringify(kept));
        seen = kept;
      } catch {
        // If the filters cannot be stored, they are kept until the person leaves the page.
      }
    };

    /** The filters of these views in the form of a request. They also change when those of another window are read. */
    const sentOf = (bases: readonly RowFilterBasis[]) =>
      JSON.stringify(bases.map((basis) => rowFilterOf(get().kept, basis).wire));

    const replace = (basis: RowFilterBasis, entry: RowFilter) => {
      const { key, table } = basis;
      if (key === null || !table) return false;
      const bases = [basis, ...drawn];
      const before = sentOf(bases);
      const { start } = rowFilterOf(get().kept, basis);
      const fresh = storedNow();
      remember(keptRowFiltersWith(get().kept, fresh, key, entry, start, seen), fresh);
      return sentOf(bases) !== before;
    };

    return {
      kept: seen,

      set(basis, key, value) {
        // With the first change by the person, the default filters of the view are stored too.
        const { kept } = get();
        const stored = mayLackFields() ? (kept[basis.key ?? ''] as RowFilter | undefined) : {};
        const { [key]: _, ...others } = { ...stored, ...rowFilterOf(kept, basis).own };
        return replace(basis, value ? { ...others, [key]: value } : others);
      },
      clear: (basis) => replace(basis, {}),

      follow(bases) {
        drawn = bases;
        let isOvertaken = false;
        for (const basis of mayLackFields() ? [] : bases) {
          let fresh: KeptRowFilters = {};
          const kept = writeBackOf(get().kept, basis, () => (fresh = storedNow()), seen);
          if (!kept) continue;
          const before = sentOf(bases);
          remember(kept, fresh);
          isOvertaken ||= sentOf(bases) !== before;
        }

        const last = marks;
        marks = new Map(bases.map((basis) => [basis.key, rowFilterMarkOf(get().kept, basis)]));
        const haveDefaultsChanged = [...marks].some(([key, mark]) => {
          const previous = last.get(key);
          return previous !== undefined && defaultFiltersChanged(previous, mark);
        });
        if (isOvertaken || haveDefaultsChanged) onChangedWithoutSet();
      },
    };
  });
}
