import { useReactFlowStoreApi } from '@xyflow/react';
import { useEffect } from 'react';

/**
 * Sets the CSS variable `--wf-unzoom`, the inverse of the zoom, for the × buttons of the connections, which keep their
 * size on the screen. It is set around these buttons alone, because the browser calculates the styles of everything
 * inside again.
 */
export function useUnzoomVar(canvas: HTMLElement | null): void {
  const { viewportStore } = useReactFlowStoreApi();
  useEffect(() => {
    const buttons = canvas?.querySelector<HTMLElement>('.react-flow__edgelabel-renderer');
    if (!buttons) return;
    let written: number | null = null;
    const write = () => {
      const zoom = viewportStore.getState().transform[2] || 1;
      if (zoom === written) return;
      written = zoom;
      buttons.style.setProperty('--wf-unzoom', String(1 / zoom));
    };
    write();
    return viewportStore.subscribe(write);
  }, [canvas, viewportStore]);
}
