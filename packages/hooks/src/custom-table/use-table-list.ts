import { tableCatalogOf, type TableCatalog } from '@velmora/core/custom-table/table/table-catalog';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { createContext, useContext, useMemo } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { usePageServices } from '../page/page-services-context';
import { useConnectivity } from '../platform/connectivity-context';
import {
  createTableListStore,
  tableListReadsOver,
  type TableListReads,
  type TableListStore,
} from './table-list-store';

const tableListOf = oncePerPage(createTableListStore);

/** The page's one list of tables. */
export const useTableList = (): TableListStore => tableListOf(usePageServices());

export const useTableListTables = (store: TableListStore) => useStore(store, ({ tables }) => tables);

export const useTableListProjects = (store: TableListStore) =>
  useStore(store, ({ envelope }) => envelope.projects);

export const useTableListLoaded = (store: TableListStore) => useStore(store, ({ loaded }) => loaded);

export function useTableListReads(store: TableListStore): TableListReads {
  const http = useHttpClient();
  const { isOnline } = useConnectivity();
  return useMemo(() => tableListReadsOver(store, http, isOnline), [store, http, isOnline]);
}

/** A new record at each draw: read its members, and let no effect depend on it. */
export const useTableCatalog = (store: TableListStore): TableCatalog =>
  tableCatalogOf({
    loaded: useTableListLoaded(store),
    tables: useTableListTables(store),
    projects: useTableListProjects(store),
  });

/** For a host whose field settings read other tables than the page's. */
export const TableCatalogContext = createContext<TableCatalog | null>(null);

export function useFieldTableCatalog(): TableCatalog {
  const page = useTableCatalog(useTableList());
  return useContext(TableCatalogContext) ?? page;
}
