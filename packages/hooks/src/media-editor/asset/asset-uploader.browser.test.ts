/*
 * Uploads real files in a browser, through its own picture conversion and file upload, to a
 * simulated site. `openWork` builds the stores and records each message as its kind and words. Its
 * timers stand still until a test moves them on, so the time for which failed cards stay visible
 * can be checked without waiting. The tests compare messages, cards and listed assets after whole
 * batches.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { createBrowserFileUpload } from '@velmora/core/web/platform/browser-file-upload';
import { createBrowserPictureWork } from '@velmora/core/web/platform/browser-picture-work';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { heicPhoto, pictureFile } from '@velmora/test-kit/picture-files';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createAssetSelectionStore } from './asset-selection-store';
import { createAssetStore } from './asset-store';
import { createAssetWork } from './asset-work';
import { createFavoriteStore } from '../favorite/favorite-store';
import { FAILED_CARD_MS, uploadAssets, uploadTemporaryAsset, uploadVideoAssets } from './asset-uploader';

async function openWork() {
  const { site, http } = await openDevice();
  const timers = createHandTimers();
  const said: string[] = [];
  const work = createAssetWork({
    assets: createAssetStore({ setCount() {}, withFiles: true }),
    favorites: createFavoriteStore({ setCount() {}, withFiles: true }),
    selection: createAssetSelectionStore(),
    http,
    say(words, kind) {
      said.push(`${kind}: ${words}`);
      return () => {};
    },
    pictureWork: createBrowserPictureWork(),
    fileUpload: createBrowserFileUpload(),
    after: timers.after,
  });
  return { site, work, said, timers, list: work.assets.getState, ...watchConsoleErrors() };
}

const pdf = () => new File(['%PDF-1.4'], '型錄.pdf', { type: 'application/pdf' });

test('a JPEG, a HEIC photo and a PDF are converted into pictures that browsers can show', async () => {
  const { work, said, list } = await openWork();
  const percents = new Set<number | undefined>();
  // Files are uploaded in order and a finished card is removed, so as long as none fails the first
  // card is the one in progress.
  work.assets.subscribe(({ uploading }) => percents.add(uploading[0]?.progress));
  await uploadAssets(work, [await pictureFile('a.jpg', 'image/jpeg'), await heicPhoto(), pdf()]);

  expect(said).toEqual(['success: 成功上傳 3 張圖片']);
  // Each finished asset is put in front, so the order is the reverse of the upload: the PDF, which
  // became an SVG, comes first.
  expect(list().assets.map(({ mime_type }) => mime_type)).toEqual([
    'image/svg+xml',
    'image/jpeg',
    'image/jpeg',
  ]);
  // Adding an asset to the list leaves `totalCount` alone. The 3 comes from the counts that are
  // read after the batch.
  expect(list()).toMatchObject({ uploading: [], totalCount: 3 });
  expect([...percents]).toEqual(expect.arrayContaining([0, 100]));
  // `decode` rejects if the browser cannot show the picture, which fails the test.
  for (const { image_url } of list().assets) await Object.assign(new Image(), { src: image_url }).decode();
});

test('a bad file does not stop the others, and each refusal is shown once', async () => {
  const { site, work, said, list, timers, expectError } = await openWork();
  // Only one request fails. Files are sent one after another, so it is that of the PDF, the first
  // in the batch.
  await site.disturb({ path: assetEndpoints.startUpload.path, answer: { status: 500 }, times: 1 });
  const fake = new File(['words'], 'fake.png', { type: 'image/png' });
  const huge = new File([new Uint8Array(51 * 1024 * 1024)], 'huge.pdf');
  await uploadAssets(work, [pdf(), fake, huge, await pictureFile('a.png'), fake]);

  await expectError('Failed to upload file:');
  // The PDF counts as a failure without words of its own. `fake` is refused twice with the same
  // words, which are said once, and `huge` is 1 MB over the limit.
  expect(said).toEqual([
    'success: 成功上傳 1 張圖片',
    'error: 1 張圖片上傳失敗',
    'error: 不支援的圖片格式。',
    'error: 圖片最大 50 MB。',
  ]);
  // Each failed file keeps its own card, so `fake` has two. Only the card of `a.png` is gone.
  expect(list().uploading.map(({ status }) => status)).toEqual(['error', 'error', 'error', 'error']);
  await timers.pass(FAILED_CARD_MS);
  expect(list().uploading).toEqual([]);
});

test('a clip is uploaded under its own name, and a temporary asset without a message', async () => {
  const { work, said, list } = await openWork();
  await uploadVideoAssets(work, [new File(['....ftypisom'], '開幕.mp4')]);
  await uploadTemporaryAsset(work, pdf());
  expect(said).toEqual(['success: 成功上傳 1 部影片']);
  // The temporary asset was uploaded last and is therefore first. Its name has changed with the
  // conversion, while the clip keeps its own.
  expect(list().assets).toMatchObject([
    { type: 'image', name: '型錄.svg', is_permanent: false },
    { type: 'video', name: '開幕.mp4', is_permanent: true },
  ]);
});
