import { expect, test } from 'vitest';
import { canvasOf } from './canvas-of';
import { loadPicture } from './load-picture';

test('an SVG that holds HTML, as drawing programs write it, leaves a canvas readable', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"><switch>' +
    '<foreignObject requiredExtensions="drawing" width="1" height="1"/><g><rect width="4" height="4" fill="#f00"/></g></switch></svg>';
  const { pen } = canvasOf(4, 4);
  pen.drawImage(await loadPicture(new Blob([svg], { type: 'image/svg+xml' })), 0, 0);
  expect([...pen.getImageData(1, 1, 1, 1).data]).toEqual([255, 0, 0, 255]);
});
