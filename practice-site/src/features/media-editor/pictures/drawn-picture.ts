import { createHash } from 'node:crypto';
import type { Colour } from '../../asset/sample-files';
import { type BlockPicture, jpegOfBlocks, pngOfBlocks } from './block-picture';

export interface Drawing {
  /** The same words always give the same picture. */
  words: string;
  /** Such as "16:9". */
  aspectRatio: string;
  /** Such as "2K", which is twice as wide as "1K". */
  quality: string;
  format: string;
  isTransparent: boolean;
}

/** Draws the picture that an AI model would make on the real site. */
export function drawnPicture({ words, aspectRatio, quality, format, isTransparent }: Drawing): {
  content: Buffer;
  extension: string;
} {
  const size = sizeOf(aspectRatio, quality);
  const colourAt = drawnColours(words, size.columns, size.rows, isTransparent);
  const picture: BlockPicture = { ...size, colourAt };
  return format === 'png'
    ? { content: pngOfBlocks(picture), extension: 'png' }
    : { content: jpegOfBlocks(picture), extension: 'jpg' };
}

/** Hills below a sky with a sun, whose colours and outlines follow from the words. */
export function drawnColours(
  words: string,
  width: number,
  height: number,
  isTransparent = false,
): (x: number, y: number) => Colour {
  const [hue, landHue, sunX, sunY, shift, steep] = [...createHash('sha256').update(words).digest()].map(
    (byte) => byte / 256,
  ) as [number, number, number, number, number, number];

  return (atX, atY) => {
    const [x, y] = [atX / width, atY / height];
    for (const range of [3, 2, 1]) {
      const wave = Math.sin(x * (4 + range * 3 * steep) + shift * 6 * range);
      if (y > 0.3 + range * 0.15 + wave * 0.08) return colourOf(landHue, 0.45, 0.2 + range * 0.1);
    }
    const distance = Math.hypot((x - 0.2 - sunX * 0.6) * width, (y - 0.12 - sunY * 0.2) * height);
    if (distance < height * 0.1) return colourOf(hue + 0.5, 0.9, 0.85);
    return isTransparent ? [0, 0, 0, 0] : colourOf(hue, 0.55, 0.6 + y * 0.3);
  };
}

/** The size in blocks. The longer side of a "1K" picture has 128. */
function sizeOf(aspectRatio: string, quality: string): { columns: number; rows: number } {
  const [width = 1, height = 1] = aspectRatio.split(':').map(Number);
  const longer = 128 * (Number.parseInt(quality, 10) || 1);
  const unit = longer / Math.max(width, height);
  return { columns: Math.round(width * unit), rows: Math.round(height * unit) };
}

/** Hue, saturation and lightness from 0 to 1; a hue above 1 begins again. */
function colourOf(hue: number, saturation: number, lightness: number): Colour {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    const at = (offset + hue * 12) % 12;
    return Math.round(255 * (lightness - reach * Math.max(-1, Math.min(at - 3, 9 - at, 1))));
  };
  return [channel(0), channel(8), channel(4)];
}
