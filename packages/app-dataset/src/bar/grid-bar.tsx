/*
 * Draws the toolbar for a grid without selected rows: the name, the number of rows, the progress
 * of a bulk change, and the controls. Search and order work on the dataset's stores directly,
 * while the filters and the action for the settings come from the parent.
 */
import { RowFilterButton } from '@velmora/app-shared/custom-table/row-filter/row-filter-button';
import { PageSortMenu } from '@velmora/app-shared/custom-table/row-order/page-sort-menu';
import { RowSearchBox } from '@velmora/app-shared/table-view/row-search-box';
import { ViewSettingsGear } from '@velmora/app-shared/table-view/view-settings-gear';
import { GRID_WORDS, rowCountWords } from '@velmora/core/dataset/grid-words';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import type { BulkProgress } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import { useDatasetOrder } from '@velmora/hooks/dataset/use-dataset-view';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { BAR_CLASS } from './bar-look';
import { BulkProgressLine } from './bulk-progress-line';

export interface GridBarProps {
  /** The name of the view. */
  name: string;
  /**
   * Disables the search, the filter and the order. The settings can still be opened.
   */
  offline: boolean;
  rowFilter: ViewRowFilters;
  onSettings: () => void;
}

/**
 * `progress` is not a part of `GridBarProps`, because `DatasetBar` takes those props from its
 * parent and adds the progress itself.
 */
export function GridBar({
  name,
  offline,
  rowFilter,
  onSettings,
  progress,
}: GridBarProps & { progress: BulkProgress | null }) {
  const { stores } = useDataset();
  const order = useDatasetOrder(stores);
  // While this is null, no count is shown. A count of 0 is shown, since only null is left out.
  const rowCount = useStore(stores.rows.store, (state) => state.rowCount);
  // The name gives way when space is short: it shrinks and is cut off, while the count and the
  // progress keep their width.
  return (
    <header data-test="grid-bar" className={BAR_CLASS}>
      <h1 className="min-w-10 grow basis-40 truncate text-base font-semibold">{name}</h1>
      {/* These are below each other, because they would otherwise push the buttons out of a small window. */}
      <div className="flex shrink-0 flex-col text-xs text-muted">
        {rowCount !== null && <span data-test="row-count">{rowCountWords(rowCount)}</span>}
        <BulkProgressLine progress={progress} />
      </div>
      <RowSearchBox search={stores.search} label={GRID_WORDS.search} disabled={offline} />
      <RowFilterButton filters={rowFilter} rowState={stores.rowState} disabled={offline} />
      <PageSortMenu stores={stores} order={order} groupedBy={order.groupField} disabled={offline} />
      <ViewSettingsGear label={GRID_WORDS.settings} data-test="grid-bar-settings" onPress={onSettings} />
    </header>
  );
}
