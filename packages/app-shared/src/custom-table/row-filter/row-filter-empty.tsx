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
      <p>沒有符合篩選條件的資料</p>
      {canClear && (
        <Button variant="outline" size="toolbar" onClick={onClear}>
          清除篩選
        </Button>
      )}
    </div>
  );
}
