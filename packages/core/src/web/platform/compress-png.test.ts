/*
 * Checks how `compressPng` approaches a size limit, with a simulated compressor whose results
 * follow from a formula. `tries` records the longest side that each call asked for, so its length
 * is the number of tries.
 */
import type { Options } from 'browser-image-compression';
import { expect, test } from 'vitest';
import { compressPng } from './compress-png';

const MEGABYTE = 1024 * 1024;

/**
 * A compressor for a picture of 3000 × 1500 pixels. The compressed size depends on the number of pixels and, to a
 * lesser degree, on the number of colours.
 */
function compressorOf(bytesPerPixel: number) {
  const tries: number[] = [];
  const compress = async ({ maxWidthOrHeight = 3000, initialQuality = 1 }: Options) => {
    tries.push(maxWidthOrHeight);
    // The height is half the width, so the pixels are the square of the longest side divided by 2.
    const size = (maxWidthOrHeight ** 2 / 2) * bytesPerPixel * initialQuality ** 0.2;
    const bytes = new DataView(new ArrayBuffer(Math.round(size)));
    // A PNG has its width at byte 16 and its height at byte 20, where `compressPng` reads them.
    bytes.setUint32(16, maxWidthOrHeight);
    bytes.setUint32(20, maxWidthOrHeight / 2);
    return new File([bytes], 'photo.png');
  };
  return { tries, compress };
}

test('every PNG reaches its size in at most three tries, and is not made much smaller than necessary', async () => {
  const photo = new File([new Uint8Array(9 * MEGABYTE)], 'photo.png');
  for (const bytesPerPixel of [0.5, 1.2, 2.5, 4]) {
    const { tries, compress } = compressorOf(bytesPerPixel);
    const settings = { maxSizeMB: 2, maxWidthOrHeight: 2048, initialQuality: 0.8 };
    const { size } = await compressPng(photo, settings, compress);
    expect(size).toBeLessThanOrEqual(2 * MEGABYTE);
    // The lower limit applies only after a reduction; a first try that fits may be much smaller.
    if (tries.length > 1) expect(size).toBeGreaterThan(1.6 * MEGABYTE);
    expect(tries.length).toBeLessThanOrEqual(3);
  }
});

test('a PNG that the compressor would make larger is not changed', async () => {
  const drawing = new File([new Uint8Array(1000)], 'drawing.png');
  // The simulated result has 3000² / 2 = 4,500,000 bytes. That is within 10 MB but more than the
  // original 1000, so the same file must come back.
  expect(await compressPng(drawing, { maxSizeMB: 10 }, compressorOf(1).compress)).toBe(drawing);
});
