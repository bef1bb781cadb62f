import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { type HttpClient, HttpError, type HttpSendOptions } from '@velmora/core/http/http-client';
import type { SmartFillRequest } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createFillMaskStore, currentToolSize, toolSizesOf } from './fill-mask-store';
import { createPictureFiller } from './smart-fill-flow';

const FILL = { picture: 'cGlj', mask: 'bWFzaw==', prompt: '  ' };
const FILLED = { success: true, image: 'bmV3', asset_url: '/filled.png' };

/** A site that returns these responses one after another. Retries happen without a pause. */
function openFiller(...answers: unknown[]) {
  const sent: SmartFillRequest[] = [];
  let isWanted = true;
  const json = async (_: string, options?: HttpSendOptions) => {
    sent.push(options?.json as SmartFillRequest);
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const http = { json } as unknown as HttpClient;
  const timers = {
    after(_: number, work: () => void) {
      queueMicrotask(work);
      return () => {};
    },
  };
  const fill = createPictureFiller({ http, timers, isWanted: () => isWanted });
  return { sent, fill, close: () => void (isWanted = false) };
}

test.each([
  [FILLED, { filled: { assetUrl: '/filled.png', image: 'bmV3' } }],
  [{ ...FILLED, asset_url: '' }, { message: '圖片修好了，但沒能存起來，請再試一次' }],
  [{ success: false, message: '塗抹範圍太大。' }, { message: '塗抹範圍太大。' }],
  [{ success: true }, { message: '智慧填補失敗' }],
])('the response %j becomes a filled picture or a message for the person', async (answer, outcome) => {
  const { fill, sent } = openFiller(answer);
  expect(await fill(FILL)).toEqual(outcome);
  expect(sent).toEqual([{ image: 'cGlj', mask: 'bWFzaw==', client_key: expect.any(String) }]);
});

test('if the response was lost, the same request is repeated, also when the person tries again', async () => {
  const { expectError } = watchConsoleErrors();
  const lost = new TypeError('Failed to fetch');
  const refused = new HttpError(422, '', { message: '提示詞太長。' });
  const { fill, sent } = openFiller(...Array(8).fill(lost), FILLED, refused, FILLED);
  expect(await fill({ ...FILL, prompt: ' 一盆花 ' })).toEqual({ message: NO_RESPONSE_WORDS });
  await expectError('Failed to fill a picture:');
  expect(await fill({ ...FILL, prompt: '一盆花' })).toHaveProperty('filled');
  expect(new Set(sent.map(({ client_key, prompt }) => `${client_key} ${prompt}`)).size).toBe(1);

  expect(await fill(FILL)).toEqual({ message: '提示詞太長。' });
  await fill(FILL);
  expect(new Set(sent.map(({ client_key }) => client_key)).size).toBe(3);
});

test('after the dialog has closed, a request without a response is not repeated after a pause', async () => {
  const { fill, sent, close } = openFiller(
    new TypeError('Failed to fetch'),
    new TypeError('Failed to fetch'),
    FILLED,
  );
  void fill(FILL);
  close();
  await new Promise(setImmediate);
  expect(sent).toHaveLength(2);
});

test('the size of the tools depends on the picture until the person chooses another', () => {
  const mask = createFillMaskStore();
  const size = () => currentToolSize(mask.getState());
  const { setPicture, pick, setSize } = mask.getState();
  setPicture(1024, 768);
  expect(toolSizesOf(mask.getState())).toEqual({ min: 2, max: 171, brush: 26, eraser: 34 });
  setPicture(100, 100);
  expect(size()).toBe(6);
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
  start(a);
  end();
  extend(b);
  start(b);
  extend(a);
  expect(mask.getState().strokes).toEqual([
    { points: [a, a], width: 6, isEraser: false },
    { points: [b, b, a], width: 6, isEraser: false },
  ]);
  undo();
  extend(b);
  expect(mask.getState().strokes).toHaveLength(1);
  clear();
  undo();
  expect(mask.getState()).toMatchObject({ strokes: [], isStroking: false });
});
