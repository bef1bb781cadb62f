/*
 * Tests the smart fill against an opened site, once without a prompt and once with one. It sends a
 * small picture and a mask, fetches the stored result and compares it with the original pixel by
 * pixel.
 */
import { smartFill } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { type Colour, pngOf } from '../asset/sample-files';
import { readPng } from './pictures/read-png';

const SIZE = 8;
const base64Of = (colourAt: (x: number, y: number) => Colour) =>
  pngOf(SIZE, SIZE, colourAt).toString('base64');

test.each([undefined, '一顆氣球'])(
  'a fill changes the painted part and no other pixel (%s)',
  async (prompt) => {
    const { http, site } = await openSite();
    const picture = (x: number, y: number): Colour => [x * 200, y * 200, 90];
    // Here x and y are fractions of the side, which is why the loop below divides by SIZE. The
    // painted part is the columns 4 to 7 in the rows 0 to 3, or 16 of 64 pixels.
    const isPainted = (x: number, y: number) => x >= 0.5 && y < 0.5;
    const request = {
      image: base64Of(picture),
      mask: base64Of((x, y) => (isPainted(x, y) ? [255, 255, 255] : [0, 0, 0, 0])),
      prompt,
    };
    const fill = await smartFill(http, request);
    if ('message' in fill) throw new Error(fill.message);
    // Only the result becomes an asset; the picture and the mask that were sent do not.
    expect(site.tables.assets.all()).toHaveLength(1);

    const after = readPng(Buffer.from(await (await fetch(fill.assetUrl!)).arrayBuffer()))!;
    const before = readPng(Buffer.from(request.image, 'base64'))!;
    for (let x = 0; x < SIZE; x += 1) {
      for (let y = 0; y < SIZE; y += 1) {
        const isSame = String(after.colourAt(x, y)) === String(before.colourAt(x, y));
        // Works in both directions: a painted pixel that kept its colour fails the test too.
        expect(isSame).toBe(!isPainted(x / SIZE, y / SIZE));
      }
    }
  },
);
