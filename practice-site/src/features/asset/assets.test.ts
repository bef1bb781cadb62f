/*
 * Exercises assets from upload to removal, mostly through the client's request functions against a
 * site that each such test opens for itself. Rights are checked by signing in as other people and
 * repeating a request, and what must be left behind is checked in the site's tables. The seeded
 * tests depend on the exact names, owners and favourites of the `assets` seeds, so a change there
 * changes the expected lists.
 */
import { sniffedType } from './media-types';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { AssetKind } from '@velmora/core/media-editor/asset/asset';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import {
  deleteAsset,
  keepAsset,
  placeAsset,
  readAsset,
  readAssets,
} from '@velmora/core/media-editor/asset/asset-requests';
import { sendAsset, uploadRefusalWords } from '@velmora/core/media-editor/asset/asset-uploads';
import {
  createFavorite,
  deleteFavorite,
  readFavorites,
  renameFavorite,
} from '@velmora/core/media-editor/favorite/favorite-requests';
import { createMediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { fetchFileUpload } from '@velmora/test-kit/site/fetch-file-upload';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { sweep } from './sweep';

const upload = (http: HttpClient, kind: AssetKind, name: string, content: string) =>
  sendAsset(http, fetchFileUpload, new Blob([content]), { kind, name, permanent: true });

/**
 * The page's origin differs from the site's, so the reader handles the site's files as those of
 * another origin.
 */
const readerOf = (http: HttpClient, origin: string) =>
  createMediaFileReader({ http: () => http, fetch, origin, pageOrigin: 'https://program.test' });

/**
 * Joins the ids in the order of the list, without their prefix, so one text checks both which
 * assets are listed and how they are sorted.
 */
const idsOf = async (...asked: Parameters<typeof readAssets>) =>
  (await readAssets(...asked)).data.map(({ id }) => id.replace('asset-', '')).join(' ');

test('an uploaded clip comes back byte for byte, also in ranges', async () => {
  const { http } = await openSite();
  // Four dots, `ftyp` and `isom` fill bytes 0 to 11, so the digits start at byte 12. The range
  // includes both ends, and 12-15 is therefore '0123'. The blob is given no type, so the site has
  // to find 'video/mp4' itself.
  const { video_url, mime_type } = await upload(http, 'video', 'a.mp4', '....ftypisom0123456789');
  expect(mime_type).toBe('video/mp4');
  const part = await fetch(video_url!, { headers: { range: 'bytes=12-15' } });
  expect([part.status, await part.text()]).toEqual([206, '0123']);
});

// The names look right and the contents do not, so a check of the file name alone would let the
// last two through.
test.each([
  ['file', 'empty.txt', '', '不能上傳空的檔案。'],
  ['image', 'a.png', 'only named like a picture', '不支援的圖片格式。'],
  ['video', 'a.mp4', 'GIF89a', '不支援的影片格式。'],
] as const)('the %s %s is refused with words and leaves nothing', async (kind, name, content, words) => {
  const { http, site } = await openSite();
  expect(await upload(http, kind, name, content).catch(uploadRefusalWords)).toBe(words);
  expect([site.tables.assetUploads.all(), site.tables.storedFiles.all()]).toEqual([[], []]);
});

test('an upload address accepts only the announced bytes, and only its owner can finish the upload', async () => {
  const { http, site } = await openSite();
  const body = { name: 'a.txt', size: 3, kind: 'file', is_permanent: true } as const;
  const { id, ...address } = (await call(http, assetEndpoints.startUpload, { body })).data;
  const finish = (by: HttpClient) => call(by, assetEndpoints.finishUpload, { params: { id } });

  // 'more' has four bytes and three were announced. The refused attempt must not use up the
  // address, because 'abc' is sent to it below.
  await expect(fetchFileUpload.send(address, new Blob(['more']))).rejects.toThrow('403');
  // Nothing has been stored yet, so there is no upload to finish.
  await expect(finish(http)).rejects.toMatchObject({ status: 422 });
  await fetchFileUpload.send(address, new Blob(['abc']));
  // The bytes are complete by now, so the 404 can only come from the upload belonging to somebody
  // else.
  await expect(finish((await signInOn(site, 'chen')).http)).rejects.toMatchObject({ status: 404 });
  expect((await finish(http)).data).toMatchObject({ name: 'a.txt', size: 3, mime_type: 'text/plain' });
});

test('the list has the assets that the person may see, sorted by group, and can be filtered and read page by page', async () => {
  const { http, site } = await openSite({ seeds: ['assets'] });
  expect(await idsOf(http)).toBe('dawn dusk tea dunes night');
  // Page 3 with two per page holds the fifth and sixth rows. 'dunes' is fourth in the list above
  // and sixth here, because two files now come before it.
  expect(await idsOf(http, { withFiles: true, perPage: 2, page: 3 })).toBe('shipments dunes');
  expect(await idsOf(http, { type: 'file', withFiles: true, fileTypes: ['text/csv'] })).toBe('shipments');
  expect(await idsOf(http, { imageTypes: ['image/jpeg'] })).toBe('');
  expect(await idsOf(http, { filter: 'favorite-ideas' })).toBe('dusk');
  expect(await idsOf((await signInOn(site, 'wu')).http, { withFiles: true })).toBe('night');
  // `total` follows the filter while the counts do not: one temporary asset is listed, yet `all`
  // is still 5.
  expect((await readAssets(http, { filter: 'temporary' })).meta).toMatchObject({
    total: 1,
    counts: { all: 5, uncategorized: 3, temporary: 1 },
  });
});

test('an asset has the rights of the favourite that contains it, and stays when the favourite is deleted', async () => {
  const { http, site } = await openSite({ seeds: ['assets'] });
  const chen = (await signInOn(site, 'chen')).http;
  await expect(readAsset(chen, 'asset-dawn')).rejects.toMatchObject({ status: 404 });
  // Moving the asset into the project's favourite is all that lets chen see it; its owner stays
  // the same.
  await placeAsset(http, 'asset-dawn', 'favorite-site');
  expect((await readAsset(chen, 'asset-dawn')).access).toMatchObject({ group: 'project', is_owner: false });
  expect((await placeAsset(http, 'asset-dawn', null))!.ai_image_favorite_id).toBeNull();
  // The asset has left the favourite, so chen no longer sees it and the site refuses the delete.
  // `deleteAsset` still resolves, which is why the table is checked to show that the asset
  // remains.
  await deleteAsset(chen, 'asset-dawn');
  expect(site.tables.assets.get('asset-dawn')).toBeDefined();
  // Chen can see this one but not change it, so the answer is a 403 instead of a quiet end.
  await expect(deleteAsset(chen, 'asset-night')).rejects.toMatchObject({ status: 403 });
  await expect(deleteFavorite(http, 'favorite-site')).rejects.toMatchObject({ status: 403 });

  const { id } = await createFavorite(http, { name: '報價' });
  await placeAsset(http, 'asset-quote', id);
  await renameFavorite(http, id, '單據');
  const listed = async (withFiles: boolean) =>
    (await readFavorites(http, { withFiles })).find((each) => each.id === id);
  // The only asset in the favourite is a file, so it counts as 0 unless files are asked for.
  expect([await listed(false), await listed(true)]).toMatchObject([
    { name: '單據', assets_count: 0 },
    { assets_count: 1 },
  ]);
  await deleteFavorite(http, id);
  expect((await readAsset(http, 'asset-quote')).ai_image_favorite_id).toBeNull();
});

test('the readers of a message can open its attachment, even after the owner has deleted the asset', async () => {
  const { http, site } = await openSite();
  const { assets } = site.services;
  const { id, original_url } = await upload(http, 'file', 'plan.txt', 'secret plan');
  const readAs = async (person: string) =>
    (await readerOf((await signInOn(site, person)).http, site.address).read(original_url!)).text();
  const message = { kind: 'note', id: 'm1' };
  // Chen may read notes of any id, but that opens no file until a note has the asset attached, as
  // the next check shows.
  assets.setReaders('note', (personId) => personId === 'chen');

  await expect(readAs('chen')).rejects.toThrow('403');
  // Attaching gives readers access, so a person who can't see the asset must not be able to attach
  // it.
  expect(() => assets.attach('wu', [id], message)).toThrow('找不到附加的資源');
  expect(assets.attach('lin', [id], message)).toMatchObject({
    pics: [],
    files: [{ url: original_url, asset_id: id }],
  });
  // The asset leaves the owner's list, but the attachment keeps the stored file alive for those
  // who may read the message.
  await deleteAsset(http, id);
  expect(await idsOf(http, { withFiles: true })).toBe('');
  expect(await readAs('chen')).toBe('secret plan');
  await expect(readAs('wu')).rejects.toThrow('403');

  // With the asset deleted and the message detached, nothing uses the file any more, so its
  // address stops working.
  assets.detach(message);
  expect((await fetch(original_url!)).status).toBe(404);
});

test("the site reads people's pictures for a page, and nothing outside its storage", async () => {
  const { http, site } = await openSite();
  const reader = readerOf(http, site.address);
  expect((await reader.read('/media/lin.svg')).type).toContain('image/svg+xml');
  // The first address is on another host. The second starts under `/media/` but leads out of it
  // once `..` is resolved.
  for (const url of ['https://elsewhere.test/media/a.png', '/media/../api/client-config']) {
    await expect(reader.read(url)).rejects.toThrow('422');
  }
});

test('a temporary asset is removed after seven days, unless it was kept', async () => {
  const { http, site } = await openSite();
  const make = (id: string, days: number) =>
    site.services.assets.make({
      id,
      ownerId: 'lin',
      name: id,
      content: 'GIF89a',
      isPermanent: false,
      createdAt: site.ago(days * 24 * 60),
    });
  // Six and eight days lie on either side of the limit. The kept asset is older than both, so only
  // keeping it can save it.
  make('fresh', 6);
  make('old', 8);
  await keepAsset(http, make('kept', 9).id);
  sweep(site);
  expect(await idsOf(http)).toBe('fresh kept');
});

test('the site takes an SVG that declares entities, as some drawing programs write it', () => {
  // The comment and the entity both contain a `>` before the `svg` element, so skipping to the
  // first `>` would stop too early.
  const svg = `<?xml version="1.0"?>
<!-- a > b -->
<!DOCTYPE svg PUBLIC "-//W3C//DTD SVG 1.1//EN" "svg11.dtd" [
  <!ENTITY ns_svg "http://www.w3.org/2000/svg">
]>
<svg xmlns="&ns_svg;"/>`;
  expect(sniffedType(Buffer.from(svg))).toBe('image/svg+xml');
  // An `svg` element inside an HTML page must not make the page pass as a picture.
  expect(sniffedType(Buffer.from('<!doctype html><html><svg/></html>'))).not.toBe('image/svg+xml');
});
