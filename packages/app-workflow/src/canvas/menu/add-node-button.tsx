import { cn } from '@velmora/core/look/cn';
import { noneWords, there, wordsForNoRows } from '@velmora/core/async/read';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

export interface AddNodeButtonProps {
  /** The canvas is empty. The button then stands in its middle, and otherwise in a corner. */
  isFirst: boolean;
  onAdd: () => void;
}

/** The way to 「新增節點」 that everybody finds: the others begin with a right click. */
export const AddNodeButton = ({ isFirst, onAdd }: AddNodeButtonProps) => (
  <div
    className={cn(
      'pointer-events-none absolute z-10 flex flex-col items-center justify-center gap-3 text-muted',
      isFirst ? 'inset-0' : 'top-4 right-4',
    )}
  >
    {isFirst && wordsForNoRows(there([]), noneWords('還沒有節點。'))}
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
