import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import { usePickedRowState, type RowStateStore } from '@velmora/hooks/table-view/row-state-store';
import { BarMenu } from '../../table-view/bar-menu';
import { RowFilterMenu, showsTabs } from './row-filter-menu';

interface RowFilterButtonProps {
  filters: ViewRowFilters;
  rowState: RowStateStore;
  /** True while the device is offline, for example, because the rows are then read without a filter. */
  disabled?: boolean;
}

/** The 篩選 button in the toolbar of a page with views. */
export function RowFilterButton({ filters, rowState, disabled = false }: RowFilterButtonProps) {
  const picked = usePickedRowState(rowState);
  const tabs = disabled ? [] : filters.tabs;
  const view = disabled ? 'rows' : picked;
  return (
    <BarMenu
      icon="filter"
      label={ROW_FILTER_WORDS.filter}
      tip={ROW_FILTER_WORDS.filter}
      count={tabs.reduce((sum, { count }) => sum + count, view === 'rows' ? 0 : 1)}
      disabled={disabled}
      className={`max-w-[calc(100vw-2rem)] ${showsTabs(tabs) ? 'w-120' : 'w-72'}`}
    >
      {(focus) => (
        <RowFilterMenu
          tabs={tabs}
          view={view}
          canClear={filters.canClear(picked)}
          onClear={filters.clearAll}
          onPickView={filters.pickView}
          focus={focus}
        />
      )}
    </BarMenu>
  );
}
