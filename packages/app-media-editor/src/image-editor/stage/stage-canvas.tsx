import { viewportScaleOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import { typedLayerIdOf } from '@velmora/hooks/media-editor/image-editor/typed-layer-id';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useConnectivity } from '@velmora/hooks/platform/connectivity-context';
import Konva from 'konva';
import { type CSSProperties, useLayoutEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useEditor } from '../editor-context';
import { StageLayerBar } from '../layers/stage-layer-bar';
import { TypingBox } from '../text-mode/typing-box';
import { useEditorStage } from './editor-stage';
import { createStageLayerGeometry } from './layer-geometry';
import { useOfferLayerGeometry } from './layer-geometry-provider';
import { loadPicture } from './load-picture';
import { markColoursOf } from './mark-colours';
import { createPictureSources } from './picture-sources';
import { usePointerSession } from './pointer-session';
import { canvasSizeOf } from './scene-environment';
import { createEditorScene } from './scene-parts';
import { createStageGeometry } from './stage-geometry';
import { offerStagePictures } from './stage-pictures';
import { useStageViewport } from './stage-placement';
import { useStageTextBoxes } from './text/use-stage-text-boxes';

/**
 * The canvas of the editor. A background element of the canvas's size scrolls, and the stage with the layers only
 * covers the visible part. So no more than that is drawn, however large the canvas and the zoom are.
 */
export function StageCanvas() {
  const { store } = useEditor();
  const { width, height } = useStore(store, (state) => state.canvasSize);
  const scale = viewportScaleOf(useStore(store, (state) => state.canvasZoom));

  const [scrollBox, setScrollBox] = useState<HTMLDivElement | null>(null);
  const [paper, setPaper] = useState<HTMLDivElement | null>(null);
  const [anchor, setAnchor] = useState<HTMLDivElement | null>(null);
  const [container, setContainer] = useState<HTMLDivElement | null>(null);

  const [geometry] = useState(createStageGeometry);
  const mediaFiles = useMediaFiles();
  const connectivity = useConnectivity();
  const pointerSession = usePointerSession();
  const editorStage = useEditorStage(Konva, container);
  const textBoxes = useStageTextBoxes(store);

  const stage = editorStage?.stage;
  const layerGeometry = useMemo(
    () => (stage && textBoxes ? createStageLayerGeometry({ store, stage, geometry, textBoxes }) : null),
    [store, stage, geometry, textBoxes],
  );
  useOfferLayerGeometry(layerGeometry);
  useStageViewport({ store, editorStage, scrollBox, paper, anchor, geometry });

  // The cleanup of a layout effect runs before that of the effects that destroy the stage and the text boxes.
  useLayoutEffect(() => {
    if (!editorStage || !textBoxes) return;
    const { stage: drawnStage, layers, marks } = editorStage;
    const pictureSources = createPictureSources((address) => loadPicture(mediaFiles, address));
    const scene = createEditorScene({
      konva: Konva,
      store,
      stage: drawnStage,
      layersScene: layers.scene,
      marksScene: marks.scene,
      geometry,
      requestDraw: () => void drawnStage.batchDraw(),
      pictureSources,
      canvasSize: canvasSizeOf(store),
      textBox: textBoxes.textBox,
      textBoxes,
      typedLayerId: typedLayerIdOf(store),
      markColours: markColoursOf(drawnStage.container()),
      pointerSession,
    });
    const removePictures = offerStagePictures(store, pictureSources);
    const stopWatching = watchBackOnline(connectivity, pictureSources.loadFailedAgain);
    return () => {
      stopWatching();
      removePictures();
      scene.stop();
      pictureSources.release();
    };
  }, [editorStage, textBoxes, store, geometry, mediaFiles, connectivity, pointerSession]);

  const paperStyle = {
    width: width * scale,
    height: height * scale,
    '--paper-scale': scale,
  } as CSSProperties;
  return (
    <div ref={setScrollBox} className={SCROLL_BOX_CLASS}>
      <div className={AROUND_PAPER_CLASS}>
        <div ref={setPaper} className={PAPER_CLASS} style={paperStyle} data-test="image-editor-paper" />
        {/* This is clipped, so that only the background element decides how far the canvas can scroll. */}
        <div className="absolute inset-0 overflow-clip">
          <div ref={setAnchor} className="absolute size-0">
            <div ref={setContainer} className="absolute top-0 left-0" data-test="image-editor-stage" />
            {textBoxes && <TypingBox geometry={geometry} textBoxes={textBoxes} />}
          </div>
        </div>
      </div>
      <StageLayerBar />
    </div>
  );
}

const SCROLL_BOX_CLASS =
  'min-w-0 flex-1 overflow-auto bg-surface [overflow-anchor:none] max-md:[scrollbar-width:none]';

/**
 * The margin is as wide as the tools that float above the canvas, so that every part of it can be scrolled out from
 * under them. In a narrow window, the toolbar at the top has two rows.
 */
const AROUND_PAPER_CLASS =
  'relative grid min-h-full w-max min-w-full place-content-center px-22 py-20 max-lg:pt-30 max-lg:pb-12 max-md:p-6 max-md:pb-[calc(5.25rem+env(safe-area-inset-bottom))]';

/** The checkerboard shows what is transparent in the saved picture. It is the same in the dark theme. */
const PAPER_CLASS =
  '[--square:max(8px,calc(16px*var(--paper-scale)))] bg-[conic-gradient(var(--color-gray-50)_25%,white_0_50%,var(--color-gray-50)_0_75%,white_0)] bg-size-[calc(2*var(--square))_calc(2*var(--square))] shadow-md outline outline-ink/15';
