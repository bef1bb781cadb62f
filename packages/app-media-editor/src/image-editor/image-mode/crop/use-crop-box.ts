import {
  cropBoxOnOpen,
  croppedLayerChange,
  movedCropBox,
  resizedCropBox,
} from '@velmora/core/media-editor/image-editor/crop-box';
import type { Box, Point, Size } from '@velmora/core/media-editor/image-editor/geometry';
import { hasArea, scaledCropRect } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { useState } from 'react';
import { isMainPress, usePointerSession } from '../../stage/pointer-session';
import type { CropPress } from './crop-scene';

export interface ShownPicture extends Size {
  /** The position of the picture's top left corner in the window. */
  cornerInWindow(): Point;
}

const WHOLE: Size = { width: 1, height: 1 };

/**
 * The crop box. It is stored as fractions of the picture, so that it keeps its part when the window is resized, even
 * during a drag.
 */
export function useCropBox(layer: ImageLayer, shown: ShownPicture) {
  const [opened] = useState(() => cropBoxOnOpen(layer, WHOLE));
  const [part, setPart] = useState(opened);
  const latestShown = useLatest(shown);
  const session = usePointerSession();
  useUnsavedForm({ hasUnsaved: part !== opened, words: () => '' });

  const press: CropPress = (pressed, event) => {
    if (!isMainPress(event)) return;
    event.preventDefault();
    event.stopPropagation();
    const pointer = pointerIn(latestShown.read(), event);
    session.track(
      (move) => {
        move.preventDefault();
        const now = latestShown.read();
        if (!hasArea(now)) return;
        const { x, y } = pointerIn(now, move);
        const pull = [(x - pointer.x) * now.width, (y - pointer.y) * now.height] as const;
        const box = boxIn(now, part);
        const pulled =
          pressed === 'box' ? movedCropBox(box, ...pull, now) : resizedCropBox(box, pressed, ...pull, now);
        // A drag that changes nothing, such as of a crop box that fills the picture, is not an unsaved change.
        const isUnchanged = holdsSameData(pulled, box);
        setPart(isUnchanged ? part : scaledCropRect(pulled, 1 / now.width, 1 / now.height));
      },
      () => {},
      event,
    );
  };

  return {
    /** In pixels of the shown picture. */
    box: boxIn(shown, part),
    /** Null if there is no picture to crop. */
    change: hasArea(shown) ? croppedLayerChange(layer, part, WHOLE) : null,
    press,
  };
}

const boxIn = ({ width, height }: Size, part: Box) => scaledCropRect(part, width, height);

function pointerIn(shown: ShownPicture, { clientX, clientY }: PointerEvent): Point {
  const { x, y } = shown.cornerInWindow();
  return { x: (clientX - x) / shown.width, y: (clientY - y) / shown.height };
}
