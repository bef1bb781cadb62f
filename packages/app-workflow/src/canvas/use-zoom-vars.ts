import { useReactFlowStoreApi } from '@xyflow/react';
import { useEffect } from 'react';

/**
 * Writes the zoom onto the element, for parts that keep their size on the screen. Nothing is drawn again for it:
 * `--wf-zoom` is the zoom, `--wf-unzoom` what undoes it.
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
