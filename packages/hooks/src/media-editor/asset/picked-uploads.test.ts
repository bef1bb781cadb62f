import { HttpError } from '@velmora/core/http/http-client';
import { markOutcomeUnknown } from '@velmora/core/http/request-failures';
import { uploadedIdsOf } from '@velmora/core/conversation/message-attachments';
import { assetRow, toAsset, type Asset } from '@velmora/core/media-editor/asset/asset';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createPickedUploads, type PickedUploadsEnvironment } from './picked-uploads';

// Other tests use the plain names for pages, and the ids of uploads are known in the whole window.
const idOf = (name: string) => `asset ${name}`;
const assetOf = (name: string) =>
  toAsset(v.parse(assetRow, { id: idOf(name), name, kind: 'image', url: `/${name}` }));
const filesOf = (...names: string[]) => names.map((name) => new File(['x'], name));

/** Accepts four items, one of which is already taken by a saved one. The test decides when each upload ends. */
function openPlace(environment: Partial<PickedUploadsEnvironment> = {}) {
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
          signal?.addEventListener('abort', () => reject(signal.reason));
          onProgress?.(40);
        }),
      previewOf: async ({ name }) => `preview:${name}`,
      ...environment,
    },
    {
      most: 4,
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

  void place().addFiles([new File(['another'], 'b'), ...filesOf('b')]);
  expect([names(), failures()]).toEqual([
    ['c', 'b', 'b'],
    [null, null, null],
  ]);
});

test('a file that the site refuses is named with the reason, without the advice to try again', async () => {
  const { expectError } = watchConsoleErrors();
  const refusal = new HttpError(422, 'Unprocessable', { errors: { file: ['不支援的圖片格式。'] } });
  const { place, failures } = openPlace({ upload: () => Promise.reject(refusal) });
  await place().addFiles(filesOf('a.png'));
  await expectError('Unprocessable');
  expect(failures()).toEqual(['「a.png」無法上傳：不支援的圖片格式。']);

  const lost = markOutcomeUnknown(new HttpError(504, 'Gateway Timeout'));
  const other = openPlace({ upload: () => Promise.reject(lost) });
  await other.place().addFiles(filesOf('a'));
  await expectError('Gateway Timeout');
  expect(other.failures()).toEqual(['a failed']);
});

test('a message does not go out without a file that failed before it was sent', async () => {
  const { expectError } = watchConsoleErrors();
  const { place, uploads, failures } = openPlace();
  const adding = place().addFiles(filesOf('a', 'bad'));
  await expect.poll(() => uploads.has('a')).toBe(true);
  uploads.get('a')!.fail();
  await adding;
  await expectError('Error: down');
  expect(failures()).toEqual(['a failed', 'bad: broken']);

  uploads.delete('a');
  const [a, bad] = place()
    .handOver()
    .map(({ assetId }) => ({ id: assetId! }));
  await expect(uploadedIdsOf([bad!])).rejects.toThrow('bad: broken');
  const ids = uploadedIdsOf([a!]);
  await expect.poll(() => uploads.has('a')).toBe(true);
  uploads.get('a')!.finish();
  expect(await ids).toEqual([idOf('a')]);
});

test.each([
  [['other', 'a'], ['a'], 'other: null'],
  [['a', 'b', 'c', 'd'], ['a', 'b', 'c'], 'too many'],
])('of %j, %j are accepted', async (picked, taken, error) => {
  const { place, names } = openPlace({ upload: async ({ name }) => assetOf(name) });
  await place().addFiles(filesOf(...picked));
  expect([names(), place().error]).toEqual([taken, error]);
});

test('a message takes its files along, even while they are being checked, and uploads them again after a failure', async () => {
  const { expectError } = watchConsoleErrors();
  const { place, uploads, names } = openPlace();
  place().addAssets([assetOf('old')]);
  void place().addFiles([...filesOf('a'), new File(['x'], 'b', { type: 'image/png' })]);
  const sent = place().handOver();
  expect(sent[2]!.preview).toMatch(/^blob:/);
  void place().addFiles(filesOf('next'));
  expect([sent.map(({ name }) => name), names()]).toEqual([['old', 'a', 'b'], ['next']]);

  const ids = uploadedIdsOf(sent.map(({ assetId }) => ({ id: assetId! })));
  await expect.poll(() => uploads.has('b')).toBe(true);
  uploads.get('a')!.finish();
  uploads.get('b')!.fail();
  await expect(ids).rejects.toThrow('b failed');
  await expectError('Error: down');
  expect([names(), place().error]).toEqual([['next'], null]);

  uploads.delete('b');
  const again = uploadedIdsOf(sent.map(({ assetId }) => ({ id: assetId! })));
  await expect.poll(() => uploads.has('b')).toBe(true);
  uploads.get('b')!.finish();
  expect(await again).toEqual(['old', 'a', 'b'].map(idOf));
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
  place().putBack(earlier.place().items);
  await place().addFiles(filesOf('new'));
  expect(place().items.map(({ assetId }) => assetId)).toEqual(['unsent', 'new'].map(idOf));

  // The person hears of those for which there is no room.
  earlier.place().addAssets([assetOf('second')]);
  expect(place().error).toBe(null);
  place().putBack(earlier.place().items);
  expect([place().items.length, place().error]).toEqual([3, 'too many']);
});

test('a refused file of an unsent message is replaced when it is picked again', async () => {
  const earlier = openPlace({ upload: async ({ name }) => assetOf(name) });
  await earlier.place().addFiles(filesOf('moved'));
  const { place, names, failures } = openPlace({ upload: async ({ name }) => assetOf(name) });
  place().putBack(earlier.place().items.map((item) => ({ ...item, status: 'failed', failure: 'moved' })));
  await place().addFiles([new File(['another'], 'moved'), ...filesOf('moved')]);
  expect([names(), failures()]).toEqual([
    ['moved', 'moved'],
    [null, null],
  ]);
});
