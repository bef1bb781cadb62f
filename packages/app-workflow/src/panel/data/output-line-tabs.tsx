import { cn } from '@velmora/core/look/cn';
import { outputLineLabel } from '@velmora/core/workflow/canvas/node-lines';
import { itemCountText } from './data-pane-words';

export interface OutputLineTabsProps {
  lines: readonly (readonly unknown[])[];
  lineNames: readonly string[];
  /** Whether the items are read. Until then, no output is called empty. */
  known: boolean;
  open: number;
  onOpen: (line: number) => void;
}

/** One tab for each output of the node. The counts are those of all items, even during a search. */
export function OutputLineTabs({ lines, lineNames, known, open, onOpen }: OutputLineTabsProps) {
  return (
    <div
      role="group"
      aria-label="輸出線"
      className="flex shrink-0 gap-1 overflow-x-auto border-b border-line px-3"
    >
      {lines.map((items, line) => (
        <button
          // oxlint-disable-next-line react/no-array-index-key -- an output is identified by its index
          key={line}
          type="button"
          aria-pressed={line === open}
          onClick={() => onOpen(line)}
          className={cn(
            'shrink-0 cursor-pointer border-b-2 px-2 py-1.5 text-xs transition-colors',
            line === open
              ? 'border-primary font-medium text-primary-ink'
              : 'border-transparent text-muted hover:text-ink',
          )}
        >
          {outputLineLabel(lineNames, line)}
          {known && ` (${itemCountText(items.length)})`}
        </button>
      ))}
    </div>
  );
}
