/*
 * Shows the settings box for the view being edited and loads its code on demand. Nothing is drawn
 * until the code, the view and its table are all there. The box is keyed by view id, so another
 * view gets a new box with fresh state.
 */
import { useOpenedOn } from '@velmora/app-shared/table-view/use-opened-on';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { pickedTableOf } from '@velmora/core/table-view/picked-views';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import { useDataset } from '../dataset-context';

/**
 * The import is inside a function, so the box's code is not requested until this is called.
 */
const loadBox = () => import('./dataset-view-box');

/** The settings of the view that the address names, if it names one. */
export function DatasetViewBoxHost({ viewBeingEdited: view, openTab, close }: ViewSettingBox<DatasetView>) {
  const { stores } = useDataset();
  // The view's id is passed along with the table, and is null when no view is being edited.
  const table = useOpenedOn(pickedTableOf(view, useTableListTables(stores.tableList)), view?.id ?? null);
  const late = useLatePart(loadBox, view !== null, close);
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
