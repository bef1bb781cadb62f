import { cn } from '@velmora/core/look/cn';
import { noneWords, loadedRead, wordsForNoRows } from '@velmora/core/async/read';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

export interface AddNodeButtonProps {
  /** True if the canvas is empty. The button is then in the middle, and otherwise in a corner. */
  isFirst: boolean;
  onAdd: () => void;
}

/** A visible button for 「新增節點」. The other ways to open it start with a right click. */
export const AddNodeButton = ({ isFirst, onAdd }: AddNodeButtonProps) => (
  <div
    className={cn(
      'pointer-events-none absolute z-10 flex flex-col items-center justify-center gap-3 text-muted',
      isFirst ? 'inset-0' : 'top-4 right-4',
    )}
  >
    {isFirst && wordsForNoRows(loadedRead([]), noneWords('還沒有節點。'))}
    <Button
      data-over-canvas
      variant="outline"
      className="pointer-events-auto bg-surface-2 text-ink not-disabled:hover:bg-surface"
      onClick={onAdd}
    >
      <Icon name="plus" />
      新增節點
    </Button>
  </div>
);
