/*
 * Reads the running resize, rotation and text scaling from the editor store and draws a small tip
 * for each one that is active. The store supplies both the value and the point, so nothing here
 * listens to the pointer. Each tip is a portal in the body that ignores pointer events, so it
 * cannot get in the way of the drag.
 */
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import { titleBarHeight } from '@velmora/core/web/title-bar-height';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { type ReactNode, useState } from 'react';
import { createPortal } from 'react-dom';
import { useEditor } from '../editor-context';

/** Shows the size or the angle of a layer beside the pointer, while the layer is resized or rotated. */
export function TransformTooltips() {
  const { store } = useEditor();
  const isResizing = useImageEditorStore(store, (state) => state.isResizing);
  const { width, height } = useImageEditorStore(store, (state) => state.resizeDimensions);
  const resizePoint = useImageEditorStore(store, (state) => state.resizeTooltipPos);
  const isRotating = useImageEditorStore(store, (state) => state.isRotatingAny);
  const angle = useImageEditorStore(store, (state) => state.rotationTooltipAngle);
  const rotationPoint = useImageEditorStore(store, (state) => state.rotationTooltipPos);
  // Null means that no text is being scaled. The check below compares with null, so that a value
  // of 0 would still be shown.
  const textPercent = useImageEditorStore(store, (state) => state.textScalePercent);
  const textPoint = useImageEditorStore(store, (state) => state.textScaleTooltipPos);

  return (
    <>
      {isResizing && <TransformTip at={resizePoint}>{`W: ${width}px, H: ${height}px`}</TransformTip>}
      {isRotating && <TransformTip at={rotationPoint}>{`${angle}°`}</TransformTip>}
      {textPercent !== null && textPoint && <TransformTip at={textPoint}>{`${textPercent}%`}</TransformTip>}
    </>
  );
}

/**
 * In pixels, to the right of the point and below it.
 */
const DISTANCE = 16;

/** The tooltip can be anywhere below the title bar, because the pointer may leave the editor during a drag. */
function TransformTip({ at, children }: { at: Point; children: ReactNode }) {
  // The height is read once, when the tip mounts, which happens anew for each drag. It is the
  // upper limit for the tip: with a height of 40, a point at y = 10 gives 26, which is raised to
  // 40, while y = 100 gives 116.
  const [topEdge] = useState(titleBarHeight);
  return createPortal(
    <div
      data-test="transform-tip"
      className="pointer-events-none fixed z-10000 rounded-md bg-gray-900 px-2 py-1 text-[13px] font-bold whitespace-nowrap text-white shadow-md"
      style={{ left: at.x + DISTANCE, top: Math.max(at.y + DISTANCE, topEdge) }}
    >
      {children}
    </div>,
    document.body,
  );
}
