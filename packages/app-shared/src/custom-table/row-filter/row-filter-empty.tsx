import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { loadedRead } from '@velmora/core/async/read';
import { Button } from '@velmora/ui/button/button';
import { ReadLine } from '@velmora/ui/status/read-line';

interface RowFilterEmptyProps {
  /** False if the remaining filters are part of the view itself. */
  canClear: boolean;
  onClear: () => void;
}

/** Shown in place of the rows if the Row Filter matches none. */
export const RowFilterEmpty = ({ canClear, onClear }: RowFilterEmptyProps) => (
  <div data-test="row-filter-empty" className="flex flex-col items-center gap-3 px-4 py-16">
    <ReadLine read={loadedRead([])} none={ROW_FILTER_WORDS.leftNothing} />
    {canClear && (
      <Button variant="outline" size="toolbar" onClick={onClear}>
        {ROW_FILTER_WORDS.clear}
      </Button>
    )}
  </div>
);
