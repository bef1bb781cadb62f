import { inflateSync } from 'node:zlib';
import type { Colour } from '../../asset/sample-files';

export interface Pixels {
  width: number;
  height: number;
  colourAt(x: number, y: number): Colour;
}

/** The channels of each type of colour that a canvas writes: grey, RGB, and both with an alpha. */
const CHANNELS: Record<number, number> = { 0: 1, 2: 3, 4: 2, 6: 4 };
const MOST_PIXELS = 40_000_000;

/** Null for a file that is no PNG as canvases write them, with 8 bits for each channel. */
export function readPng(file: Buffer): Pixels | null {
  if (file.toString('latin1', 1, 4) !== 'PNG' || file.length < 33) return null;
  const [width, height] = [file.readUInt32BE(16), file.readUInt32BE(20)];
  const [depth, colourType, , , interlace] = file.subarray(24, 29);
  const channels = CHANNELS[colourType!];
  if (depth !== 8 || interlace !== 0 || !channels || width * height > MOST_PIXELS) return null;

  const data: Buffer[] = [];
  for (let at = 8; at + 12 <= file.length; at += 12 + file.readUInt32BE(at)) {
    const isData = file.toString('latin1', at + 4, at + 8) === 'IDAT';
    if (isData) data.push(file.subarray(at + 8, at + 8 + file.readUInt32BE(at)));
  }
  const lineLength = width * channels;
  const lines = inflateSync(Buffer.concat(data), { maxOutputLength: (lineLength + 1) * height });
  const pixels = Buffer.alloc(lineLength * height);
  for (let y = 0; y < height; y += 1) {
    const start = y * (lineLength + 1);
    unfilter(lines[start]!, lines.subarray(start + 1, start + 1 + lineLength), pixels, y, channels);
  }

  return {
    width,
    height,
    colourAt(x, y) {
      const at = y * lineLength + x * channels;
      const values = pixels.subarray(at, at + channels);
      const isGrey = channels < 3;
      const alpha = channels % 2 === 0 ? values[channels - 1] : 255;
      return [values[0]!, values[isGrey ? 0 : 1]!, values[isGrey ? 0 : 2]!, alpha];
    },
  };
}

/** Each line is written as differences to its neighbours on the left, above, or both. */
function unfilter(filter: number, line: Buffer, pixels: Buffer, y: number, channels: number): void {
  const start = y * line.length;
  for (let at = 0; at < line.length; at += 1) {
    const left = at < channels ? 0 : pixels[start + at - channels]!;
    const above = y === 0 ? 0 : pixels[start + at - line.length]!;
    const corner = at < channels || y === 0 ? 0 : pixels[start + at - line.length - channels]!;
    const guess = [0, left, above, (left + above) >> 1, nearestOf(left, above, corner)][filter] ?? 0;
    pixels[start + at] = line[at]! + guess;
  }
}

/** The guess of the Paeth filter: the neighbour whose value is nearest to left + above - corner. */
function nearestOf(left: number, above: number, corner: number): number {
  const [toLeft, toAbove, toCorner] = [
    Math.abs(above - corner),
    Math.abs(left - corner),
    Math.abs(left + above - 2 * corner),
  ];
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}
