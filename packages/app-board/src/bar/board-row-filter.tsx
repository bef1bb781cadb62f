/*
 * Connects the row state picked on the board, and the filters passed in, to the shared row filter
 * button.
 */
import { RowFilterButton } from '@velmora/app-shared/custom-table/row-filter/row-filter-button';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import { usePickedRowState } from '@velmora/hooks/table-view/row-state-store';
import { useBoard } from '../board-context';

interface BoardRowFilterProps {
  rowFilter: ViewRowFilters;
  disabled: boolean;
}

export function BoardRowFilter({ rowFilter, disabled }: BoardRowFilterProps) {
  const rowState = usePickedRowState(useBoard().stores.rowState);
  // While disabled, the button gets no tabs and the plain 'rows' view, whatever is picked.
  // canClear still follows the picked state.
  return (
    <RowFilterButton
      disabled={disabled}
      tabs={disabled ? [] : rowFilter.tabs}
      view={disabled ? 'rows' : rowState}
      canClear={rowFilter.canClear(rowState)}
      onClear={rowFilter.clearAll}
      onPickView={rowFilter.pickView}
    />
  );
}
