/*
 * Drives createPickedUploads with fake check, upload and preview functions in place of a site.
 * Every test opens its lists with openPlace, and those about timing end each upload by hand
 * through the uploads map, which fixes the order of events. While an upload is still open they
 * poll the store's state. The file names 'bad' and 'other' lead to a refusal, by the check and by
 * the type.
 */
import { OFFLINE_WORDS } from '@velmora/core/http/failure-lines';
import { HttpError } from '@velmora/core/http/http-client';
import { markOutcomeUnknown, OfflineError } from '@velmora/core/http/request-failures';
import { assetRowShape, toAsset, type Asset } from '@velmora/core/media-editor/asset/asset';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createPickedUploads, type PickedUploadsParts } from './picked-uploads';

const idOf = (name: string) => `asset ${name}`;
const assetOf = (name: string) =>
  toAsset(v.parse(assetRowShape, { id: idOf(name), name, kind: 'image', url: `/${name}` }));
const filesOf = (...names: string[]) => names.map((name) => new File(['x'], name));

/** A list for four items, of which one is already saved elsewhere. The test decides when each upload ends. */
function openPlace(parts: Partial<PickedUploadsParts> = {}) {
  // Keyed by file name. An entry appears once the check has passed and the upload has begun.
  const uploads = new Map<string, { finish(): void; fail(): void; signal?: AbortSignal }>();
  const store = createPickedUploads(
    {
      check: async (file) =>
        file.name === 'bad'
          ? { kind: 'refused', refusal: 'broken' }
          : { kind: 'attached', file, isImage: true },
      upload: ({ name }, _isImage, { signal, onProgress }) =>
        new Promise<Asset>((resolve, reject) => {
          uploads.set(name, {
            finish: () => resolve(assetOf(name)),
            fail: () => reject(new Error('down')),
            signal,
          });
          // A removed item must still settle its upload, because addFiles waits for every file it
          // added. Without this, the first test would hang after removing 'a'.
          signal?.addEventListener('abort', () => reject(signal.reason));
          onProgress?.(40);
        }),
      previewOf: async ({ name }) => `preview:${name}`,
      ...parts,
    },
    {
      most: 4,
      // One of the four places is taken, which leaves room for 4 - 1 = 3 items.
      roomTaken: () => 1,
      takes: ({ name }) => name !== 'other',
      refusals: {
        tooMany: () => 'too many',
        refused: (name, words) => `${name}: ${words}`,
        failed: (name) => `${name} failed`,
      },
    },
  );
  return {
    uploads,
    place: store.getState,
    names: () => store.getState().items.map(({ name }) => name),
    failures: () => store.getState().items.map(({ failure }) => failure),
  };
}

test('items keep the order in which they were added, and a failed one stays until it is picked again', async () => {
  const { expectError } = watchConsoleErrors();
  const { place, uploads, names, failures } = openPlace();
  const adding = place().addFiles(filesOf('a', 'b', 'c'));
  await expect
    .poll(() => place().items[2])
    .toMatchObject({ status: 'uploading', progress: 40, preview: 'preview:c' });

  uploads.get('c')!.finish();
  // Keys count up from 0 in each store, so 0 is 'a'. The list is then 'b', 'c', with 'c' at index
  // 1.
  place().remove(0);
  expect(uploads.get('a')!.signal?.aborted).toBe(true);
  await expect
    .poll(() => place().items[1])
    .toMatchObject({ status: 'done', progress: null, assetId: idOf('c'), url: '/c' });
  expect(place().error).toBeNull();

  uploads.get('b')!.fail();
  await adding;
  await expectError('Error: down');
  expect([names(), failures()]).toEqual([
    ['b', 'c'],
    ['b failed', null],
  ]);

  // Only the second file matches the failed 'b' in name and size (1 byte); the first has 7 bytes
  // and fills the last place. The failed item is removed before the room is checked, so the second
  // file still fits, at the end.
  void place().addFiles([new File(['another'], 'b'), ...filesOf('b')]);
  expect([names(), failures()]).toEqual([
    ['c', 'b', 'b'],
    [null, null, null],
  ]);
});

test('a file that can never be uploaded leaves the list with its reason, and others stay until they are removed', async () => {
  const { expectError } = watchConsoleErrors();
  const failing = async (error: unknown) => {
    const { place, failures } = openPlace({ upload: () => Promise.reject(error) });
    await place().addFiles(filesOf('a.png'));
    await expectError('A picked file could not upload:');
    return [failures(), place().error];
  };
  const refusal = (status: number, words: string) => new HttpError(status, '', { errors: { file: [words] } });
  // A 422 is final, so the item goes and the reason becomes the error of the list.
  expect(await failing(refusal(422, '不支援的圖片格式。'))).toEqual([
    [],
    '「a.png」無法上傳：不支援的圖片格式。',
  ]);
  // A limit may pass, so the item stays and carries the reason itself.
  expect(await failing(refusal(429, '今天的上傳已達上限。'))).toEqual([
    ['「a.png」無法上傳：今天的上傳已達上限。'],
    null,
  ]);
  expect(await failing(new OfflineError())).toEqual([[`「a.png」無法上傳：${OFFLINE_WORDS}`], null]);
  // An unknown outcome is not a refusal, so the item gets the general failure message.
  const lost = markOutcomeUnknown(new HttpError(504, 'Gateway Timeout'));
  expect(await failing(lost)).toEqual([['a.png failed'], null]);

  const { place, names } = openPlace();
  await place().addFiles(filesOf('bad'));
  expect([names(), place().error]).toEqual([[], 'bad: broken']);
});

// The error of a skipped file survives the accepted ones after it, because addFiles clears it only
// at the start.
test.each([
  [['other', 'a'], ['a'], 'other: null'],
  [['a', 'b', 'c', 'd'], ['a', 'b', 'c'], 'too many'],
])('of %j, %j are accepted', async (picked, taken, error) => {
  const { place, names } = openPlace({ upload: async ({ name }) => assetOf(name) });
  await place().addFiles(filesOf(...picked));
  expect([names(), place().error]).toEqual([taken, error]);
});

test('an upload continues while its item is in no list, and after it was put into another one', async () => {
  const { expectError } = watchConsoleErrors();
  const refusal = new HttpError(422, '', { errors: { file: ['壞了'] } });
  let refuse = () => {};
  const { place, uploads, names } = openPlace();
  const refusing = openPlace({ upload: () => new Promise((_, reject) => (refuse = () => reject(refusal))) });
  void place().addFiles(filesOf('a', 'b'));
  void refusing.place().addFiles(filesOf('c'));
  await expect.poll(() => uploads.has('b')).toBe(true);
  const taken = place().takeOut();
  expect(names()).toEqual([]);
  uploads.get('a')!.finish();
  // The items are detached from the list, but each upload still collects its changes, which
  // putBack later merges into the item.
  await expect.poll(() => taken[0]!.upload!.changes.status).toBe('done');

  const other = openPlace();
  other.place().putBack(taken);
  expect(other.place().items).toMatchObject([{ assetId: idOf('a') }, { status: 'uploading' }]);
  uploads.get('b')!.finish();
  await expect.poll(() => other.place().items[1]!.assetId).toBe(idOf('b'));

  // Puts 'c' in front of 'a' and 'b'. Its refusal must now remove it from this list and set the
  // error here.
  other.place().putBack(refusing.place().takeOut());
  refuse();
  await expectError('A picked file could not upload:');
  await expect.poll(other.names).toEqual(['a', 'b']);
  expect(other.place().error).toBe('「c」無法上傳：壞了');
});

test('adds as many assets as fit', () => {
  const { place, names } = openPlace();
  place().addAssets(['a', 'b', 'c', 'd'].map(assetOf));
  expect([place().error, place().roomLeft()]).toEqual(['too many', 0]);
  expect(names()).toEqual(['a', 'b', 'c']);
});

test('an item that was put back from another store is not mistaken for a later upload', async () => {
  const earlier = openPlace();
  earlier.place().addAssets([assetOf('unsent')]);
  const { place } = openPlace({ upload: async ({ name }) => assetOf(name) });
  // The item has key 0, and this store also counts from 0. If it kept its old key, the result of
  // 'new' would be written into 'unsent' too.
  place().putBack(earlier.place().items);
  await place().addFiles(filesOf('new'));
  expect(place().items.map(({ assetId }) => assetId)).toEqual(['unsent', 'new'].map(idOf));

  // If there is no room for all items that are put back, the person is told.
  earlier.place().addAssets([assetOf('second')]);
  expect(place().error).toBe(null);
  // Two items come back, but only 4 - 1 - 2 = 1 fits.
  place().putBack(earlier.place().items);
  expect([place().items.length, place().error]).toEqual([3, 'too many']);
});
