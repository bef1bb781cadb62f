import { PANE_LABELS, type NodePane } from '@velmora/core/workflow/node-data/pane-widths';
import { cn } from '@velmora/core/cn';
import { useRef, type CSSProperties, type ReactNode } from 'react';
import { PaneDivider } from './pane-divider';
import { useNodePanes } from './use-node-panes';

/** A pane of data scrolls inside itself, and stays in view while the form beside it scrolls the window. */
const DATA_PANE_CLASS =
  'h-64 xl:sticky xl:top-(--window-head) xl:h-full xl:max-h-[calc(100vh-var(--spacing-title-bar)-var(--window-head)-1rem-1px)]';

export interface PaneRowProps {
  /** Null for a trigger, which has no input. */
  input: ReactNode;
  middle: ReactNode;
  output: ReactNode;
}

/** The panes of the window, side by side where there is room. A drag of a divider draws this row alone. */
export function PaneRow(panes: PaneRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const { order, template, dividerFor, grabDivider, isDragging } = useNodePanes(
    panes.input !== null,
    () => row.current?.clientWidth ?? 0,
  );
  const draw = (pane: NodePane) => {
    const divider = dividerFor(pane);
    return (
      <div
        key={pane}
        className={cn(
          'relative min-w-0 border-line not-last:border-b xl:not-last:border-r xl:not-last:border-b-0',
          pane !== 'middle' && 'bg-surface-4',
        )}
      >
        {pane === 'middle' ? panes.middle : <div className={DATA_PANE_CLASS}>{panes[pane]}</div>}
        {divider >= 0 && (
          <PaneDivider pane={PANE_LABELS[pane]} onGrab={(press) => grabDivider(divider, press)} />
        )}
      </div>
    );
  };
  return (
    <div
      ref={row}
      style={{ '--panes': template } as CSSProperties}
      className="grow xl:grid xl:grid-cols-(--panes)"
    >
      {order.map(draw)}
      {isDragging && <div className="fixed inset-0 z-30 cursor-col-resize select-none" />}
    </div>
  );
}
