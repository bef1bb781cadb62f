/*
 * Runs the asset store and its read functions against a simulated site with a hundred assets, to
 * check that paging neither skips nor repeats rows while that site's list changes. `openList`
 * builds the site and store, and the tests then read pages through `loadAssets` and
 * `loadMoreAssets`. Overlapping reads are staged by holding one request, running others meanwhile
 * and then releasing it. Failures are staged by letting the site answer one request with status
 * 500.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { deleteAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { hasMoreAssets } from './asset-list-slice';
import { loadAssets, loadMoreAssets, refreshAssetCounts } from './asset-reads';
import { createAssetStore } from './asset-store';

/** A hundred assets with the ids "0" to "99". The last ten are temporary. */
async function openList() {
  const { site, http } = await openSite();
  const add = (at: number) =>
    site.services.assets.make({
      id: `${at}`,
      ownerId: 'lin',
      name: 'a.gif',
      content: 'GIF89a',
      isPermanent: at < 90,
      createdAt: site.ago(at + 5),
    });
  // A higher id means an older asset, so the site lists them as 0, 1, 2 and so on, and `add(-1)`
  // later puts a row above all of them.
  for (let at = 0; at < 100; at += 1) add(at);
  const counts: number[] = [];
  // `counts` collects what the store reports each time its rows change, so it also shows how many
  // rows each page added.
  const assets = createAssetStore({ setCount: (count) => counts.push(count), withFiles: true });
  return {
    site,
    add,
    counts,
    lists: { assets, http },
    list: assets.getState,
    ids: () => assets.getState().assets.map(({ id }) => Number(id)),
  };
}

/**
 * `to` is excluded: `range(0, 3)` gives 0, 1 and 2, and `range(30, 30)` is empty.
 */
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at);

test("reads each row once, even if the site's list has changed, and stops at the last page", async () => {
  const { site, add, lists, ids, counts } = await openList();
  await loadAssets(lists);
  add(-1);
  // The second call of each pair returns at once because `isLoadingMore` is already set. The turns
  // after the last page send nothing, which is why only four requests are counted below.
  for (let turn = 0; turn < 5; turn += 1) await Promise.all([loadMoreAssets(lists), loadMoreAssets(lists)]);
  expect(ids()).toEqual(range(0, 100));
  // The new row moves the others down by one. Page 2 then holds rows 29 to 58, and 29 is skipped
  // by its id, so 30 rows become 59. Page 3 brings 59 to 88, and page 4 the last eleven, 89 to 99.
  expect(counts).toEqual([30, 59, 89, 100]);
  expect(site.askedFor(assetEndpoints.list)).toHaveLength(4);
});

// After the first page `rowsPassed` is 30. One deletion makes it 29, so page 1 is read again and
// only row 30 is new in it. Thirty deletions make it 0, and page 1 then brings rows 30 to 59.
test.each([1, 30])('skips no row after %i were deleted', async (deleted) => {
  const { lists, list, ids } = await openList();
  await loadAssets(lists);
  for (const id of range(0, deleted).map(String)) {
    await deleteAsset(lists.http, id);
    list().drop(id);
  }
  await refreshAssetCounts(lists);
  expect([list().totalCount, ids()]).toEqual([100 - deleted, range(deleted, 30)]);
  while (hasMoreAssets(list())) await loadMoreAssets(lists);
  expect(ids()).toEqual(range(deleted, 100));
});

test('skips no row if one is deleted while a later page is read', async () => {
  const { site, lists, list, ids } = await openList();
  await loadAssets(lists);
  // The page is held on its way back, so it was put together before row 3 is deleted.
  const held = site.hold(assetEndpoints.list, { at: 'response' });
  const reading = loadMoreAssets(lists);
  await held.arrived();
  await deleteAsset(lists.http, '3');
  // This drop happens during the read, so it has to be subtracted again when the page arrives: 60
  // rows passed become 59, and page 2 is read once more. Without that, page 3 would start one row
  // too late and row 60 would be lost.
  list().drop('3');
  held.release();
  await reading;
  while (hasMoreAssets(list())) await loadMoreAssets(lists);
  expect(ids()).toEqual([...range(0, 3), ...range(4, 100)]);
});

test.each([loadAssets, loadMoreAssets])(
  'ignores a late page of a filter that is no longer shown (%#)',
  async (read) => {
    const { site, lists, list, ids } = await openList();
    await loadAssets(lists);
    const held = site.hold(assetEndpoints.list);
    const late = read(lists);
    await held.arrived();
    // This read finishes while the older request is still held, so the outdated response is
    // certain to come last.
    await loadAssets(lists, { filter: 'temporary' });
    held.release();
    await late;
    expect(ids()).toEqual(range(90, 100));
    // An outdated later page returns without calling `endRead`. `isLoadingMore` is false here
    // because beginning the first page has already cleared it.
    expect(list()).toMatchObject({ isLoading: false, isLoadingMore: false, totalCount: 10 });
  },
);

test('if the same list is read twice, the response to the newer request is used, even if the other one comes last', async () => {
  const { site, lists, list, ids } = await openList();
  const held = site.hold(assetEndpoints.list, { at: 'response' });
  const late = loadAssets(lists);
  await held.arrived();
  await deleteAsset(lists.http, '3');
  // It is awaited before the release, so the hold must catch only the first request.
  await loadAssets(lists);
  held.release();
  await late;
  expect(ids()).not.toContain(3);
  // The total is taken from the same response as the rows, so an outdated page must not set it to
  // 100 again.
  expect(list().totalCount).toBe(99);
});

test('if the counts are requested twice, the response to the newer request is used, even if the other one comes last', async () => {
  const { site, lists, list } = await openList();
  await loadAssets(lists);
  const held = site.hold(assetEndpoints.list, { at: 'response' });
  const late = refreshAssetCounts(lists);
  await held.arrived();
  await deleteAsset(lists.http, '3');
  // Reads of the counts have a gate of their own. The filter is the same in both requests, so only
  // that gate can reject the older response.
  await refreshAssetCounts(lists);
  held.release();
  await late;
  expect(list().totalCount).toBe(99);
});

test('a page that was requested before the list was read again leaves no gap in it', async () => {
  const { site, lists, list, ids } = await openList();
  await loadAssets(lists);
  await loadMoreAssets(lists);
  const held = site.hold(assetEndpoints.list);
  const late = loadMoreAssets(lists);
  await held.arrived();
  await loadAssets(lists);
  await loadMoreAssets(lists);
  held.release();
  await late;
  // The held request asked for page 3. Were it accepted, rows 60 to 89 would be here too.
  expect(ids()).toEqual(range(0, 60));
  while (hasMoreAssets(list())) await loadMoreAssets(lists);
  expect(ids()).toEqual(range(0, 100));
});

test('a long list that is read again is shortened at once and not when the response comes, and loses no row if that fails', async () => {
  const { site, lists, list, ids } = await openList();
  const { expectError } = watchConsoleErrors();
  await loadAssets(lists);
  while (hasMoreAssets(list())) await loadMoreAssets(lists);
  site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 }, times: 1 });
  const reading = loadAssets(lists);
  // There is no `await` before this check, because `loadAssets` shortens the list before it first
  // waits for the site.
  expect(ids()).toEqual(range(0, 30));
  await reading;
  await expectError('Failed to load assets:');
  // Shortening also set `currentPage` to 1 and `rowsPassed` to 30 while `lastPage` stayed 4, so
  // reading goes on with page 2 although the first page failed.
  while (hasMoreAssets(list())) await loadMoreAssets(lists);
  expect(ids()).toEqual(range(0, 100));
});

test('a later page that comes while the shortened list is read again leaves no gap if that fails', async () => {
  const { site, lists, list, ids } = await openList();
  const { expectError } = watchConsoleErrors();
  await loadAssets(lists);
  await loadMoreAssets(lists);
  const held = site.hold(assetEndpoints.list);
  const late = loadMoreAssets(lists);
  await held.arrived();
  site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 }, times: 1 });
  const reading = loadAssets(lists);
  held.release();
  await Promise.all([late, reading]);
  await expectError('Failed to load assets:');
  // The late page holds rows 60 to 89, which would directly follow row 29. Beginning the newer
  // read is enough to outdate it, whether or not that read succeeds.
  expect(ids()).toEqual(range(0, 30));
  while (hasMoreAssets(list())) await loadMoreAssets(lists);
  expect(ids()).toEqual(range(0, 100));
});

test('without a value, the key `type` clears the kind, and without the key the kind stays', async () => {
  const { pickQuery } = createAssetStore({ setCount() {}, withFiles: true }).getState();
  pickQuery({ type: 'video' });
  expect(pickQuery({ filter: 'temporary' })).toEqual({ filter: 'temporary', type: 'video' });
  expect(pickQuery({ type: undefined })).toEqual({ filter: 'temporary', type: null });
});

test('if the rows of a new filter cannot be read, no more rows are added to those of the old one', async () => {
  const { site, lists, list, ids } = await openList();
  const { expectError } = watchConsoleErrors();
  await loadAssets(lists);
  site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 }, times: 1 });
  await loadAssets(lists, { filter: 'uncategorized' });
  await expectError('Failed to load assets:');
  await loadMoreAssets(lists);
  // The old rows are still listed under "all" while the filter is "uncategorized", so
  // `loadMoreAssets` returns before it sends a request.
  expect([list().isLoading, ids()]).toEqual([false, range(0, 30)]);
});
