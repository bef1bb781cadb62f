/*
 * Shows a layer's whole picture in a full-page window, with a crop box that can be dragged. Each
 * render works out the shown size and the centred corner from the room available, useCropBox turns
 * presses into a box and a pending change, and the Konva scene is redrawn from these values. The
 * layer is not altered here: the pending change leaves through onConfirm when the confirm button
 * is clicked.
 */
import { cropMeasuredSize, cropShownSize } from '@velmora/core/media-editor/image-editor/crop-box';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { pictureBoxIn, pictureSourceOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer, LayerChanges } from '@velmora/core/media-editor/image-editor/layer';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useMediaQuery } from '@velmora/hooks/shared/use-media-query';
import Konva from 'konva';
import { useLayoutEffect, useRef, useState } from 'react';
import { EditorIcon } from '../../parts/editor-icon';
import { FullPageWindow } from '../../parts/full-page-window';
import { PictureNote } from '../../parts/picture-note';
import { ToolbarIconButton } from '../../parts/toolbar-button';
import { useInnerSize } from '../../parts/use-inner-size';
import { useEditorStage } from '../../stage/editor-stage';
import { markColoursOf } from '../../stage/mark-colours';
import { useWholePicture } from '../../stage/use-whole-picture';
import { type CropScene, createCropScene } from './crop-scene';
import { useCropBox } from './use-crop-box';

export interface CropEditorProps {
  layer: ImageLayer;
  onCancel(): void;
  onConfirm(change: LayerChanges): void;
}

/** The window 裁切圖片, which shows the whole picture of a layer. */
export function CropEditor({ layer, onCancel, onConfirm }: CropEditorProps) {
  // State instead of a ref, because the stage and size hooks need another render once the element
  // exists.
  const [block, setBlock] = useState<HTMLDivElement | null>(null);
  const editorStage = useEditorStage(Konva, block);
  const blockSize = useInnerSize(block);
  const { picture, hasFailed } = useWholePicture(layer);
  const handleSize = useMediaQuery('(max-width: 768px)') ? 24 : 16;

  // Without a loaded picture there is no own size, and the shown size falls back to zero by zero.
  const own = picture && { width: picture.naturalWidth, height: picture.naturalHeight };
  const shown = own ? cropShownSize(cropMeasuredSize(layer, own), roomIn(blockSize)) : NOTHING_SHOWN;
  // Whole numbers keep the scene's sharp lines on the pixel grid. A block 801 wide with a picture
  // 500 wide gives Math.round(150.5), which is 151.
  const corner = {
    x: Math.round((blockSize.width - shown.width) / 2),
    y: Math.round((blockSize.height - shown.height) / 2),
  };
  const { box, change, press } = useCropBox(layer, {
    ...shown,
    // Measured at the call, since the block can move on the page without a render. The sum is the
    // picture's top left corner in the viewport, the system in which pointer events give clientX
    // and clientY.
    cornerInWindow() {
      const { x = 0, y = 0 } = block?.getBoundingClientRect() ?? {};
      return { x: x + corner.x, y: y + corner.y };
    },
  });

  const scene = useRef<CropScene>(null);
  // The scene gets its listener once, while press may differ after each render. Reading it at the
  // event avoids calling an outdated one.
  const latestPress = useLatest(press);
  // Builds the scene once per stage. It must stand before the drawing effect, because effects run
  // in order and the first draw on a new stage needs the scene in the ref.
  useLayoutEffect(() => {
    if (!editorStage) return;
    const { stage, layers, marks } = editorStage;
    const made = createCropScene(Konva, layers.scene, marks.scene, markColoursOf(stage.container()));
    made.onPress((...pressed) => latestPress.read()(...pressed));
    scene.current = made;
    return () => {
      made.destroy();
      scene.current = null;
    };
  }, [editorStage, latestPress]);
  // Has no dependency list, so it runs after every render, before the browser paints. Both groups
  // move to the corner, which lets the scene draw with 0,0 at the top left of the picture.
  useLayoutEffect(() => {
    if (!editorStage) return;
    const { stage, layers, marks } = editorStage;
    stage.size(blockSize);
    for (const sheet of [layers, marks]) sheet.scene.position(corner);
    const pictureBox = pictureBoxIn({ x: 0, y: 0, ...shown }, pictureSourceOf(layer), own);
    scene.current?.draw({ picture, pictureBox, shown, box, handleSize });
  });

  return (
    <FullPageWindow
      title="裁切圖片"
      start={
        <ToolbarIconButton label="取消" onClick={onCancel}>
          <EditorIcon name="x" size={18} />
        </ToolbarIconButton>
      }
      end={
        <ToolbarIconButton
          label="確定"
          active
          disabled={change === null}
          onClick={() => change && onConfirm(change)}
        >
          <EditorIcon name="check" size={18} />
        </ToolbarIconButton>
      }
      footer={
        <p className="shrink-0 px-3 py-4 text-center text-xs text-muted">
          拖曳角落調整大小，拖曳方框移動位置
        </p>
      }
    >
      <div className="relative min-h-0 flex-1">
        <div
          ref={setBlock}
          data-test="image-crop-stage"
          className="absolute inset-0 touch-none overflow-hidden"
        />
        {!picture && <PictureNote hasFailed={hasFailed} />}
      </div>
    </FullPageWindow>
  );
}

const NOTHING_SHOWN: Size = { width: 0, height: 0 };

/** The margin makes it possible to grab a handle at the edge of the picture. */
const MARGIN = 16;

/**
 * Takes the margin off both sides: 800 by 600 leaves 768 by 568.
 */
function roomIn({ width, height }: Size): Size {
  return { width: width - 2 * MARGIN, height: height - 2 * MARGIN };
}
