/*
 * Tests the queue of HEIC conversions with decoders that the tests control: which files reach the
 * decoder, in what order, and what happens after a timeout or an error. Most of the control comes
 * from `handDecoder`, which records each photo as it begins and holds its promise open. The order
 * of `begun` therefore shows which photo the queue chose each time.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { createHeicConversion, HEIC_DECODE_TIMEOUT_MS, type HeicDecoder } from './heic-conversion';

const photo = (name: string, type = '') => new File([name], name, { type });

/** A decoder that finishes a photo only when the test says so. */
function handDecoder() {
  // `begun` holds the contents of the photos, which `photo` sets to their names. `ends` holds the
  // open promises in the same order.
  const begun: string[] = [];
  const ends: { resolve(jpeg: Blob): void; reject(error: Error): void }[] = [];
  const decoder: HeicDecoder = async (blob) => {
    begun.push(await blob.text());
    return new Promise((resolve, reject) => ends.push({ resolve, reject }));
  };
  const finishNext = async () => {
    // The decoder first reads the blob asynchronously, so the entry in `ends` appears some moments
    // after the photo was started.
    await expect.poll(() => ends.length).toBeGreaterThan(0);
    ends.shift()!.resolve(new Blob(['jpeg']));
    // A timer callback runs after the pending promise callbacks, which gives the conversion time
    // to clean up and start the next photo.
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { begun, ends, decoder, finishNext };
}

test('the decoder is only loaded for a HEIC photo, and the result keeps the name of the photo', async () => {
  const loadDecoder = vi.fn(async (): Promise<HeicDecoder> => async () => new Blob(['jpeg']));
  const { convertHeicToJpeg } = createHeicConversion({ loadDecoder });
  // The type `image/png` outweighs the name `a.heic`. Both files come back as the same object, not
  // as a copy.
  for (const other of [photo('a.heic', 'image/png'), photo('a.jpg')]) {
    expect(await convertHeicToJpeg(other)).toBe(other);
  }
  expect(loadDecoder).not.toHaveBeenCalled();

  // Only the last extension is replaced, so `IMG_1.b.HEIC` keeps its `.b`. A name that is nothing
  // but an extension becomes `image.jpg`.
  const names = ['IMG_1.b.HEIC', '.heif'].map(async (name) => (await convertHeicToJpeg(photo(name))).name);
  expect(await Promise.all(names)).toEqual(['IMG_1.b.jpg', 'image.jpg']);
  expect(loadDecoder).toHaveBeenCalledTimes(1);
});

test('photos of several lists are decoded in turn and only once, and background photos come last', async () => {
  const { begun, decoder, finishNext } = handDecoder();
  const { convertHeicToJpeg } = createHeicConversion({ loadDecoder: async () => decoder });
  const watched = photo('c2.heic');
  const jpegs = [
    convertHeicToJpeg(photo('a1.heic'), { waiter: 'a' }),
    convertHeicToJpeg(photo('c1.heic'), { waiter: 'c', background: true }),
    convertHeicToJpeg(watched, { waiter: 'c', background: true }),
    convertHeicToJpeg(photo('a2.heic'), { waiter: 'a' }),
    convertHeicToJpeg(photo('a3.heic'), { waiter: 'a' }),
    convertHeicToJpeg(photo('b1.heic'), { waiter: 'b' }),
  ];
  // Somebody waits for this background photo now, so it no longer comes last.
  expect(convertHeicToJpeg(watched)).toBe(jpegs[2]);
  // `a1` starts at once because nothing else is queued yet. Then `c` and `b` have had no turn, and
  // `c2` was requested before `b1`, so it goes first. `a2` and `a3` follow, and `c1` waits until
  // no watched photo is left.
  for (const _ of jpegs) await finishNext();
  await Promise.all(jpegs);
  expect(begun.map((name) => name.slice(0, 2))).toEqual(['a1', 'c2', 'b1', 'a2', 'a3', 'c1']);
});

test('after a photo that never finishes or fails, the next one is decoded', async () => {
  const timers = createHandTimers();
  const { begun, ends, decoder } = handDecoder();
  const { convertHeicToJpeg } = createHeicConversion({ loadDecoder: async () => decoder, timers });
  const settled = Promise.allSettled(
    ['1.heic', '2.heic', '3.heic'].map((name) => convertHeicToJpeg(photo(name))),
  );
  await expect.poll(() => begun).toEqual(['1.heic']);
  // The first photo is never settled. Only the timeout ends its turn and lets the second one
  // start.
  await timers.pass(HEIC_DECODE_TIMEOUT_MS);
  await expect.poll(() => ends).toHaveLength(2);
  // The entry of the first photo is still in the list, so index 1 belongs to the second photo.
  ends[1]!.reject(new Error('damaged'));
  await expect.poll(() => ends).toHaveLength(3);
  ends[2]!.resolve(new Blob(['jpeg']));
  expect(
    (await settled).map((end) => (end.status === 'rejected' ? end.reason.message : end.value.name)),
  ).toEqual(['The HEIC photo took longer than 60000 ms to decode.', 'damaged', '3.jpg']);
});

test('if the decoder could not be loaded, it is loaded again for the next photo', async () => {
  const loadDecoder = vi
    .fn<() => Promise<HeicDecoder>>()
    .mockRejectedValueOnce(new Error('gone'))
    .mockResolvedValue(async () => new Blob(['jpeg']));
  const { convertHeicToJpeg } = createHeicConversion({ loadDecoder });
  const first = photo('1.heic');
  await expect(convertHeicToJpeg(first)).rejects.toThrow('gone');
  // The same file gets its stored, rejected promise. A new load would succeed here, because the
  // mock fails only once, so this also shows that nothing was loaded again.
  await expect(convertHeicToJpeg(first)).rejects.toThrow('gone');
  expect((await convertHeicToJpeg(photo('2.heic'))).type).toBe('image/jpeg');
});
