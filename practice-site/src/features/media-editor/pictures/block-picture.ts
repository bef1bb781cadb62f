import { type Colour, pngOf } from '../../asset/sample-files';

/** A picture of flat squares, each `BLOCK` pixels wide, so that it can be written in any format without a library. */
export interface BlockPicture {
  columns: number;
  rows: number;
  colourAt(column: number, row: number): Colour;
}

const BLOCK = 8;

export function pngOfBlocks({ columns, rows, colourAt }: BlockPicture): Buffer {
  const colours = Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (__, column) => colourAt(column, row)),
  );
  return pngOf(
    columns * BLOCK,
    rows * BLOCK,
    (x, y) => colours[Math.floor(y * rows + 1e-9)]![Math.floor(x * columns + 1e-9)]!,
  );
}

/**
 * A JPEG keeps 64 numbers of each block of 8 by 8 pixels. Of a flat block all but the first are 0, so only its mean is
 * written, as the difference to the block before.
 */
export function jpegOfBlocks({ columns, rows, colourAt }: BlockPicture): Buffer {
  const bits: string[] = [];
  const last = [0, 0, 0];
  for (let row = 0; row < rows; row += 1) {
    for (let column = 0; column < columns; column += 1) {
      yCbCrOf(colourAt(column, row)).forEach((value, component) => {
        bits.push(codeOfDifference(value - last[component]!), END_OF_BLOCK);
        last[component] = value;
      });
    }
  }
  return Buffer.concat([
    Buffer.from([0xff, 0xd8]),
    segment(0xe0, [...Buffer.from('JFIF\0'), 1, 1, 0, 0, 1, 0, 1, 0, 0]),
    // Dividing by 8 turns the first number of a block into its mean.
    segment(0xdb, [0, ...Array.from({ length: 64 }, () => 8)]),
    segment(0xc0, [
      8,
      ...uint16(rows * BLOCK),
      ...uint16(columns * BLOCK),
      3,
      ...[1, 2, 3].flatMap((id) => [id, 0x11, 0]),
    ]),
    segment(0xc4, [0x00, ...codeLengths({ 4: SIZES.length }), ...SIZES]),
    segment(0xc4, [0x10, ...codeLengths({ 1: 1 }), 0]),
    segment(0xda, [3, ...[1, 2, 3].flatMap((id) => [id, 0]), 0, 63, 0]),
    bytesOfBits(bits.join('')),
    Buffer.from([0xff, 0xd9]),
  ]);
}

/** How many bits a difference takes. Each size has a code of four bits. */
const SIZES = [0, 1, 2, 3, 4, 5, 6, 7, 8];
const END_OF_BLOCK = '0';

/** Returns the brightness and the two colour values of a JPEG, each between -128 and 127. */
function yCbCrOf([r, g, b]: Colour): number[] {
  const y = 0.299 * r + 0.587 * g + 0.114 * b;
  return [y - 128, (b - y) / 1.772, (r - y) / 1.402].map((value) =>
    Math.max(-128, Math.min(127, Math.round(value))),
  );
}

function codeOfDifference(difference: number): string {
  const size = difference === 0 ? 0 : Math.floor(Math.log2(Math.abs(difference))) + 1;
  // A negative number is written as its distance from the lowest one of its size.
  const written = difference < 0 ? difference + 2 ** size - 1 : difference;
  return size.toString(2).padStart(4, '0') + (size > 0 ? written.toString(2).padStart(size, '0') : '');
}

/** How many codes there are of each length from 1 to 16. */
const codeLengths = (counts: Record<number, number>) =>
  Array.from({ length: 16 }, (_, at) => counts[at + 1] ?? 0);

const uint16 = (value: number) => [value >> 8, value & 0xff];

const segment = (marker: number, content: number[]) =>
  Buffer.from([0xff, marker, ...uint16(content.length + 2), ...content]);

function bytesOfBits(bits: string): Buffer {
  const bytes: number[] = [];
  for (let at = 0; at < bits.length; at += 8) {
    const byte = Number.parseInt(bits.slice(at, at + 8).padEnd(8, '1'), 2);
    // A 0xff would begin a marker without the 0 behind it.
    bytes.push(...(byte === 0xff ? [byte, 0] : [byte]));
  }
  return Buffer.from(bytes);
}
