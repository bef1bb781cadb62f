import { useReactFlowStoreApi } from '@xyflow/react';
import { useEffect } from 'react';

/**
 * Sets CSS variables for elements that keep their size on the screen: `--wf-zoom` is the zoom, and `--wf-unzoom` its
 * inverse. This renders nothing again.
 */
export function useZoomVars(element: HTMLElement | null): void {
  const { viewportStore } = useReactFlowStoreApi();
  useEffect(() => {
    if (!element) return;
    let written: number | null = null;
    const write = () => {
      const zoom = viewportStore.getState().transform[2] || 1;
      if (zoom === written) return;
      written = zoom;
      element.style.setProperty('--wf-zoom', String(zoom));
      element.style.setProperty('--wf-unzoom', String(1 / zoom));
    };
    write();
    const unsubscribe = viewportStore.subscribe(write);
    return () => {
      unsubscribe();
      element.style.removeProperty('--wf-zoom');
      element.style.removeProperty('--wf-unzoom');
    };
  }, [element, viewportStore]);
}
