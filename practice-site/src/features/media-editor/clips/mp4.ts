/*
 * Packs drawn frames into an MP4 and returns it as one Buffer: an 'ftyp' box, a 'moov' box with
 * the settings and tables, and an 'mdat' box with the frames. mp4Of encodes the frames first,
 * because the size table in 'moov' needs their lengths. It then builds 'moov' twice, since that
 * box holds the offset of the first frame. Boxes are nested calls of box and fullBox, filled by
 * the big-endian writers uint32 and uint16.
 */
import { type ColourAt, type FrameSize, h264Frame, pictureSet, sequenceSet } from './h264';

export interface Clip extends FrameSize {
  /**
   * Doubles as the time scale, so one frame lasts one tick and the number of frames is the
   * duration. With 2 frames a second, 10 frames are 10 ticks, or 5 seconds.
   */
  framesASecond: number;
  frames: ColourAt[];
}

/** A clip that any browser plays, written without a library. */
export function mp4Of({ columns, rows, framesASecond, frames }: Clip): Buffer {
  const size = { columns, rows };
  const [width, height] = [columns * 16, rows * 16];
  // The order of the frames matters: h264Frame derives an id from `at`, which has to differ
  // between neighbours.
  const samples = frames.map((colourAt, at) => {
    const frame = h264Frame(size, colourAt, at);
    // The length prefix takes 4 bytes, as the 0xff in 'avcC' announces, and the sizes in 'stsz'
    // include it.
    return Buffer.concat([uint32(frame.length), frame]);
  });
  const type = box('ftyp', 'isom', uint32(0x200), 'isomavc1');
  // All frames lie in one chunk, so a single offset in 'stco' is enough. There is no table of key
  // frames, which in MP4 means that playback may start at any frame; this holds because h264Frame
  // stores each one whole.
  const movie = (firstSampleAt: number) =>
    box(
      'moov',
      fullBox(
        'mvhd',
        zeros(8),
        uint32(framesASecond, frames.length, 0x10000),
        uint16(0x100),
        zeros(10),
        MATRIX,
        zeros(24),
        uint32(2),
      ),
      box(
        'trak',
        // The flags say that the track is on and shown.
        box(
          'tkhd',
          uint32(3),
          zeros(8),
          uint32(1, 0, frames.length),
          zeros(16),
          MATRIX,
          uint32(width << 16, height << 16),
        ),
        box(
          'mdia',
          fullBox('mdhd', zeros(8), uint32(framesASecond, frames.length), uint16(0x55c4, 0)),
          fullBox('hdlr', zeros(4), 'vide', zeros(13)),
          box(
            'minf',
            box('vmhd', uint32(1), zeros(8)),
            // The samples are in this file.
            box('dinf', fullBox('dref', uint32(1), box('url ', uint32(1)))),
            box(
              'stbl',
              fullBox('stsd', uint32(1), sampleEntry(size, width, height)),
              fullBox('stts', uint32(1, frames.length, 1)),
              fullBox('stsc', uint32(1, 1, frames.length, 1)),
              fullBox('stsz', uint32(0, frames.length, ...samples.map(({ length }) => length))),
              fullBox('stco', uint32(1, firstSampleAt)),
            ),
          ),
        ),
      ),
    );
  // The position of the first sample is written in the box before it, whose length does not depend on it.
  const firstSampleAt = type.length + movie(0).length + 8;
  // The offset counts 'ftyp', 'moov' and the 8 bytes that open 'mdat', so a box put between them
  // would have to be counted too.
  return Buffer.concat([type, movie(firstSampleAt), box('mdat', ...samples)]);
}

/**
 * Describes the codec. The two sets of settings are stored here once, and the frames refer to them
 * by id 0. Bytes 1 to 3 of the sequence set, its profile and level, are repeated in 'avcC' and are
 * therefore copied from it.
 */
function sampleEntry(size: FrameSize, width: number, height: number): Buffer {
  const [sequence, picture] = [sequenceSet(size), pictureSet()];
  return box(
    'avc1',
    zeros(6),
    uint16(1),
    zeros(16),
    uint16(width, height),
    uint32(0x480000, 0x480000, 0),
    uint16(1),
    zeros(32),
    uint16(24, 0xffff),
    box(
      'avcC',
      Buffer.from([1, ...sequence.subarray(1, 4), 0xff, 0xe1]),
      uint16(sequence.length),
      sequence,
      Buffer.from([1]),
      uint16(picture.length),
      picture,
    ),
  );
}

/**
 * The length includes itself and the name, hence the start at 8: 'vmhd' with 4 + 8 bytes of
 * content has length 20. The name must have four characters.
 */
function box(name: string, ...content: (Buffer | string)[]): Buffer {
  const bytes = content.map((part) => (typeof part === 'string' ? Buffer.from(part, 'latin1') : part));
  const length = bytes.reduce((sum, part) => sum + part.length, 8);
  return Buffer.concat([uint32(length), Buffer.from(name, 'latin1'), ...bytes]);
}

/** A box that begins with a version and flags. */
const fullBox = (name: string, ...content: (Buffer | string)[]) => box(name, zeros(4), ...content);

const zeros = (count: number) => Buffer.alloc(count);

function uint32(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 4);
  values.forEach((value, at) => bytes.writeUInt32BE(value, at * 4));
  return bytes;
}

function uint16(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 2);
  values.forEach((value, at) => bytes.writeUInt16BE(value, at * 2));
  return bytes;
}

/** The matrix of a video that is neither rotated nor scaled. */
const MATRIX = uint32(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000);
