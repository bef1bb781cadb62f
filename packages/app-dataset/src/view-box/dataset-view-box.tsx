import { ViewBox } from '@velmora/app-shared/table-view/view-box/view-box';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { putViewInList } from '@velmora/hooks/table-view/view-list';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

/** The settings of the view that the address names, if it names one. */
export function DatasetViewBoxHost({ viewBeingEdited: view, openTab, close }: ViewSettingBox<DatasetView>) {
  const { stores } = useDataset();
  const tables = useTableListTables(stores.tableList);
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  const table = view && tables.find(({ id }) => id === view.custom_table_id);
  if (!view || !table) return null;
  return (
    <ViewBox<'dataset'>
      key={view.id}
      kind="dataset"
      view={view}
      table={table}
      openTab={openTab}
      importsFinished={importsFinished}
      onSaved={(...saved) => void afterDatasetViewSaved(stores, ...saved)}
      onDeleted={(deleted) => afterDatasetViewDeleted(stores, deleted)}
      onPublished={(published) => putViewInList(stores.queryClient, 'dataset', published)}
      onClose={close}
    />
  );
}
