import { viewportScaleOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import type { EditorStage } from './editor-stage';
import type { StageGeometry, StageViewport } from './stage-geometry';

/** What a stage is placed by. Nothing is placed until all of it is there. */
export interface StagePlace {
  editorStage: EditorStage | null;
  scrollBox: HTMLElement | null;
  /** The canvas at its zoom. It alone makes the box scroll. */
  paper: HTMLElement | null;
  geometry: StageGeometry;
}

/** Keeps the stage over the visible part of the scroll box, and the layers on the paper. */
export function useStageViewport({
  store,
  editorStage,
  scrollBox,
  paper,
  geometry,
}: StagePlace & { store: ImageEditorStore }): void {
  const zoom = useStore(store, (state) => state.canvasZoom);
  const canvasSize = useStore(store, (state) => state.canvasSize);

  // Before the page is painted, so that the paper and its layers never show at different sizes.
  useLayoutEffect(() => {
    placeStage({ editorStage, scrollBox, paper, geometry }, zoom);
  }, [editorStage, scrollBox, paper, geometry, zoom, canvasSize]);

  useEffect(() => {
    if (!editorStage || !scrollBox || !paper) return;
    const place = () => placeStage({ editorStage, scrollBox, paper, geometry }, store.getState().canvasZoom);
    scrollBox.addEventListener('scroll', place, { passive: true });
    const sizes = new ResizeObserver(place);
    sizes.observe(scrollBox);
    sizes.observe(paper);
    return () => {
      scrollBox.removeEventListener('scroll', place);
      sizes.disconnect();
    };
  }, [store, editorStage, scrollBox, paper, geometry]);
}

/** `zoom`: percent. */
export function placeStage({ editorStage, scrollBox, paper, geometry }: StagePlace, zoom: number): void {
  if (!editorStage || !scrollBox || !paper) return;
  const { stage, layers, marks } = editorStage;
  const viewport = stageViewportOf(scrollBox, paper, zoom);
  const { size, offset, scale } = viewport;
  stage.size(size);
  for (const { scene } of [layers, marks]) scene.setAttrs({ ...offset, scaleX: scale, scaleY: scale });
  geometry.place(viewport, stage.content);
  stage.batchDraw();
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
