import { useDragValue } from '@velmora/app-shared/hooks/use-drag-value';
import {
  DEFAULT_PANE_WIDTHS,
  dragPanes,
  panesTemplate,
  readPaneWidths,
  samePaneWidths,
  shownPanes,
  type NodePane,
  type PaneWidths,
} from '@velmora/core/workflow/node-data/pane-widths';
import { usePersistedJson } from '@velmora/hooks/shared/use-persisted-json';
import { useRef, type MouseEvent } from 'react';

const WIDTHS_KEY = 'workflow:nodePaneWidths';

/** The panes of the window of a node and their widths. `rowWidth` tells, in pixels, how wide all of them are. */
export function useNodePanes(hasInput: boolean, rowWidth: () => number) {
  const [kept, save] = usePersistedJson(WIDTHS_KEY, readPaneWidths);
  const order = shownPanes(hasInput);
  const grabbed = useRef({ divider: -1, rowPx: 0 });

  const keep = (widths: PaneWidths) => {
    if (!samePaneWidths(widths, kept)) save(widths);
  };
  const { dragging, start } = useDragValue<PaneWidths>({
    from: () => kept,
    move: (from, { x }) => dragPanes(from, order, grabbed.current.divider, x, grabbed.current.rowPx),
    commit: keep,
  });

  return {
    order,
    /** The columns of the grid that holds the panes. */
    template: panesTemplate(dragging ?? kept, order),
    /** The divider on the right edge of a pane. Below 0 for the last pane. */
    dividerFor(pane: NodePane): number {
      const at = order.indexOf(pane);
      return at < order.length - 1 ? at : -1;
    },
    grabDivider(divider: number, press: MouseEvent) {
      // The second press of a double click.
      if (press.detail >= 2) return keep({ ...DEFAULT_PANE_WIDTHS });
      grabbed.current = { divider, rowPx: rowWidth() };
      start(press.nativeEvent);
    },
    isDragging: dragging !== null,
  };
}
