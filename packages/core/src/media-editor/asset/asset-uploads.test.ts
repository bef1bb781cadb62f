/*
 * Runs `sendAsset` and the functions built on it against an imitated site, then checks the
 * returned asset, the site's asset table or its record of requests. Each upload test opens its own
 * site, so no assets carry over from one test to another. Failures are produced by disturbing or
 * holding a request at the site, or by replacing the upload to the storage. The last tests need no
 * site, because they check pure functions for messages, names and decoding.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { fetchFileUpload } from '@velmora/test-kit/site/fetch-file-upload';
import { expect, test } from 'vitest';
import { failedWords, OFFLINE_WORDS } from '../../http/failure-lines';
import { HttpError } from '../../http/http-client';
import { OfflineError } from '../../http/request-failures';
import type { FileUpload } from '../../platform/platform-interfaces';
import { assetEndpoints } from './asset-endpoints';
import {
  assetUploadName,
  createAssetFromPicture,
  dataUrlToFile,
  sendAsset,
  sendBodyUpload,
  uploadRefusalWords,
} from './asset-uploads';

/**
 * `as const` keeps `kind` as the literal 'file', which the options of `sendAsset` require. A plain
 * string would not fit.
 */
const FILE = { kind: 'file', permanent: true, name: 'a.txt' } as const;

test('reports 0 before the first byte, and then whole percentages', async () => {
  const { http } = await openSite();
  const fileUpload: FileUpload = {
    send(address, file, options) {
      // The three pairs cover the branches of the percentage: an unknown total of 0 gives 0, 1 of
      // 3 is rounded down to 33, and 4 of 3 would be 133 but is capped at 100.
      for (const [sent, total] of [
        [5, 0],
        [1, 3],
        [4, 3],
      ] as const)
        options?.onProgress?.(sent, total);
      // The options are not passed on, so the real upload adds no progress of its own to the list.
      return fetchFileUpload.send(address, file);
    },
  };
  const percents: number[] = [];
  const asset = await sendAsset(http, fileUpload, new Blob(['abc']), {
    ...FILE,
    onProgress: (each) => percents.push(each),
  });
  // The first 0 comes from `sendAsset` itself before it sends anything, the second from the pair
  // with total 0.
  expect(percents).toEqual([0, 0, 33, 100]);
  expect(asset).toMatchObject({
    type: 'file',
    prompt: '',
    image_url: null,
    thumb_url: null,
    video_url: null,
  });
  // For the kind "file" only `original_url` holds the address, so the content is read back from
  // there.
  expect(await (await fetch(asset.original_url!)).text()).toBe('abc');
});

test.each([
  ['image', 52_428_800, '圖片最大 50 MB。'],
  ['video', 209_715_200, '檔案最大 200 MB。'],
] as const)(
  'a file of the kind "%s" with more than %i bytes is refused before the site is asked',
  async (kind, most, words) => {
    const { http, site } = await openSite();
    // This storage fails at once, so reaching it shows up as "down" and no large content has to be
    // created.
    const storageIsDown = { send: () => Promise.reject(new Error('down')) };
    // The size is checked before the content is touched, so an object with only a `size` is enough
    // here.
    const send = (size: number) => sendAsset(http, storageIsDown, { size } as Blob, { ...FILE, kind });

    expect(await send(most + 1).catch(uploadRefusalWords)).toBe(words);
    expect(site.askedFor(assetEndpoints.startUpload)).toEqual([]);
    // The limit itself is still allowed: 52,428,800 bytes pass for an image, and 52,428,801 are
    // refused.
    await expect(send(most)).rejects.toThrow('down');
    expect(site.askedFor(assetEndpoints.finishUpload)).toEqual([]);
  },
);

test('an upload that got no address is known to have failed, also if the responses were lost', async () => {
  const { http, site } = await openSite();
  site.disturb({ path: assetEndpoints.startUpload.path, loseResponse: true, times: 2 });
  const failure = await sendAsset(http, fetchFileUpload, new Blob(['abc']), FILE).catch((error) => error);
  // Without an address no content was sent and no asset can exist, so the message is the plain
  // failure and not one about an uncertain result.
  expect(failedWords(failure, '上傳失敗')).toBe('上傳失敗');
});

test('an upload whose last response was lost makes only one asset, and its success is known', async () => {
  const { http, site } = await openSite();
  // The site has already made the asset when this response is lost. The repeated finish request
  // must return that same asset, so the table holds one id.
  site.disturb({ path: assetEndpoints.finishUpload.path, loseResponse: true, times: 1 });
  const asset = await sendAsset(http, fetchFileUpload, new Blob(['abc']), FILE);
  expect(site.tables.assets.all().map(({ id }) => id)).toEqual([asset.id]);
});

test('an upload whose connection was lost halfway goes on by itself when it is back', async () => {
  const { http, site } = await openSite();
  // Only the PUT is cut. The loop in `sendAsset` repeats it with the address it already has,
  // without a second start request.
  site.disturb({ method: 'PUT', cut: true, times: 2 });
  const asset = await sendAsset(http, fetchFileUpload, new Blob(['abc']), FILE);
  expect(await (await fetch(asset.original_url!)).text()).toBe('abc');
});

test('a cancelled upload makes no asset', async () => {
  const { http, site } = await openSite();
  const stop = new AbortController();
  const bytes = site.hold({ method: 'PUT' });
  const sending = sendAsset(http, fetchFileUpload, new Blob(['abc']), { ...FILE, signal: stop.signal });
  // Waiting for the PUT makes sure that the abort hits the transfer of the content and not the
  // start request.
  await bytes.arrived();
  stop.abort();
  await expect(sending).rejects.toMatchObject({ name: 'AbortError' });
  bytes.release();
  expect(site.tables.assets.all()).toEqual([]);
});

test('a picture from the image editor is named after the time, and a file for a page keeps its own name', async () => {
  const { http } = await openSite();
  // The extension comes from the type in the `data:` prefix, not from the decoded bytes.
  const image = `data:image/gif;base64,${btoa('GIF89a')}`;
  expect(
    await createAssetFromPicture(http, fetchFileUpload, { image, prompt: '貓', isPermanent: false }),
  ).toMatchObject({
    name: expect.stringMatching(/^asset-\d+\.gif$/),
    prompt: '貓',
    is_permanent: false,
  });
  // The `File` is made without a type, so "text/csv" can only come from the site's answer.
  expect(await sendBodyUpload(http, fetchFileUpload, new File(['a,b'], '表.csv'), 'file')).toEqual({
    url: expect.stringMatching(/^http/),
    name: '表.csv',
    size: 3,
    mime: 'text/csv',
  });
});

test('the message for an upload that was not sent, because the device is offline', () => {
  expect(uploadRefusalWords(new OfflineError())).toBe(OFFLINE_WORDS);
});

// The message of a field wins over the general one, an empty message becomes null, and the text of
// a 500 is withheld because only 422 and 429 carry words for the person.
test.each([
  [422, { message: '整體', errors: { size: ['太大', '其他'] } }, '太大'],
  [429, { message: '太頻繁' }, '太頻繁'],
  [422, { message: '' }, null],
  [500, { message: 'Server Error' }, null],
])('the message for a %i with %j', (status, body, words) => {
  expect(uploadRefusalWords(new HttpError(status, '', body))).toBe(words);
});

test('names a picture by its type', async () => {
  expect(['image/jpeg', 'image/webp', ''].map((type) => assetUploadName(type, 7))).toEqual([
    'asset-7.jpg',
    'asset-7.webp',
    'asset-7.png',
  ]);
  // Without a prefix the whole text is the payload and the type falls back to PNG. The byte 255
  // shows that the content is not re-encoded as UTF-8, which would turn it into two bytes.
  const bare = dataUrlToFile('/wA=', 'a');
  expect([bare.name, bare.type, [...new Uint8Array(await bare.arrayBuffer())]]).toEqual([
    'a.png',
    'image/png',
    [255, 0],
  ]);
});
