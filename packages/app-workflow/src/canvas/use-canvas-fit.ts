import { fitsOnLoad } from '@velmora/core/workflow/canvas/fits-on-load';
import type { GraphState, GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useNodesInitialized } from '@xyflow/react';
import { useEffect, useRef, useState } from 'react';

/** Shows the whole graph once for each workflow that is opened or imported. Later edits do not move the view. */
export function useCanvasFit(graph: GraphStore, showAll: () => void): void {
  const isMeasured = useNodesInitialized();
  // This is a state and not a ref, because it must run the effect below. The cards of a copied workflow have the same
  // ids as before, so `isMeasured` may not change when it is opened.
  const [waiting, setWaiting] = useState(() => {
    const now = graph.getState();
    return now.graph.nodes.length > 0 ? loadKeyOf(now) : null;
  });
  const fitted = useRef<string | null>(null);

  useEffect(
    () =>
      graph.subscribe((now, before) => {
        if (now.loadCount !== before.loadCount) setWaiting(fitsOnLoad(before, now) ? loadKeyOf(now) : null);
        else if (now.replaceCount !== before.replaceCount) setWaiting(loadKeyOf(now));
        else if (now.graph !== before.graph) setWaiting(null);
      }),
    [graph],
  );

  useEffect(() => {
    if (waiting === null || fitted.current === waiting) return;
    // React Flow never calls an empty graph measured.
    if (!isMeasured && graph.getState().graph.nodes.length > 0) return;
    fitted.current = waiting;
    showAll();
  }, [graph, waiting, isMeasured, showAll]);
}

/** Returns another value for each new graph on the canvas. */
const loadKeyOf = ({ loadCount, replaceCount }: GraphState) => `${loadCount} ${replaceCount}`;
