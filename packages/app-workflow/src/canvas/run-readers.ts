import {
  edgeRunStateOf,
  nodeRunStateOf,
  type EdgeRunState,
  type NodeRunState,
} from '@velmora/core/workflow/graph/node-run-state';
import type { RunStateStore } from '@velmora/hooks/workflow/run/run-state';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useMemo } from 'react';

/** How a node did in the watched run. Null when the run has not reached it. An event of another node draws nothing. */
export function useNodeRunState(store: RunStateStore, nodeName: string): NodeRunState | null {
  const rows = useRunState(store, (state) => state.rowsByNode.get(nodeName));
  return useMemo(() => nodeRunStateOf(rows), [rows]);
}

/** How the run went along the line between two nodes. */
export function useEdgeRunState(store: RunStateStore, from: string, to: string): EdgeRunState | undefined {
  return useRunState(store, ({ rowsByNode }) =>
    edgeRunStateOf(nodeRunStateOf(rowsByNode.get(from)), nodeRunStateOf(rowsByNode.get(to))),
  );
}
