import { viewportScaleOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import type { EditorStage } from './editor-stage';
import { NOT_PLACED, type StageGeometry, type StageViewport } from './stage-geometry';

/** What a stage is placed by. Nothing is placed until all of it is there. */
export interface StagePlace {
  editorStage: EditorStage | null;
  scrollBox: HTMLElement | null;
  /** The canvas at its zoom. It alone makes the box scroll. */
  paper: HTMLElement | null;
  /**
   * Holds the stage, and is moved to the corner of what the window shows of the box. It lies in the scrolled content: the
   * browser scrolls before any script hears of it, and layers on a stage that stood still would jump about on the paper.
   */
  anchor: HTMLElement | null;
  geometry: StageGeometry;
}

/** Keeps the stage over the visible part of the scroll box, and the layers on the paper. */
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

  // Before the page is painted, so that the paper and its layers never show at different sizes.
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

/** `zoom`: percent. */
export function placeStage(
  { editorStage, scrollBox, paper, anchor, geometry }: StagePlace,
  zoom: number,
): void {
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

/** At first no toolbar is shown, and the room that is kept for it would push the foot of the paper out of sight. */
function showTop(scrollBox: HTMLElement, paper: HTMLElement): void {
  scrollBox.scrollTop += paperCornerIn(scrollBox, paper).y - FIRST_GAP;
}

/** After a change of the zoom, what was in the middle of the view is there again, as far as the box scrolls. */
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

/** On whole screen pixels, to which the browser moves the paper too. Between two of them, every picture would blur. */
function paperCornerIn(scrollBox: HTMLElement, paper: HTMLElement): Point {
  const view = scrollBox.getBoundingClientRect();
  const corner = paper.getBoundingClientRect();
  const onPixel = (way: number) => Math.round(way * devicePixelRatio) / devicePixelRatio;
  return {
    x: onPixel(corner.x - view.x - scrollBox.clientLeft),
    y: onPixel(corner.y - view.y - scrollBox.clientTop),
  };
}
