/*
 * Drives the download stores directly, without rendering React, and checks what reaches the save
 * function. The batch test reads files from a test site, while `openChoices` holds each conversion
 * open until the test answers it. Since the answers and the timers are moved by hand, a test
 * decides which conversion ends first. Saved files are collected in a map, whose names are
 * compared in order.
 */
import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import { readAssets } from '@velmora/core/media-editor/asset/asset-requests';
import { createMediaFileReader, mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import type { MadeFile, PictureDownloadOptions } from '@velmora/core/platform/platform-interfaces';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createAssetSelectionStore } from '../asset/asset-selection-store';
import { createBatchDownloadStore } from './batch-download-store';
import { createDownloadChoicesStore, FIRST_ESTIMATE_MS } from './download-choices-store';
import { endBatchDownload } from './end-batch-download';

/** In this test, a converted picture is the text of its options, so that they can be checked. */
const convertedText = (options?: PictureDownloadOptions) => JSON.stringify(options);

/**
 * A `Map` keeps insertion order, so its keys show the order in which files were saved.
 */
function savedFiles() {
  const files = new Map<string, Blob>();
  const save = (file: MadeFile) =>
    void files.set(file.name, new Blob(['text' in file ? file.text : file.bytes]));
  return { files, save };
}

test('a batch converts pictures as chosen, and saves clips and files as they are', async () => {
  const { site, http } = await openSite({ seeds: ['assets', 'mediaEditor'] });
  const { expectError } = watchConsoleErrors();
  site.services.assets.make({ id: 'logo', ownerId: 'lin', name: 'a.svg', content: '<svg xmlns="x"/>' });
  const { data } = await readAssets(http, { withFiles: true });
  const pick = (...ids: string[]) => ids.map((id) => data.find((asset) => asset.id === id)!);

  const { files, save } = savedFiles();
  const store = createBatchDownloadStore({
    download: {
      mediaFiles: createMediaFileReader({
        http: () => http,
        fetch,
        origin: site.address,
        pageOrigin: 'app://page',
      }),
      pictureWork: { convertForDownload: async (_picture, options) => new Blob([convertedText(options)]) },
      fileDownload: { save },
    },
  });
  const { open, choose, download } = store.getState();
  const picked = pick('asset-dawn', 'asset-river', 'asset-quote', 'asset-shipments', 'logo', 'asset-dusk');
  open(picked);
  // The width is beyond the limit: 99,999 must come out as 8192, while 600 is kept.
  choose({ format: 'jpeg', sizeKind: 'custom', width: 99_999, height: 600 });
  const selection = createAssetSelectionStore();
  selection.getState().selectAll([...picked.map(({ id }) => id), 'not-listed']);

  // `saveAssets` works through the list in order, so this one failure hits the first read, that of
  // `asset-dawn`. The other five must still be saved, and `progress` reaches 6 because a failed
  // asset counts as a step too.
  site.disturb({ path: mediaFileEndpoint.path, answer: { status: 500 }, times: 1 });
  const outcome = await download();
  await expectError('Failed to download: asset-dawn');
  expect(store.getState()).toMatchObject({ progress: 6, downloading: false });
  // The two files keep their own names, and the others are named after their id. `saveAsset` names
  // the dusk picture `.png`, which becomes `.jpg` because JPEG was chosen.
  expect([...files.keys()]).toEqual([
    'asset-asset-river.mp4',
    '木作報價單.pdf',
    '九月出貨.csv',
    'asset-logo.svg',
    'asset-asset-dusk.jpg',
  ]);
  expect(await files.get('九月出貨.csv')!.text()).toContain('黑熊物流');
  expect(await files.get('asset-logo.svg')!.text()).toBe('<svg xmlns="x"/>');
  expect(JSON.parse(await files.get('asset-asset-dusk.jpg')!.text())).toEqual({
    width: 8192,
    height: 600,
    keepAspectRatio: false,
    format: 'jpeg',
    compressionLevel: 'high',
  });

  const said: string[] = [];
  const say = (words: string) => {
    said.push(words);
    return () => {};
  };
  endBatchDownload({ say, selection }, outcome);
  // `asset-dawn` stays selected because it failed, and `not-listed` because it was never in the
  // batch: `release` gets just the ids that were saved.
  expect([...selection.getState().selected]).toEqual(['asset-dawn', 'not-listed']);
  expect(said).toEqual(['5 個檔案已存到「下載」資料夾', '1 個資源沒有下載，請再試一次']);
});

function openChoices() {
  const timers = createHandTimers();
  const { files, save } = savedFiles();
  // Each entry is a conversion that stays open until `answer` is called, in the order of the
  // requests. `answer(5)` resolves to a blob of five bytes, so the expected estimate is 5.
  const waiting: { options: PictureDownloadOptions; answer: (bytes: number) => void }[] = [];
  const store = createDownloadChoicesStore({
    timers,
    download: {
      mediaFiles: { read: async (url) => new Blob([url]) },
      pictureWork: {
        convertForDownload: (_picture, options) =>
          new Promise((resolve) => {
            waiting.push({
              options: options!,
              answer: (bytes) => resolve(new Blob(['x'.repeat(bytes)])),
            });
          }),
      },
      fileDownload: { save },
    },
  });
  return { store, state: store.getState, timers, files, waiting };
}

test('only the estimate for the newest options is used', async () => {
  const { state, timers, waiting } = openChoices();
  const source = { kind: 'stored', url: '/a', originalType: 'image/svg+xml' } as const;
  state().setNaturalSize({ width: 300, height: 200 });
  state().open(source, 'asset-1.png');
  expect(state()).toMatchObject({ offersSvg: true, format: 'svg', naturalSize: null });

  state().setNaturalSize({ width: 1, height: 1 });
  await timers.pass(FIRST_ESTIMATE_MS / 2);
  state().choose({ format: 'png' });
  await expect.poll(() => waiting.length).toBe(1);
  state().setNaturalSize({ width: 300, height: 200 });
  state().choose({ format: 'jpeg' });
  await timers.pass(FIRST_ESTIMATE_MS);
  await expect.poll(() => waiting.length).toBe(2);

  // The JPEG conversion has replaced this PNG one, so its 7 bytes must be dropped. Awaiting
  // `pass(0)` lets the late answer arrive first; without that, the check could hold merely because
  // nothing had happened yet.
  waiting[0]!.answer(7);
  await timers.pass(0);
  expect(state()).toMatchObject({ estimate: null, estimating: true });
  waiting[1]!.answer(5);
  await expect.poll(() => state()).toMatchObject({ estimate: 5, estimating: false });

  state().choose({ sizeKind: 'custom', width: 600 });
  state().adjustHeight();
  // With a natural size of 300 by 200, a width of 600 gives a height of 600 × 200 / 300 = 400.
  await expect.poll(() => waiting.at(-1)!.options).toMatchObject({ width: 600, height: 400 });
  state().setKeepShape(false);
  state().adjustWidth();
  expect([state().width, state().height]).toEqual([600, 400]);
  state().choose({ height: 600 });
  // When the proportions are turned on again, the width leads: 600 by 600 becomes 600 by 400.
  state().setKeepShape(true);
  expect([state().width, state().height]).toEqual([600, 400]);

  // Neither side may be longer than 8192, and the picture keeps its proportions.
  state().setNaturalSize({ width: 1080, height: 15_000 });
  // 1080 × 8192 / 15,000 is about 589.8, rounded to 590. Choosing 1080 again would call for a
  // height of 15,000, so `adjustHeight` ends at the same pair.
  expect([state().width, state().height]).toEqual([590, 8192]);
  state().choose({ width: 1080 });
  state().adjustHeight();
  expect([state().width, state().height]).toEqual([590, 8192]);

  // The dialog is opened again for another picture.
  state().open({ kind: 'stored', url: '/b' }, 'b.png');
  // These conversions belong to the previous picture, so none of their sizes may become the
  // estimate of `/b`. Answering an entry twice does nothing, since a promise settles once.
  for (const { answer } of waiting) answer(9);
  await timers.pass(0);
  expect(state()).toMatchObject({ estimate: null, estimating: false, offersSvg: false, format: 'png' });
});

test('the name of a saved picture has the extension of its format, and a failed save is reported', async () => {
  const { state, files, waiting } = openChoices();
  const { expectError } = watchConsoleErrors();
  state().open({ kind: 'stored', url: '/a', originalType: 'image/svg+xml' }, 'asset-1.png');
  // No conversion is answered here, so the download can finish only if the SVG is saved without
  // one.
  expect(await state().download()).toBe(true);

  let drawings = 0;
  const draw = () => `/drawn-${(drawings += 1)}`;
  state().open({ kind: 'drawn', draw, size: { width: 1, height: 1 } }, 'image-edit.png');
  state().choose({ format: 'jpeg' });
  // One answer must serve both the estimate and the save. A second conversion would wait for an
  // answer that the test doesn't give.
  const saving = state().download();
  await expect.poll(() => waiting.length).toBe(1);
  waiting[0]!.answer(1);
  // The saved file is the one whose size was estimated.
  expect([await saving, drawings, [...files.keys()]]).toEqual([true, 1, ['asset-1.svg', 'image-edit.jpg']]);

  state().open({ kind: 'stored', url: '' }, 'b.png');
  expect(await state().download()).toBe(false);
  await expectError('Download failed:');
  expect(state()).toMatchObject({ isOpen: true, downloading: false, refusal: null });

  // Unlike the failed read above, which leaves `refusal` null, this error has words of its own for
  // the person.
  const tooLarge = () => Promise.reject(new CanvasTooLarge());
  state().open({ kind: 'drawn', draw: tooLarge, size: { width: 30_000, height: 30_000 } }, 'image-edit.png');
  expect(await state().download()).toBe(false);
  await expectError('Download failed:');
  expect(state().refusal).toBe('畫布太大，無法輸出成圖片。請先縮小畫布。');
});
