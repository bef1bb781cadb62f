import { isSvgAddress } from '../media-file-kinds';
import { cropMeasuredSize } from './crop-box';
import type { Box, Size } from './geometry';
import { cutInPicture, pictureBoxIn, pictureSourceOf } from './image-layer-rules';
import type { ImageLayer } from './layer';

/** The part of a picture that its layer shows. A smart fill works only on this part. */
export interface FilledPart extends Size {
  /** The position of the whole picture, measured from the corner of the part. */
  pictureBox: Box;
}

/** `own` is the size of the loaded picture. */
export function filledPartOf(layer: ImageLayer, own: Size): FilledPart {
  const source = pictureSourceOf(layer);
  const whole = isSvgAddress(source) ? drawnSvgSize(layer, own) : own;
  const { width, height, left, top } = cutInPicture(layer, whole.width, whole.height);
  return { width, height, pictureBox: pictureBoxIn({ x: left, y: top, ...whole }, source, own) };
}

const LONGEST_DRAWN_SVG = 4096;

/**
 * An SVG has no pixels, so it is drawn with at least as many as the canvas shows. They cover the whole area of the
 * layer, which the result of the fill will cover too.
 */
function drawnSvgSize(layer: ImageLayer, own: Size): Size {
  const { width, height } = cropMeasuredSize(layer, own);
  const scale = Math.min(Math.max(layer.scale, 1), LONGEST_DRAWN_SVG / Math.max(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}
