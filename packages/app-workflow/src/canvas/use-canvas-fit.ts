import { fitsOnLoad } from '@velmora/core/workflow/canvas/fits-on-load';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useNodesInitialized } from '@xyflow/react';
import { useEffect, useRef, useState } from 'react';

/** Shows the whole graph once for each workflow that is opened. Nothing else moves the view by itself. */
export function useCanvasFit(graph: GraphStore, showAll: () => void): void {
  const isMeasured = useNodesInitialized();
  // A state and not a ref, since it has to run the effect below. The cards of a copied workflow have the same ids as
  // before, so `isMeasured` may not change when it is opened.
  const [waiting, setWaiting] = useState(() => {
    const { graph: held, loadCount } = graph.getState();
    return held.nodes.length > 0 ? loadCount : null;
  });
  const fitted = useRef<number | null>(null);

  useEffect(
    () =>
      graph.subscribe((now, before) => {
        if (now.loadCount !== before.loadCount) setWaiting(fitsOnLoad(before, now) ? now.loadCount : null);
        else if (now.graph !== before.graph) setWaiting(null);
      }),
    [graph],
  );

  useEffect(() => {
    if (waiting === null || !isMeasured || fitted.current === waiting) return;
    fitted.current = waiting;
    showAll();
  }, [waiting, isMeasured, showAll]);
}
