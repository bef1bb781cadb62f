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

/** The list of tables that all apps on the page share. */
export const useTableList = (): TableListStore => tableListOf(usePageServices());

export const useTableListTables = (store: TableListStore) => useStore(store, ({ tables }) => tables);

export const useTableListProjects = (store: TableListStore) =>
  useStore(store, ({ envelope }) => envelope.projects);

export const useTableListLoaded = (store: TableListStore) => useStore(store, ({ loaded }) => loaded);

/** Whether it is known in which tables the person may create rows and views. */
export const useTableRightsKnown = (store: TableListStore) =>
  useStore(store, ({ loaded, isFromDevice }) => loaded && !isFromDevice);

export function useTableListReads(store: TableListStore): TableListReads {
  const http = useHttpClient();
  const connectivity = useConnectivity();
  const { isOnline } = connectivity.forRows ?? connectivity;
  return useMemo(() => tableListReadsOver(store, http, isOnline), [store, http, isOnline]);
}

/** Returns a new object at each render. Use its members, and do not let an effect depend on the object. */
const useTableCatalog = (store: TableListStore): TableCatalog =>
  tableCatalogOf({
    loaded: useTableListLoaded(store),
    tables: useTableListTables(store),
    projects: useTableListProjects(store),
  });

/** For components whose field settings use other tables than those of the page. */
export const TableCatalogContext = createContext<TableCatalog | null>(null);

export function useFieldTableCatalog(): TableCatalog {
  const page = useTableCatalog(useTableList());
  return useContext(TableCatalogContext) ?? page;
}
