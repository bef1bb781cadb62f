/*
 * Gives the pick inputs their searches for rows and for people. Both hooks go through `useSearch`,
 * which takes the search from a context if there is one and otherwise builds one over the HTTP
 * client.
 */
import { searchLinkableRows, searchTablePeople } from '@velmora/core/custom-table/field-input/pick-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { SearchPeople, SearchRows } from '@velmora/hooks/custom-table/filter-searches';
import { HttpClientContext, requireHttpClient } from '@velmora/hooks/http/http-client-context';
import { createContext, useContext, useMemo } from 'react';

/** Replaces the page's own search for rows to link. */
export const RowSearchContext = createContext<SearchRows | null>(null);

/** Replaces the page's own search for the people of a table. */
export const PeopleSearchContext = createContext<SearchPeople | null>(null);

export const useLinkableRowSearch = (): SearchRows => useSearch(useContext(RowSearchContext), rowSearchOver);

export const useTablePeopleSearch = (): SearchPeople =>
  useSearch(useContext(PeopleSearchContext), peopleSearchOver);

const rowSearchOver =
  (http: HttpClient): SearchRows =>
  (...asked) =>
    searchLinkableRows(http, ...asked);

const peopleSearchOver =
  (http: HttpClient): SearchPeople =>
  (...asked) =>
    searchTablePeople(http, ...asked);

function useSearch<Search>(fromContext: Search | null, searchOver: (http: HttpClient) => Search): Search {
  const http = useContext(HttpClientContext);
  // The client is required only if the context has no search, so a supplied search also works
  // without one. `searchOver` is a dependency, so it must be a constant of the module: a function
  // made during render would give a new search each time.
  return useMemo(() => fromContext ?? searchOver(requireHttpClient(http)), [fromContext, http, searchOver]);
}
