import { isSvgAddress } from '../media-file-kinds';
import { type Box, type Corner, handleSigns, clamp, type Point, type Size } from './geometry';
import { hasArea, pictureSourceOf, scaledCropRect } from './image-layer-rules';
import type { ImageLayer, LayerChanges } from './layer';

/**
 * The size on which the dialog 裁切圖片 bases the crop. It is the picture's own size, except for an SVG. An SVG keeps its
 * proportions within the layer instead of filling it, so the whole area of the layer can be cropped.
 */
export function cropMeasuredSize(layer: ImageLayer, own: Size): Size {
  return isSvgAddress(pictureSourceOf(layer)) ? wholeSizeOf(layer) : own;
}

/** The size at which the dialog 裁切圖片 shows the picture: completely, and not enlarged. */
export function cropShownSize(picture: Size, room: Size): Size {
  if (!hasArea(picture) || !hasArea(room)) return { width: 0, height: 0 };
  const scale = Math.min(1, room.width / picture.width, room.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

/** The crop area when the dialog opens, in screen pixels of the shown picture. */
export function cropBoxOnOpen(layer: ImageLayer, shown: Size): Box {
  const whole = wholeSizeOf(layer);
  return layer.cropRect && hasArea(whole)
    ? scaledCropRect(layer.cropRect, shown.width / whole.width, shown.height / whole.height)
    : { x: 0, y: 0, ...shown };
}

export function movedCropBox(box: Box, dx: number, dy: number, shown: Size): Box {
  return {
    ...box,
    x: clamp(0, box.x + dx, shown.width - box.width),
    y: clamp(0, box.y + dy, shown.height - box.height),
  };
}

const LEAST_SIDE = 20;

/** The moved sides stop at the edge of the picture. The other two do not move. */
export function resizedCropBox(box: Box, corner: Corner, dx: number, dy: number, shown: Size): Box {
  const sign = handleSigns(corner);
  const [x, width] = pulledSide(box.x, box.width, sign.x, dx, shown.width);
  const [y, height] = pulledSide(box.y, box.height, sign.y, dy, shown.height);
  return { x, y, width, height };
}

function pulledSide(
  start: number,
  length: number,
  sign: number,
  by: number,
  whole: number,
): [start: number, length: number] {
  const end = start + length;
  if (sign > 0) return [start, clamp(LEAST_SIDE, length + by, whole - start)];
  const pulled = clamp(LEAST_SIDE, length - by, end);
  return [end - pulled, pulled];
}

/**
 * The change of the layer after 確定. The centre of the layer stays in its place. Null until the size of the picture is
 * known.
 */
export function croppedLayerChange(layer: ImageLayer, box: Box, shown: Size): LayerChanges | null {
  if (!hasArea(shown)) return null;
  const whole = wholeSizeOf(layer);
  const cropRect = scaledCropRect(box, whole.width / shown.width, whole.height / shown.height);
  const place: Point = {
    x: layer.x + (layer.width - cropRect.width) / 2,
    y: layer.y + (layer.height - cropRect.height) / 2,
  };
  return {
    originalSrc: pictureSourceOf(layer),
    originalWidth: whole.width,
    originalHeight: whole.height,
    cropRect,
    width: cropRect.width,
    height: cropRect.height,
    ...place,
  };
}

/** The size of the uncropped picture in the layer's own units. */
function wholeSizeOf({ originalWidth, originalHeight, width, height }: ImageLayer): Size {
  return originalWidth && originalHeight
    ? { width: originalWidth, height: originalHeight }
    : { width, height };
}
