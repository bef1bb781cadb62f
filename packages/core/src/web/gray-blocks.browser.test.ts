/*
 * Runs `watchGrayBlocks` in a real browser against addresses that fail to load, with `tell`
 * standing in for the change of connectivity. Each test waits for the error or load events by
 * polling, because the browser fires them later. The list of grays records every replacement in
 * order, so a repeated address shows a second attempt.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ADDRESS_ATTRIBUTE, GRAY_BLOCK_SRC, watchGrayBlocks } from './gray-blocks';

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
const grays: string[] = [];
let tell: (online: boolean) => void;
let stop: () => void;

beforeEach(() => {
  stop = watchGrayBlocks({
    document,
    isSitePicture: (address) => address.includes('/site/'),
    connectivity: {
      isOnline: () => false,
      subscribe(listener) {
        tell = listener;
        return () => {};
      },
    },
    onGray: (address) => grays.push(address),
  });
});

afterEach(() => {
  stop();
  grays.length = 0;
  document.body.innerHTML = '';
});

function put(markup: string): HTMLImageElement {
  document.body.innerHTML = markup;
  return document.querySelector('img')!;
}

const isGray = (picture: HTMLImageElement) => picture.getAttribute('src') === GRAY_BLOCK_SRC;
// No server listens on port 9, so these pictures fail.
const site = (name: string) => `http://127.0.0.1:9/site/${name}.png`;

test('a picture of the site that fails is replaced by a gray area until it can be loaded', async () => {
  const picture = put(`<img class="own" alt="貓" src="${site('cat')}">`);
  const before = picture.outerHTML;
  await expect.poll(() => isGray(picture)).toBe(true);
  // The width of 400 shows that the gray picture itself has loaded. Its load event must not remove
  // the marks, or nothing could be restored later.
  await expect.poll(() => picture.naturalWidth).toBe(400);
  expect(picture.alt).toBe('');
  tell(false);
  expect(grays).toEqual([site('cat')]);

  tell(true);
  // This is read before the new attempt can fail, because `tell` restores the element
  // synchronously.
  expect(picture.outerHTML).toBe(before);
  await expect.poll(() => grays).toEqual([site('cat'), site('cat')]);
  expect(isGray(picture)).toBe(true);
});

test('any other picture that fails is not changed', async () => {
  const picture = put('<img alt="" src="http://127.0.0.1:9/elsewhere.png">');
  const before = picture.outerHTML;
  // The watcher listens on the document in the capture phase, so it has already handled the error
  // when this listener on the picture runs.
  await new Promise((done) => picture.addEventListener('error', done));
  expect(picture.outerHTML).toBe(before);
});

test('if an element gets another picture, the old one does not come back', async () => {
  const picture = put(`<img alt="甲" src="${site('a')}">`);
  await expect.poll(() => isGray(picture)).toBe(true);
  picture.src = site('b');
  await expect.poll(() => picture.getAttribute(ADDRESS_ATTRIBUTE)).toBe(site('b'));
  expect(isGray(picture)).toBe(true);

  picture.src = PICTURE;
  picture.alt = '乙';
  await expect.poll(() => picture.hasAttribute(ADDRESS_ATTRIBUTE)).toBe(false);
  tell(true);
  // The empty class stays because the gray classes were added to an element without any. The new
  // alt text is kept, since only an empty one is replaced by the stored text.
  expect(picture.outerHTML).toBe(`<img alt="乙" src="${PICTURE}" class="">`);
});
