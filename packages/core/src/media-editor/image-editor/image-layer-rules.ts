import { isSvgAddress } from '../media-file-kinds';
import { leadingNumberOf } from './canvas-size';
import { type Box, drawnSize, lengthOn, type Size } from './geometry';
import { type ImageLayer, type Layer, type LayerChanges, NEW_LAYER, type PictureSource } from './layer';

/** The address of the whole picture, even if the layer is cropped. */
export function pictureSourceOf({ originalSrc, src }: PictureSource): string {
  return originalSrc || src;
}

export function imageLayerOf(layer: Layer | null | undefined): ImageLayer | null {
  return layer?.type === 'IMAGE' ? layer : null;
}

/**
 * A new picture is placed in the centre of the canvas, at its own size or smaller if it does not fit. `picture` is 0 ×
 * 0 if the size is unknown.
 */
export function newImageLayer(src: string, picture: Size, canvasSize: Size): ImageLayer {
  const { width, height } = hasArea(picture) ? picture : canvasSize;
  return {
    id: crypto.randomUUID(),
    type: 'IMAGE',
    x: (canvasSize.width - width) / 2,
    y: (canvasSize.height - height) / 2,
    ...NEW_LAYER,
    scale: Math.min(1, canvasSize.width / width, canvasSize.height / height),
    src,
    width,
    height,
  };
}

/**
 * The area that the picture takes up in its layer. An SVG keeps its proportions, and any other picture fills the layer.
 */
export function pictureBoxIn(area: Box, src: string, own: Size | null | undefined): Box {
  if (!own || !hasArea(own) || !isSvgAddress(src)) return area;
  const scale = Math.min(area.width / own.width, area.height / own.height);
  const width = own.width * scale;
  const height = own.height * scale;
  return { x: area.x + (area.width - width) / 2, y: area.y + (area.height - height) / 2, width, height };
}

const EDGE_HANDLES_FROM = 40;

/** A small picture has no room for handles on its sides. */
export function edgeHandlesShown({ width, height, scale }: ImageLayer): boolean {
  return Math.min(width, height) * scale >= EDGE_HANDLES_FROM;
}

export function shownLayerSize(layer: ImageLayer): Size {
  return drawnSize(layer, layer.scale);
}

export const LEAST_TYPED_SIDE = 10;
/** Much larger than any canvas. A design with a picture of a mistyped, much longer size could not be stored. */
const MOST_TYPED_SIDE = 20_000;

/** Null if the text is not a valid size. The centre of the picture stays in its place. */
export function typedLayerSize(
  layer: ImageLayer,
  dimension: keyof Size,
  text: string,
  keepRatio: boolean,
): LayerChanges | null {
  const typed = Math.min(leadingNumberOf(text) ?? 0, MOST_TYPED_SIDE);
  if (typed < LEAST_TYPED_SIDE) return null;
  if (keepRatio) return { scale: typed / layer[dimension] };

  const side = typed / layer.scale;
  const axis = dimension === lengthOn.x ? 'x' : 'y';
  return {
    [dimension]: side,
    [axis]: layer[axis] + (layer[dimension] - side) / 2,
    ...scaledCut(layer, { width: layer.width, height: layer.height, [dimension]: side }),
  };
}

/** When the size of a cropped picture changes, the same part of it is shown, stretched. */
export function scaledCut(layer: ImageLayer, { width, height }: Size): LayerChanges {
  if (!layer.cropRect) return {};
  const ratioX = width / layer.width;
  const ratioY = height / layer.height;
  return {
    cropRect: scaledCropRect(layer.cropRect, ratioX, ratioY),
    originalWidth: (layer.originalWidth ?? layer.width) * ratioX,
    originalHeight: (layer.originalHeight ?? layer.height) * ratioY,
  };
}

export function scaledCropRect({ x, y, width, height }: Box, ratioX: number, ratioY: number): Box {
  return { x: x * ratioX, y: y * ratioY, width: width * ratioX, height: height * ratioY };
}

export interface PictureCut extends Size {
  /** The left and top edge of the whole picture, measured from the cropped part. 0 or less. */
  left: number;
  top: number;
}

/** The visible part in whole pixels of the loaded picture. */
export function cutInPicture(layer: ImageLayer, naturalWidth: number, naturalHeight: number): PictureCut {
  const { cropRect, originalWidth, originalHeight } = layer;
  if (!cropRect) return { width: naturalWidth, height: naturalHeight, left: 0, top: 0 };
  const ratioX = naturalWidth / (originalWidth || naturalWidth);
  const ratioY = naturalHeight / (originalHeight || naturalHeight);
  const x = Math.round(cropRect.x * ratioX);
  const y = Math.round(cropRect.y * ratioY);
  return {
    // After both roundings, the sum could be one pixel too large, and that pixel would be empty.
    width: Math.min(Math.round(cropRect.width * ratioX), naturalWidth - x),
    height: Math.min(Math.round(cropRect.height * ratioY), naturalHeight - y),
    left: 0 - x,
    top: 0 - y,
  };
}

/**
 * The change of a layer after a smart fill. It stores the address of the result and not the picture itself, which would
 * be part of every save. The result covers only the visible part, so the crop is removed.
 */
export function filledLayerChange(layer: ImageLayer, assetUrl: string): LayerChanges {
  const { src, originalSrc, originalWidth, originalHeight, cropRect } = layer;
  return {
    src: assetUrl,
    preFill: { src, originalSrc, originalWidth, originalHeight, cropRect },
    originalSrc: undefined,
    originalWidth: undefined,
    originalHeight: undefined,
    cropRect: undefined,
  };
}

export function hasArea({ width, height }: Size): boolean {
  return width > 0 && height > 0;
}
