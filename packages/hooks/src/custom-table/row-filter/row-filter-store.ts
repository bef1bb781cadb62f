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
  /** Sets one line of a view, or empties it. Like `clear`, returns whether the rows have to be read again. */
  set(basis: RowFilterBasis, key: string, value: FieldFilterValue | null): boolean;
  clear(basis: RowFilterBasis): boolean;
  /** Called after each draw with every view that the page draws. */
  follow(bases: readonly RowFilterBasis[]): void;
}

export type RowFilterStore = StoreApi<RowFilterState>;

export interface RowFilterStoreParts {
  page: TableViewKind;
  localMemory: Pick<LocalMemory, 'read' | 'write'>;
  /** What the reads send has changed without a step of the person, so the rows have to be read again. */
  onDefaultsMoved(): void;
}

/** The Row Filters of a page's views, for one visit. The device keeps them, and other windows of the page share them. */
export function createRowFilterStore(parts: RowFilterStoreParts): RowFilterStore {
  const { page, localMemory, onDefaultsMoved } = parts;
  const storageKey = rowFilterKeyOf(page);

  const storedNow = () => {
    try {
      return readKeptRowFilters(parsedJson(localMemory.read(storageKey) ?? ''));
    } catch {
      return {};
    }
  };

  /** What this window last read from the device or wrote there. Where the device differs, another window wrote. */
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
        // The filters hold until the page is left.
      }
    };

    /** What a read sends of these views. It also changes when a step takes over the filters of another window. */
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
        // The view's defaults are kept from here on, together with the person's first change.
        const { [key]: _, ...others } = rowFilterOf(get().kept, basis).own;
        return replace(basis, value ? { ...others, [key]: value } : others);
      },
      clear: (basis) => replace(basis, {}),

      follow(bases) {
        drawn = bases;
        let isOvertaken = false;
        for (const basis of bases) {
          let fresh: KeptRowFilters = {};
          const kept = writeBackOf(get().kept, basis, () => (fresh = storedNow()), seen);
          if (!kept) continue;
          const before = sentOf(bases);
          remember(kept, fresh);
          isOvertaken ||= sentOf(bases) !== before;
        }

        const last = marks;
        marks = new Map(bases.map((basis) => [basis.key, rowFilterMarkOf(get().kept, basis)]));
        const haveDefaultsMoved = [...marks].some(([key, mark]) => {
          const previous = last.get(key);
          return previous !== undefined && defaultFiltersChanged(previous, mark);
        });
        if (isOvertaken || haveDefaultsMoved) onDefaultsMoved();
      },
    };
  });
}
