/*
 * Tests the two halves of the smart fill: the request made by `fillPicture`, and the store that
 * holds the painted mask. The request tests let the test site give a chosen answer, then look at
 * what reached the endpoint, because a request sent twice can be charged twice. The mask tests
 * need no site: they call the actions of the store and read its strokes and tool sizes.
 */
import { smartFillEndpoint } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createFillMaskStore, currentToolSize, toolSizesOf } from './fill-mask-store';
import { fillPicture } from './smart-fill-flow';

/**
 * The prompt is blank on purpose. It is trimmed to nothing and then left out of the request, as
 * the expected body below shows.
 */
const FILL = { picture: 'cGlj', mask: 'bWFzaw==', prompt: '  ' };
const FILLED = { success: true, image: 'bmV3', asset_url: '/filled.png' };

// A picture without an address cannot become a layer, so it ends in a message although the fill
// succeeded. A `success` without a picture counts as a failure.
test.each([
  [FILLED, { filled: { assetUrl: '/filled.png', image: 'bmV3' } }],
  [{ ...FILLED, asset_url: '' }, { message: '圖片修好了，但沒能存起來，請再試一次' }],
  [{ success: false, message: '塗抹範圍太大。' }, { message: '塗抹範圍太大。' }],
  [{ success: true }, { message: '智慧填補失敗' }],
])('the response %j becomes a filled picture or a message for the person', async (body, outcome) => {
  const { site, http } = await openSite();
  site.disturb({ path: smartFillEndpoint.path, answer: { body } });
  expect(await fillPicture(http, FILL, () => true)).toEqual(outcome);
  expect(site.askedFor(smartFillEndpoint).map((request) => request.body)).toEqual([
    { image: 'cGlj', mask: 'bWFzaw==' },
  ]);
});

test('a fill that the site may have made although no response came is not requested again by itself', async () => {
  const { expectError } = watchConsoleErrors();
  const { site, http } = await openSite();
  const lost = { path: smartFillEndpoint.path, times: 1 };
  site.disturb({ ...lost, answer: { status: 504 } });
  expect(await fillPicture(http, FILL, () => true)).toEqual({
    message: expect.stringContaining('再扣一次點數'),
  });
  await expectError('Failed to fill a picture:');
  expect(site.askedFor(smartFillEndpoint)).toHaveLength(1);
});

test('a fill waits out a short gap of the connection, and is sent once', async () => {
  const { site, http } = await openSite();
  // Without a path, this meets the requests that come first, which are those of `waitForSite`. The
  // fill itself is sent only after the gap.
  site.disturb({ answer: { status: 503 }, times: 2 });
  site.disturb({ path: smartFillEndpoint.path, answer: { body: FILLED } });
  expect(await fillPicture(http, FILL, () => true)).toEqual({
    filled: { assetUrl: '/filled.png', image: 'bmV3' },
  });
  expect(site.askedFor(smartFillEndpoint)).toHaveLength(1);
});

test('a fill whose window was closed during a gap is not sent, because nobody would see what was paid', async () => {
  const { site, http } = await openSite();
  let isOpen = true;
  site.disturb({ answer: { status: 503 }, times: 1 });
  // Not awaited, so that the window closes while `waitForSite` is still waiting. `isWanted` is
  // asked after that wait, directly before sending.
  const filling = fillPicture(http, FILL, () => isOpen);
  isOpen = false;
  await filling;
  expect(site.askedFor(smartFillEndpoint)).toEqual([]);
});

test('the size of the tools depends on the picture until the person chooses another', () => {
  const mask = createFillMaskStore();
  const size = () => currentToolSize(mask.getState());
  const { setPicture, pick, setSize } = mask.getState();
  setPicture(1024, 768);
  expect(toolSizesOf(mask.getState())).toEqual({ min: 2, max: 171, brush: 26, eraser: 34 });
  setPicture(100, 100);
  expect(size()).toBe(6);
  // Each tool has its own size, kept within the limits. The brush gets 2 instead of 1, the eraser
  // stays at 8 until 5000 is cut to 60, and the brush still has 2 afterwards.
  setSize(1);
  pick('eraser');
  expect(size()).toBe(8);
  setSize(5000);
  expect(size()).toBe(60);
  pick('brush');
  expect(size()).toBe(2);
});

test('a click paints a dot, and only the current stroke gets more points', () => {
  const mask = createFillMaskStore();
  const { setPicture, start, extend, end, undo, clear } = mask.getState();
  setPicture(100, 100);
  const [a, b] = [
    { x: 1, y: 2 },
    { x: 3, y: 4 },
  ];
  // A stroke starts with its first point twice, so a click without movement still has a line to
  // draw. The `extend` after `end` adds nothing.
  start(a);
  end();
  extend(b);
  start(b);
  extend(a);
  expect(mask.getState().strokes).toEqual([
    { points: [a, a], width: 6, isEraser: false },
    { points: [b, b, a], width: 6, isEraser: false },
  ]);
  // Undoing removes the stroke in progress, and the next `extend` must not begin another.
  undo();
  extend(b);
  expect(mask.getState().strokes).toHaveLength(1);
  clear();
  undo();
  expect(mask.getState()).toMatchObject({ strokes: [], isStroking: false });
});
