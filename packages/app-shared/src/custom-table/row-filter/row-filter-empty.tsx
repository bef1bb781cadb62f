import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { Button } from '@velmora/ui/button/button';

interface RowFilterEmptyProps {
  /** Off where the view itself keeps every filter that is set. */
  canClear: boolean;
  onClear: () => void;
}

/** Stands in place of the rows when the Row Filter leaves none. */
export function RowFilterEmpty({ canClear, onClear }: RowFilterEmptyProps) {
  return (
    <div
      data-test="row-filter-empty"
      className="flex flex-col items-center gap-3 px-4 py-16 text-sm text-muted"
    >
      <p>{ROW_FILTER_WORDS.leftNothing}</p>
      {canClear && (
        <Button variant="outline" size="toolbar" onClick={onClear}>
          {ROW_FILTER_WORDS.clear}
        </Button>
      )}
    </div>
  );
}
