/*
 * Draws the checkbox that ticks one row; it reads the state from the shared selection store and
 * leaves the change to the caller.
 */
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { useRowTicked, type RowSelectionStore } from '@velmora/hooks/dataset/bulk/row-selection-store';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';

interface TickCellProps {
  ticks: RowSelectionStore;
  row: CustomDataRow;
  /**
   * `on` is the state wanted after the press, so a ticked row reports false.
   */
  onTick: (on: boolean, isShiftHeld: boolean) => void;
}

export function TickCell({ ticks, row, onTick }: TickCellProps) {
  const isTicked = useRowTicked(ticks, row.id);
  return (
    <Checkbox
      data-test="row-tick"
      aria-label={BULK_WORDS.selectRow(row.title)}
      checked={isTicked}
      onClick={(event) => onTick(!isTicked, event.shiftKey)}
      className="m-2.5 mb-2.25"
    />
  );
}
