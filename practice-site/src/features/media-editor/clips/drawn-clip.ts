import { drawnColours } from '../pictures/drawn-picture';
import { mp4Of } from './mp4';

export interface ClipDrawing {
  /** The same words always give the same clip. */
  words: string;
  /** Such as "16:9". */
  aspectRatio: string;
  seconds: number;
}

const FRAMES_A_SECOND = 2;
/** In macroblocks of 16 pixels. */
const LONGER_SIDE = 16;

/** Draws the clip that an AI model would make on the real site: a landscape that moves past. */
export function drawnClip({ words, aspectRatio, seconds }: ClipDrawing): Buffer {
  const [across = 1, down = 1] = aspectRatio.split(':').map(Number);
  const unit = LONGER_SIDE / Math.max(across, down);
  const [columns, rows] = [Math.round(across * unit), Math.round(down * unit)];
  const colourAt = drawnColours(words, columns * 16, rows * 16);
  return mp4Of({
    columns,
    rows,
    framesASecond: FRAMES_A_SECOND,
    frames: Array.from({ length: seconds * FRAMES_A_SECOND }, (_, frame) => (x: number, y: number) => {
      return colourAt(x + frame * 6, y);
    }),
  });
}
