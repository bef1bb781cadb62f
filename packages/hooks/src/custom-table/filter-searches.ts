/*
 * Stores for looking up the people or rows that a table filter can pick. The two creators differ
 * only in the request they send; the shared factory runs it and writes the outcome. Searches may
 * overlap, and only the newest one started may write, so a slow earlier answer cannot replace a
 * later one.
 */
import type { LinkableRow, TablePerson } from '@velmora/core/custom-table/field-input/pick-endpoints';
import {
  personSearchText,
  rowSearchText,
  type LinkableRowsQuery,
} from '@velmora/core/custom-table/field-input/pick-requests';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface FilterSearchState<Found, Place> {
  found: readonly Found[];
  /** Whether a search has ended, successfully or not. */
  answered: boolean;
  hasFailed: boolean;
  /** The text for which `found` was returned. */
  foundFor: string;
  search(place: Place, typed: string): Promise<void>;
}

export type FilterSearch<Found, Place> = StoreApi<FilterSearchState<Found, Place>>;

export type SearchPeople = (tableId: string, words: string) => Promise<readonly TablePerson[]>;
export type SearchRows = (fieldId: number, query: LinkableRowsQuery) => Promise<readonly LinkableRow[]>;

/** The search of a 人員 filter. Without a table, nobody can be found. */
export const createPersonFilterSearch = ({ search }: { search: SearchPeople }) =>
  createFilterSearch<TablePerson, string | null>(async (tableId, typed) =>
    tableId === null ? [] : search(tableId, personSearchText(typed)),
  );

/** The search of a 關聯 filter. */
export const createRowFilterRowSearch = ({ search }: { search: SearchRows }) =>
  createFilterSearch<LinkableRow, number>((fieldId, typed) =>
    search(fieldId, { search: rowSearchText(typed), row: null }),
  );

function createFilterSearch<Found, Place>(
  read: (place: Place, typed: string) => Promise<readonly Found[]>,
): FilterSearch<Found, Place> {
  // One gate per store, so searches in two filters do not cancel each other.
  const searches = createLatestGate();
  return createStore((set) => ({
    found: [],
    answered: false,
    hasFailed: false,
    foundFor: '',
    async search(place, typed) {
      const isNewest = searches.begin();
      // Null marks a failed read, which keeps it apart from an empty list.
      const found = await read(place, typed).catch(() => null);
      // Until this runs, the previous `found` stays in place, and `foundFor` tells which text it
      // belongs to. A failure empties the list but still sets `foundFor`.
      if (isNewest()) set({ found: found ?? [], answered: true, hasFailed: found === null, foundFor: typed });
    },
  }));
}
