import { isSvgAddress } from '../media-file-kinds';
import { leadingNumberOf } from './canvas-size';
import { type Box, drawnSize, lengthOn, type Size } from './geometry';
import { type ImageLayer, type Layer, type LayerChanges, NEW_LAYER, type PictureSource } from './layer';

/** The whole picture that a layer draws from, also when it shows a part of it. */
export function pictureSourceOf({ originalSrc, src }: PictureSource): string {
  return originalSrc || src;
}

export function imageLayerOf(layer: Layer | null | undefined): ImageLayer | null {
  return layer?.type === 'IMAGE' ? layer : null;
}

/** In the middle of the canvas, as large as the picture is or as fits. `picture` is 0 by 0 when it has no own size. */
export function newImageLayer(id: string, src: string, picture: Size, canvasSize: Size): ImageLayer {
  const { width, height } = hasArea(picture) ? picture : canvasSize;
  return {
    id,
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

/** Where a picture is drawn within its layer: an SVG keeps its own shape, any other picture fills the area. */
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
/** Far beyond any canvas. A design could not store the picture at a size with some digits too many. */
const MOST_TYPED_SIDE = 20_000;

/** Null when the text names no size that a picture can have. The middle of the picture stays where it is. */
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

/** A cut picture that is made wider or higher goes on showing the same part, stretched. */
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
  /** Where the whole picture begins, measured from the cut: 0 or less. */
  left: number;
  top: number;
}

/** The part of the loaded picture that the layer shows, in whole pixels of that picture. */
export function cutInPicture(layer: ImageLayer, naturalWidth: number, naturalHeight: number): PictureCut {
  const { cropRect, originalWidth, originalHeight } = layer;
  if (!cropRect) return { width: naturalWidth, height: naturalHeight, left: 0, top: 0 };
  const ratioX = naturalWidth / (originalWidth || naturalWidth);
  const ratioY = naturalHeight / (originalHeight || naturalHeight);
  const x = Math.round(cropRect.x * ratioX);
  const y = Math.round(cropRect.y * ratioY);
  return {
    // Both roundings together may pass the edge by a pixel, which would be empty.
    width: Math.min(Math.round(cropRect.width * ratioX), naturalWidth - x),
    height: Math.min(Math.round(cropRect.height * ratioY), naturalHeight - y),
    left: 0 - x,
    top: 0 - y,
  };
}

/**
 * What a smart fill writes into a layer: the address of the kept result, never the picture itself, which every save
 * would carry along. The result covers only the part that was shown, so no cut applies to it.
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
