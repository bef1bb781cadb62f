import { cn } from '@velmora/core/look/cn';
import {
  DEFAULT_PANE_WIDTHS,
  NARROWEST_PANE_PX,
  PANE_LABELS,
  panesTemplate,
  shownPanes,
  type NodePane,
} from '@velmora/core/workflow/node-data/pane-widths';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useRef, type CSSProperties, type ReactNode, type MouseEvent } from 'react';
import { DragCover } from '../../dragged-widths/drag-cover';
import { useDraggedWidths } from '../../dragged-widths/use-dragged-widths';

/**
 * A data pane scrolls by itself, and stays in view while the window scrolls with the form. Only the form makes the
 * window higher.
 */
const DATA_PANE_CLASS =
  'h-64 xl:sticky xl:top-(--window-head) xl:h-full xl:contain-size xl:max-h-[calc(100vh-var(--spacing-title-bar)-var(--window-head)-1rem-1px)]';

export interface PaneRowProps {
  /** Null for a trigger, which has no input. */
  input: ReactNode;
  middle: ReactNode;
  output: ReactNode;
}

/** The panes of the window, side by side if there is room. Dragging a divider renders only this component. */
export function PaneRow(panes: PaneRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const order = shownPanes(panes.input !== null);
  const { widths, dragged, pressEdge } = useDraggedWidths<NodePane>({
    storageKey: 'workflow:nodePaneWidths',
    first: DEFAULT_PANE_WIDTHS,
    order,
    rowWidth: () => row.current?.clientWidth ?? 0,
    narrowestPx: () => NARROWEST_PANE_PX,
  });
  const draw = (pane: NodePane, at: number) => (
    <div
      key={pane}
      className={cn(
        'relative min-w-0 border-line not-last:border-b xl:not-last:border-r xl:not-last:border-b-0',
        pane !== 'middle' && 'bg-surface-4',
      )}
    >
      {pane === 'middle' ? panes.middle : <div className={DATA_PANE_CLASS}>{panes[pane]}</div>}
      {at < order.length - 1 && (
        <PaneDivider pane={PANE_LABELS[pane]} onGrab={(press) => pressEdge(pane, press)} />
      )}
    </div>
  );
  return (
    <div
      ref={row}
      style={{ '--panes': panesTemplate(widths, order) } as CSSProperties}
      className="grow xl:grid xl:grid-cols-(--panes)"
    >
      {order.map(draw)}
      {dragged && <DragCover cursor="col-resize" />}
    </div>
  );
}

interface PaneDividerProps {
  /** The name of the pane on the left. */
  pane: string;
  onGrab: (press: MouseEvent) => void;
}

/** The right edge of a pane, which can be dragged. It exists only if the panes are side by side. */
export function PaneDivider({ pane, onGrab }: PaneDividerProps) {
  return (
    <Tooltip content="拖曳調整寬度，雙擊還原預設寬度">
      <div
        role="separator"
        aria-orientation="vertical"
        aria-label={`調整${pane}的寬度`}
        onMouseDown={onGrab}
        className="absolute inset-y-0 right-0 z-20 w-1 cursor-col-resize transition-colors hover:bg-primary max-xl:hidden"
      />
    </Tooltip>
  );
}
