/*
 * Passes the calendar's row filter to the shared filter button. While disabled, the button gets no
 * tabs and the view 'rows', whatever is picked.
 */
import { RowFilterButton } from '@velmora/app-shared/custom-table/row-filter/row-filter-button';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';

interface CalendarRowFilterProps {
  filter: ViewRowFilters;
  /** The picked Row State. */
  view: RowState;
  disabled?: boolean;
}

/**
 * `canClear` is still asked for the real `view`, even while the button shows 'rows'.
 */
export function CalendarRowFilter({ filter, view, disabled = false }: CalendarRowFilterProps) {
  return (
    <RowFilterButton
      disabled={disabled}
      tabs={disabled ? [] : filter.tabs}
      view={disabled ? 'rows' : view}
      canClear={filter.canClear(view)}
      onClear={filter.clearAll}
      onPickView={filter.pickView}
    />
  );
}
