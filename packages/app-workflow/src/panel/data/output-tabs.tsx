import { cn } from '@velmora/core/look/cn';
import { outputLabel } from '@velmora/core/workflow/canvas/inputs-and-outputs';
import { itemCountText } from './data-pane-words';

export interface OutputTabsProps {
  itemLists: readonly (readonly unknown[])[];
  outputNames: readonly string[];
  /** Whether the items are read. Until then, no output is called empty. */
  known: boolean;
  open: number;
  onOpen: (output: number) => void;
}

/** One tab for each output of the node. The counts are those of all items, even during a search. */
export function OutputTabs({ itemLists, outputNames, known, open, onOpen }: OutputTabsProps) {
  return (
    <div
      role="group"
      aria-label="輸出線"
      className="flex shrink-0 gap-1 overflow-x-auto border-b border-line px-3"
    >
      {itemLists.map((items, output) => (
        <button
          // oxlint-disable-next-line react/no-array-index-key -- an output is identified by its index
          key={output}
          type="button"
          aria-pressed={output === open}
          onClick={() => onOpen(output)}
          className={cn(
            'shrink-0 cursor-pointer border-b-2 px-2 py-1.5 text-xs transition-colors',
            output === open
              ? 'border-primary font-medium text-primary-ink'
              : 'border-transparent text-muted hover:text-ink',
          )}
        >
          {outputLabel(outputNames, output)}
          {known && ` (${itemCountText(items.length)})`}
        </button>
      ))}
    </div>
  );
}
