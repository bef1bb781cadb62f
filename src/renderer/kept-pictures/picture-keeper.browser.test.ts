/*
 * Tests the picture keeper with the browser's real cache storage and a replaced `fetch`. Each test
 * sets `answer` to decide what the network returns, and `asked` records the requests that got past
 * the stored copies.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { KEPT_PICTURES_STORE } from './kept-pictures-messages';
import { createPictureKeeper, type PictureKeeper } from './picture-keeper';

const MEDIA = 'https://site.example/media/';
let asked: string[];
let answer: () => Promise<Response>;
let going: Promise<unknown>[];
let keeper: PictureKeeper;

const newKeeper = () =>
  createPictureKeeper({
    caches,
    fetch: (input, init) => {
      // The keeper passes either an address with options or a whole request, and this turns both
      // into one form.
      const request = new Request(input, init);
      asked.push(`${request.mode} ${request.url}`);
      return answer();
    },
  });

beforeEach(() => {
  asked = [];
  going = [];
  answer = async () => new Response('picture');
  keeper = newKeeper();
});
// The store outlives a test, so its copies would otherwise answer in the next one.
afterEach(() => caches.delete(KEPT_PICTURES_STORE));

async function show(address: string, mode: RequestMode = 'no-cors'): Promise<string> {
  const response = await keeper.answer(new Request(address, { mode }), (work) => going.push(work));
  // Storing goes on after the response, so this waits for it before a test looks for the copy.
  await Promise.all(going);
  return response.type === 'error' ? 'none' : response.text();
}

test('only stores pictures of the site, and returns them without a connection, even as a new worker', async () => {
  await keeper.receive({ kind: 'addresses', addresses: [MEDIA] });
  await show(`${MEDIA}a.png`);
  await show('https://elsewhere.example/b.png');
  // A new keeper has no addresses in memory and must read them from the store.
  keeper = newKeeper();
  answer = () => Promise.reject(new TypeError('Failed to fetch'));

  expect(await show(`${MEDIA}a.png`)).toBe('picture');
  expect(await show(`${MEDIA}a.png`, 'cors')).toBe('picture');
  expect(await show('https://elsewhere.example/b.png')).toBe('none');
  expect(await show(`${MEDIA}c.png`)).toBe('none');
  // The site's picture was requested as `no-cors` but fetched as `cors`, which gives a readable
  // copy that also serves the later `cors` request.
  expect(asked.slice(0, 2)).toEqual([`cors ${MEDIA}a.png`, 'no-cors https://elsewhere.example/b.png']);
});

test('stores no refusal, and deletes one picture when told to', async () => {
  await keeper.receive({ kind: 'addresses', addresses: [MEDIA] });
  answer = async () => new Response('gone', { status: 404 });
  await show(`${MEDIA}a.png`);
  answer = async () => new Response('picture');
  expect(await show(`${MEDIA}a.png`)).toBe('picture');
  await keeper.receive({ kind: 'forget', address: `${MEDIA}a.png` });
  answer = async () => new Response('newer');
  expect(await show(`${MEDIA}a.png`)).toBe('newer');
});

test('clearing deletes everything, even the picture that was just being loaded', async () => {
  await keeper.receive({ kind: 'addresses', addresses: [MEDIA] });
  await show(`${MEDIA}a.png`);
  let arrive = () => {};
  answer = () => new Promise((resolve) => (arrive = () => resolve(new Response('late'))));
  const late = show(`${MEDIA}b.png`);
  await expect.poll(() => asked.length).toBe(2);

  // The second picture's request is already out, so it began before the clearing. Its response is
  // still shown, but storing it would create the deleted store again.
  await keeper.receive({ kind: 'clear' });
  arrive();
  expect(await late).toBe('late');
  expect(await caches.has(KEPT_PICTURES_STORE)).toBe(false);
});
