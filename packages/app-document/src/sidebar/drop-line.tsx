import { cn } from '@velmora/core/look/cn';
import { indentOf } from '@velmora/core/document/tree/shown-tree-rows';

/** Shows where a dragged page would be dropped. It starts at the indent that the page would have. */
export function DropLine({ side, depth }: { side: 'before' | 'after'; depth: number }) {
  return (
    <div
      data-test="page-drop-line"
      style={{ left: indentOf(depth) }}
      className={cn(
        'pointer-events-none absolute right-0 z-10 h-0.5 rounded-full bg-primary',
        side === 'before' ? '-top-px' : '-bottom-px',
      )}
    />
  );
}
