/*
 * Shows the right-click menu for whatever was clicked on the canvas. The clicked node is looked up
 * by name in the current graph at each render, so the rows follow its pin, disabled and lock state
 * while the menu is open. canvasMenuRows turns that state into rows, and PointMenu gets them with
 * the point to open at.
 */
import { canvasMenuRows, type CanvasMenuHandlers } from '@velmora/core/workflow/canvas/canvas-menu-rows';
import { noteLocked } from '@velmora/core/workflow/graph/sticky-notes';
import { STICKY_NOTE } from '@velmora/core/workflow/graph/workflow-graph';
import { hasPin } from '@velmora/core/workflow/pinned-data/pinned-data';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { PointMenu } from '@velmora/ui/menu/point-menu';
import type { CanvasMenu } from './use-canvas-menu';

export interface CanvasContextMenuProps {
  menu: CanvasMenu | null;
  graph: GraphStore;
  editable: boolean;
  handlers: CanvasMenuHandlers;
  onClose: () => void;
}

export function CanvasContextMenu({
  menu,
  graph: store,
  editable,
  handlers,
  onClose,
}: CanvasContextMenuProps) {
  const graph = useGraph(store, (state) => state.graph);
  const node = menu?.on === 'node' ? graph.nodes.find(({ name }) => name === menu.target) : undefined;
  const state = {
    editable,
    pinned: node !== undefined && hasPin(graph, node.name),
    disabled: node?.disabled === true,
    note: node?.type === STICKY_NOTE,
    locked: node !== undefined && noteLocked(node),
  };
  // If the node is deleted or renamed while its menu is open, its name finds nothing. The rows are
  // then empty and PointMenu gets null as its point.
  const isGone = menu?.on === 'node' && !node;
  const rows = menu && !isGone ? canvasMenuRows(menu.on, state, handlers) : [];
  return <PointMenu at={rows.length > 0 ? menu?.at : null} rows={rows} onClose={onClose} />;
}
