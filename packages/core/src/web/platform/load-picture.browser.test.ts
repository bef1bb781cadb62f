/*
 * Draws an SVG with a `foreignObject` and reads one pixel back. `getImageData` throws if the
 * picture made the canvas unreadable, so the red pixel proves that it was both drawn and readable.
 */
import { expect, test } from 'vitest';
import { canvasOf } from './canvas-of';
import { loadPicture } from './load-picture';

test('a canvas can be read after drawing an SVG that contains HTML, as some drawing programs write it', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"><switch>' +
    '<foreignObject requiredExtensions="drawing" width="1" height="1"/><g><rect width="4" height="4" fill="#f00"/></g></switch></svg>';
  const { pen } = canvasOf(4, 4);
  pen.drawImage(await loadPicture(new Blob([svg], { type: 'image/svg+xml' })), 0, 0);
  expect([...pen.getImageData(1, 1, 1, 1).data]).toEqual([255, 0, 0, 255]);
});
