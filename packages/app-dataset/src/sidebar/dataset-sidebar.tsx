/*
 * Draws the sidebar with the list of views and, where rows can be added, a button for a new row.
 * The picked view comes from the stores: it decides the active entry and, together with its table
 * and the row state, whether the button is there and what blocks it. Pressing an entry writes the
 * choice back to the same store.
 */
import { ListedViews } from '@velmora/app-shared/table-view/listed-views';
import { ViewSidebar } from '@velmora/app-shared/table-view/view-sidebar';
import { datasetNewRow } from '@velmora/hooks/dataset/page/dataset-new-row';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { usePickedRowState } from '@velmora/hooks/table-view/row-state-store';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { useDataset } from '../dataset-context';

interface DatasetSidebarProps {
  /** True if the tables and views could not be read. The main area shows the message. */
  failed: boolean;
  /**
   * Turns off creating a view. The list stays and is told about it.
   */
  offline: boolean;
  onNewView: () => void;
}

export function DatasetSidebar({ failed, offline, onNewView }: DatasetSidebarProps) {
  const { stores } = useDataset();
  const { view, table } = usePickedDatasetView(stores);
  // The two answers differ: without `canAddRow` there is no button, while `blockedBy` is given to
  // a button that is drawn.
  const { canAddRow, blockedBy } = datasetNewRow({ view, table }, usePickedRowState(stores.rowState));
  // Used for both selecting and toggling, so toggling a view picks it too, and at most one view is
  // active.
  const select = (viewId: string) => void stores.pickedView.select(viewId);
  return (
    <ViewSidebar
      kind="dataset"
      label="資料集列表"
      canCreate={!offline}
      onNewView={onNewView}
      newRow={
        canAddRow && (
          <CreateRoundButton
            label="新增資料"
            blockedBy={blockedBy}
            data-test="add-row"
            onClick={stores.startNewRow}
          />
        )
      }
      className="pt-3"
    >
      {!failed && (
        <ListedViews
          kind="dataset"
          offline={offline}
          activeIds={view ? [view.id] : []}
          onSelect={select}
          onToggle={select}
        />
      )}
    </ViewSidebar>
  );
}
