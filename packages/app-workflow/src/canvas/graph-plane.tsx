import type { CanvasEdge } from '@velmora/core/workflow/graph/canvas-cards';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import {
  Background,
  MiniMap,
  ReactFlow,
  useReactFlowStoreApi,
  type Connection,
  type Edge,
  type EdgeChangeset,
  type NodeChangeset,
  type OnNodeDrag,
} from '@xyflow/react';
import { memo, useEffect, useMemo, useState, type MouseEvent as ReactMouseEvent } from 'react';
import { useStore } from 'zustand';
import type { CanvasBlocks } from './canvas-blocks';
import { useConnectionCrossings } from './canvas-context';
import { withDrawnEnds } from './connections/drawn-ends';
import { DrawnConnection } from './connections/drawn-connection';
import { NodeCard } from './nodes/node-card';
import { StickyNoteCard } from './nodes/sticky-note-card';
import type { ShownCard, ShownCardsStore } from './shown-cards';
import { LARGEST_ZOOM, SMALLEST_ZOOM } from './view-limits';

// This object must stay the same, because React Flow would otherwise render every card again.
const NODE_TYPES = { trigger: NodeCard, node: NodeCard, unknown: NodeCard, sticky: StickyNoteCard };
const EDGE_TYPES = { graph: DrawnConnection };
const GRID: [number, number] = [16, 16];

/** The `z-index` of the connection under the pointer. It is below the cards, unless the connection crosses one. */
const HOVERED_LAYER = 2;
const CROSSING_LAYER = 4;

type ShownEdge = CanvasEdge & Pick<Edge, 'selected'>;

export interface GraphPlaneProps {
  graph: GraphStore;
  shown: ShownCardsStore;
  blocks: CanvasBlocks;
  editable: boolean;
  onNodeDragStop: OnNodeDrag<ShownCard>;
  onConnect: (connection: Connection) => void;
  onNodeMenu: (event: ReactMouseEvent, card: ShownCard) => void;
  onConnectionMenu: (event: ReactMouseEvent, edge: Pick<CanvasEdge, 'id'>) => void;
  onPaneMenu: (event: MouseEvent | ReactMouseEvent) => void;
  minimapOn: boolean;
}

/** The cards and connections. Only this component is rendered at each frame of a drag. */
export const GraphPlane = memo(function GraphPlane(props: GraphPlaneProps) {
  const { graph, shown, blocks, editable, onNodeDragStop, onConnect } = props;
  const { onNodeMenu, onConnectionMenu, onPaneMenu, minimapOn } = props;
  const cards = useStore(shown, (state) => state.cards);
  const { edges, onEdgesChange, setHovered } = useShownEdges(graph);

  // This runs after the cards have moved, so that a connection is calculated only once for its new ends and the new
  // position of the cards.
  useEffect(() => blocks.update(cards), [blocks, cards]);

  const [handlers] = useState(() => ({
    onNodesChange: (changes: NodeChangeset<ShownCard>) =>
      shown.setState((state) => ({ cards: changes.applyTo(state.cards as ShownCard[]) })),
    onEdgeMouseEnter: (_event: unknown, { id }: ShownEdge) => setHovered(id),
    onEdgeMouseLeave: () => setHovered(null),
  }));

  return (
    <ReactFlow<ShownCard, ShownEdge>
      {...handlers}
      nodes={cards as ShownCard[]}
      edges={edges}
      onEdgesChange={onEdgesChange}
      nodeTypes={NODE_TYPES}
      edgeTypes={EDGE_TYPES}
      nodesDraggable={editable}
      nodesConnectable={editable}
      onNodeDragStop={onNodeDragStop}
      onConnect={onConnect}
      isValidConnection={connectsTwoNodes}
      onNodeContextMenu={onNodeMenu}
      onEdgeContextMenu={onConnectionMenu}
      onPaneContextMenu={onPaneMenu}
      snapToGrid
      snapGrid={GRID}
      minZoom={SMALLEST_ZOOM}
      maxZoom={LARGEST_ZOOM}
      zoomOnDoubleClick={false}
      connectOnClick={false}
      // Turns off the keyboard shortcuts and the layer order of React Flow, because the canvas has its own.
      deleteKeyCode={null}
      panActivationKeyCode={null}
      disableKeyboardA11y
      nodesFocusable={false}
      edgesFocusable={false}
      zIndexMode="manual"
    >
      <Background gap={GRID[0]} size={1.5} />
      {minimapOn && (
        <MiniMap pannable zoomable ariaLabel="小地圖" className="rounded-lg border border-line shadow-md" />
      )}
    </ReactFlow>
  );
});

const connectsTwoNodes = ({ source, target }: Pick<Connection, 'source' | 'target'>) => source !== target;

/** Returns the connections of the graph, with whether they are selected or under the pointer. */
function useShownEdges(graph: GraphStore) {
  const cards = useGraph(graph, (state) => state.nodes);
  const stored = useGraph(graph, (state) => state.edges);
  const held = useMemo(() => withDrawnEnds(stored, cards), [stored, cards]);
  const [hovered, setHovered] = useState<string | null>(null);
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set());
  const crosses = useStore(
    useConnectionCrossings(),
    ({ crossing }) => hovered !== null && crossing.has(hovered),
  );

  const edges = useMemo(
    () =>
      held.map((edge): ShownEdge => {
        if (edge.id !== hovered) return picked.has(edge.id) ? { ...edge, selected: true } : edge;
        return {
          ...edge,
          selected: picked.has(edge.id),
          data: { ...edge.data, hovered: true } as CanvasEdge['data'],
          zIndex: crosses ? CROSSING_LAYER : HOVERED_LAYER,
        };
      }),
    [held, hovered, picked, crosses],
  );
  const { selectionStore } = useReactFlowStoreApi();
  const [onEdgesChange] = useState(
    () => (changes: EdgeChangeset<ShownEdge>) =>
      setPicked((was) => {
        // Dragging a rectangle selects only cards. React Flow would also highlight every connection between them.
        const isMarquee = selectionStore.getState().userSelectionRect !== null;
        const now = new Set(was);
        for (const { id, selected } of changes.getByType('select')) {
          if (selected && !isMarquee) now.add(id);
          else now.delete(id);
        }
        return now;
      }),
  );
  return { edges, onEdgesChange, setHovered };
}
