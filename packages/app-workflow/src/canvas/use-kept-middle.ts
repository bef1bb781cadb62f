import { useReactFlow, useReactFlowStoreApi } from '@xyflow/react';
import { useEffect } from 'react';

/**
 * Keeps the same point in the middle of the canvas when its size changes. Without this, the run panel that opens for a
 * run would cover the cards that are about to be highlighted.
 */
export function useKeptMiddle(): void {
  const { viewportStore } = useReactFlowStoreApi();
  const { getViewport, setViewport } = useReactFlow();
  useEffect(
    () =>
      viewportStore.subscribe((now, before) => {
        const [wider, higher] = [now.width - before.width, now.height - before.height];
        const isMeasured = before.width > 0 && before.height > 0 && now.width > 0 && now.height > 0;
        if (!isMeasured || (wider === 0 && higher === 0)) return;
        const { x, y, zoom } = getViewport();
        void setViewport({ x: x + wider / 2, y: y + higher / 2, zoom });
      }),
    [viewportStore, getViewport, setViewport],
  );
}
