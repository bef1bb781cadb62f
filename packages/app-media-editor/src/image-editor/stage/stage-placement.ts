import { viewportScaleOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import type { EditorStage } from './editor-stage';
import { NOT_PLACED, type StageGeometry, type StageViewport } from './stage-geometry';

/** The elements that decide the position of a stage. It is only set once all of them exist. */
export interface StagePlace {
  editorStage: EditorStage | null;
  scrollBox: HTMLElement | null;
  /** The background element, with the size of the canvas at its zoom. Only this element makes the canvas scroll. */
  paper: HTMLElement | null;
  /**
   * Contains the stage, and is moved to the corner of the visible area. It is inside of the scrolled content, because
   * the browser scrolls before any script runs, and the layers would otherwise jump on the background.
   */
  anchor: HTMLElement | null;
  geometry: StageGeometry;
}

/** Keeps the stage exactly over the visible area, and the layers exactly over the background. */
export function useStageViewport({
  store,
  editorStage,
  scrollBox,
  paper,
  anchor,
  geometry,
}: StagePlace & { store: ImageEditorStore }): void {
  const zoom = useStore(store, (state) => state.canvasZoom);
  const canvasSize = useStore(store, (state) => state.canvasSize);

  // This runs before the paint, so that the background and the layers always have the same scale.
  useLayoutEffect(() => {
    if (scrollBox && paper) {
      const before = geometry.viewport();
      if (before === NOT_PLACED) showTop(scrollBox, paper);
      else keepMiddle(scrollBox, paper, before, zoom);
    }
    placeStage({ editorStage, scrollBox, paper, anchor, geometry }, zoom);
  }, [editorStage, scrollBox, paper, anchor, geometry, zoom, canvasSize]);

  useEffect(() => {
    if (!editorStage || !scrollBox || !paper || !anchor) return;
    const place = () =>
      placeStage({ editorStage, scrollBox, paper, anchor, geometry }, store.getState().canvasZoom);
    scrollBox.addEventListener('scroll', place, { passive: true });
    const sizes = new ResizeObserver(place);
    sizes.observe(scrollBox);
    sizes.observe(paper);
    return () => {
      scrollBox.removeEventListener('scroll', place);
      sizes.disconnect();
    };
  }, [store, editorStage, scrollBox, paper, anchor, geometry]);
}

/** `zoom` is in percent. */
function placeStage({ editorStage, scrollBox, paper, anchor, geometry }: StagePlace, zoom: number): void {
  if (!editorStage || !scrollBox || !paper || !anchor) return;
  const { stage, layers, marks } = editorStage;
  const viewport = stageViewportOf(scrollBox, paper, zoom);
  const { size, offset, scale } = viewport;
  anchor.style.left = `${scrollBox.scrollLeft}px`;
  anchor.style.top = `${scrollBox.scrollTop}px`;
  stage.size(size);
  for (const { scene } of [layers, marks]) scene.setAttrs({ ...offset, scaleX: scale, scaleY: scale });
  geometry.place(viewport, stage.content);
  stage.batchDraw();
}

const FIRST_GAP = 32;

/**
 * Scrolls past the space that is reserved for a toolbar, because there is none at first, and the lower end of the
 * canvas would be out of view.
 */
function showTop(scrollBox: HTMLElement, paper: HTMLElement): void {
  scrollBox.scrollTop += paperCornerIn(scrollBox, paper).y - FIRST_GAP;
}

/** After a change of the zoom, the same point is in the middle of the view, as far as it can be scrolled there. */
function keepMiddle(scrollBox: HTMLElement, paper: HTMLElement, before: StageViewport, zoom: number): void {
  const { size, offset } = before;
  const growth = viewportScaleOf(zoom) / before.scale;
  if (growth === 1) return;
  const corner = paperCornerIn(scrollBox, paper);
  const wayOf = (now: number, was: number, length: number) =>
    now - (length / 2 - (length / 2 - was) * growth);
  scrollBox.scrollBy(wayOf(corner.x, offset.x, size.width), wayOf(corner.y, offset.y, size.height));
}

function stageViewportOf(scrollBox: HTMLElement, paper: HTMLElement, zoom: number): StageViewport {
  return {
    size: { width: scrollBox.clientWidth, height: scrollBox.clientHeight },
    offset: paperCornerIn(scrollBox, paper),
    scale: viewportScaleOf(zoom),
  };
}

/** Rounds to whole screen pixels, as the browser does for the background. Otherwise every picture would be blurred. */
function paperCornerIn(scrollBox: HTMLElement, paper: HTMLElement): Point {
  const view = scrollBox.getBoundingClientRect();
  const corner = paper.getBoundingClientRect();
  const onPixel = (way: number) => Math.round(way * devicePixelRatio) / devicePixelRatio;
  return {
    x: onPixel(corner.x - view.x - scrollBox.clientLeft),
    y: onPixel(corner.y - view.y - scrollBox.clientTop),
  };
}
