import { isHeicFile } from '../../media-file/picture-file-kinds';
import { jpegNameOf } from '../../media-file/jpeg-name-of';
import type { PictureTurn } from '../../platform/platform-interfaces';
import { systemTimers, type Timers } from '../../time/timers';
import { withinTime } from '../../time/within-time';

export const JPEG_QUALITY = 0.92;

/** After this time a damaged photo is given up, so that it does not block the others. */
export const HEIC_DECODE_TIMEOUT_MS = 60_000;

/** Returns the photo as a JPEG. */
export type HeicDecoder = (photo: Blob, quality: number) => Promise<Blob>;

export interface HeicConversionParts {
  /** Loads about 3 MB, so it is only called for the first photo. */
  loadDecoder(): Promise<HeicDecoder>;
  timers?: Pick<Timers, 'after'>;
}

interface Photo {
  waiter: string;
  background: boolean;
  start(): void;
}

/**
 * Photos are decoded one at a time, because each needs about 50 MB of memory. Photos for which somebody is waiting come
 * before background ones, and the lists that show them take turns:
 *
 *   requested: a1 a2 a3 b1 (background: c1)     decoded: a1 b1 a2 a3 c1
 */
export function createHeicConversion({ loadDecoder, timers = systemTimers }: HeicConversionParts) {
  const conversions = new WeakMap<File, { photo: Photo; jpeg: Promise<File> }>();
  const lastTurns = new Map<string, number>();
  let queue: Photo[] = [];
  let turn = 0;
  let decoding = false;
  let decoder: Promise<HeicDecoder> | null = null;

  const startNext = () => {
    if (decoding || queue.length === 0) return;
    const watched = queue.filter((photo) => !photo.background);
    const lastTurnOf = (photo: Photo) => lastTurns.get(photo.waiter) ?? -1;
    const next = (watched.length > 0 ? watched : queue).reduce((first, photo) =>
      lastTurnOf(photo) < lastTurnOf(first) ? photo : first,
    );
    queue = queue.filter((photo) => photo !== next);
    decoding = true;
    turn += 1;
    lastTurns.set(next.waiter, turn);
    next.start();
  };

  const decode = async (file: File) => {
    decoder ??= loadDecoder();
    const toJpeg = await decoder.catch((error: unknown) => {
      // The decoder is loaded again for the next photo.
      decoder = null;
      throw error;
    });
    const jpeg = await withinTime(() => toJpeg(file, JPEG_QUALITY), HEIC_DECODE_TIMEOUT_MS, timers, tooLong);
    return new File([jpeg], jpegNameOf(file.name), { type: 'image/jpeg' });
  };

  const convert = async (file: File, started: Promise<void>) => {
    await started;
    try {
      return await decode(file);
    } finally {
      decoding = false;
      startNext();
    }
  };

  return {
    /** Returns the photo as a JPEG. Other files are returned unchanged. */
    convertHeicToJpeg(file: File, { waiter = '', background = false }: PictureTurn = {}): Promise<File> {
      if (!isHeicFile(file)) return Promise.resolve(file);

      const asked = conversions.get(file);
      if (asked) {
        if (!background) asked.photo.background = false;
        return asked.jpeg;
      }

      const photo: Photo = { waiter, background, start() {} };
      const started = new Promise<void>((resolve) => {
        photo.start = resolve;
      });
      const jpeg = convert(file, started);
      conversions.set(file, { photo, jpeg });
      queue.push(photo);
      startNext();
      return jpeg;
    },
  };
}

const tooLong = () => new Error(`The HEIC photo took longer than ${HEIC_DECODE_TIMEOUT_MS} ms to decode.`);
