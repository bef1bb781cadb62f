/*
 * Keeps the canvas point for a new node, which also tells whether the search window is open: null
 * means closed. openAt sets the point, pick adds the node there and opens it, and close clears the
 * point. pick does not clear it, so its caller must also call close. The actions are created once
 * and read the current values through useLatest.
 */
import { newNodeFor } from '@velmora/core/workflow/canvas/new-node';
import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useState } from 'react';

export interface AddNodeParts {
  graph: GraphStore;
  editable: boolean;
  onOpenNode: (node: GraphNode, isNew: boolean) => void;
}

/** The 「新增節點」 window with the node types. The new node is placed at the given point of the canvas. */
export function useAddNode(parts: AddNodeParts) {
  const [searchAt, setSearchAt] = useState<Point | null>(null);
  const latest = useLatest({ ...parts, searchAt });
  const [acts] = useState(() => ({
    openAt(point: Point) {
      if (latest.read().editable) setSearchAt(point);
    },
    close: () => setSearchAt(null),
    pick(type: NodeType) {
      const { graph, editable, onOpenNode, searchAt: at } = latest.read();
      // Whether the workflow is editable is checked again, because that can change between opening
      // the window and picking a type.
      if (!at || !editable) return;
      const usedPositions = graph.getState().graph.nodes.map(({ position }) => position);
      onOpenNode(graph.getState().add(newNodeFor(type, at, usedPositions)), true);
    },
  }));
  return { ...acts, searchAt };
}
