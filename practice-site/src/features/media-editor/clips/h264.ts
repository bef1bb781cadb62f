import type { Colour } from '../../asset/sample-files';

/** `x` and `y` are in pixels. */
export type ColourAt = (x: number, y: number) => Colour;

export interface FrameSize {
  /** In macroblocks of 16 pixels. */
  columns: number;
  rows: number;
}

/**
 * H.264 may store the samples of a macroblock uncompressed (I_PCM), so this needs no library:
 *
 *     slice header | type 25, 0-bits up to a whole byte, 256 × Y, 64 × Cb, 64 × Cr | the next macroblock | …
 *
 * Samples are 16 or more, so no run of zeros arises that would have to be escaped.
 */
export function h264Frame({ columns, rows }: FrameSize, colourAt: ColourAt, at: number): Buffer {
  const header = bitsOf([
    ['u8', 0x65],
    ['ue', 0],
    ['ue', 7],
    ['ue', 0],
    ['u4', 0],
    // Two frames in a row must not have the same id.
    ['ue', at % 2],
    ['u2', 0],
    ['se', 0],
    ['ue', 1],
  ]);
  const parts: Buffer[] = [];
  for (let row = 0; row < rows; row += 1) {
    for (let column = 0; column < columns; column += 1) {
      const before = parts.length === 0 ? header : '';
      parts.push(
        bytesOf(before + PCM_TYPE),
        samplesOf((x, y) => colourAt(column * 16 + x, row * 16 + y)),
      );
    }
  }
  return Buffer.concat([...parts, Buffer.from([0x80])]);
}

/** The sets of settings to which every frame refers. */
export const sequenceSet = ({ columns, rows }: FrameSize): Buffer =>
  withStopBit([
    ['u8', 0x67],
    // Baseline profile, level 3.
    ['u8', 66],
    ['u8', 0xc0],
    ['u8', 30],
    ['ue', 0],
    ['ue', 0],
    // Frames are shown in the order in which they are stored.
    ['ue', 2],
    ['ue', 0],
    ['u1', 0],
    ['ue', columns - 1],
    ['ue', rows - 1],
    ['u4', 0b1100],
  ]);

export const pictureSet = (): Buffer =>
  withStopBit([
    ['u8', 0x68],
    ['ue', 0],
    ['ue', 0],
    ['u2', 0],
    ['ue', 0],
    ['ue', 0],
    ['ue', 0],
    ['u3', 0],
    ['se', 0],
    ['se', 0],
    ['se', 0],
    ['u3', 0b100],
  ]);

/** `u` is a number of fixed length, `ue` and `se` are Exp-Golomb codes without and with a sign. */
type Field = [kind: 'u1' | 'u2' | 'u3' | 'u4' | 'u8' | 'ue' | 'se', value: number];

const bitsOf = (fields: Field[]) =>
  fields
    .map(([kind, value]) => {
      if (kind === 'ue') return golomb(value);
      if (kind === 'se') return golomb(value > 0 ? value * 2 - 1 : value * -2);
      return value.toString(2).padStart(Number(kind[1]), '0');
    })
    .join('');

function golomb(value: number): string {
  const bits = (value + 1).toString(2);
  return bits.padStart(bits.length * 2 - 1, '0');
}

const PCM_TYPE = golomb(25);

const withStopBit = (fields: Field[]) => bytesOf(`${bitsOf(fields)}1`);

const bytesOf = (bits: string) =>
  Buffer.from((bits.match(/.{1,8}/g) ?? []).map((byte) => Number.parseInt(byte.padEnd(8, '0'), 2)));

/** Every pixel has a brightness, every square of four a colour. */
function samplesOf(colourAt: ColourAt): Buffer {
  const samples = Buffer.alloc(384);
  for (let y = 0; y < 16; y += 1) {
    for (let x = 0; x < 16; x += 1) {
      const [red, green, blue] = colourAt(x, y);
      const brightness = 0.299 * red + 0.587 * green + 0.114 * blue;
      samples[y * 16 + x] = 16 + (brightness * 219) / 255;
      if (x % 2 || y % 2) continue;
      const pair = (y / 2) * 8 + x / 2;
      samples[256 + pair] = 128 + ((blue - brightness) / 1.772) * (224 / 255);
      samples[320 + pair] = 128 + ((red - brightness) / 1.402) * (224 / 255);
    }
  }
  return samples;
}
