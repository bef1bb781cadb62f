import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import { useDataset } from '../dataset-context';

const loadBox = () => import('./dataset-view-box');

/** The settings of the view that the address names, if it names one. */
export function DatasetViewBoxHost({ viewBeingEdited: view, openTab, close }: ViewSettingBox<DatasetView>) {
  const { stores } = useDataset();
  const tables = useTableListTables(stores.tableList);
  const late = useLatePart(loadBox, view !== null, close);
  const table = view && tables.find(({ id }) => id === view.custom_table_id);
  return (
    late &&
    view &&
    table && (
      <late.DatasetViewBox
        key={view.id}
        stores={stores}
        view={view}
        table={table}
        openTab={openTab}
        onClose={close}
      />
    )
  );
}
