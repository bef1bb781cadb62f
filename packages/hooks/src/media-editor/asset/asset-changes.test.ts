/*
 * Runs the changes of assets and favourites against a practice site and compares the lists, the
 * numbers and the messages afterwards. Each test opens its own site with `openWork`, then makes
 * requests fail, lose their response or wait, and calls the same functions as the app. Some tests
 * also change the tables of the site directly, as another window would, or read them to see what
 * was really stored.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { favoriteEndpoints } from '@velmora/core/media-editor/favorite/favorite-endpoints';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';
import { addFavorite, removeFavorite, renameFavorite } from '../favorite/favorite-changes';
import { loadFavorites } from '../favorite/favorite-reads';
import { createFavoriteStore } from '../favorite/favorite-store';
import { batchAssignToFavorite, batchDelete } from './asset-batch';
import { makePermanent, placeAssetInFavorite, removeAsset } from './asset-changes';
import { loadAssets, refreshAssetCounts } from './asset-reads';
import { createAssetSelectionStore } from './asset-selection-store';
import { createAssetStore } from './asset-store';
import { createAssetWork } from './asset-work';

/** The assets "a" to "d". "d" is temporary, and "a" is in the favourite "ideas". */
async function openWork() {
  const { site, http } = await openSite();
  site.tables.assetFavorites.put({
    id: 'ideas',
    ownerId: 'lin',
    name: '靈感',
    projectId: null,
    createdAt: site.ago(9),
  });
  // Each asset is older than the one before it, so the list starts in the order "abcd".
  for (const [at, id] of ['a', 'b', 'c', 'd'].entries()) {
    site.services.assets.make({
      id,
      ownerId: 'lin',
      name: 'a.gif',
      content: 'GIF89a',
      favoriteId: id === 'a' ? 'ideas' : null,
      isPermanent: id !== 'd',
      createdAt: site.ago(at + 5),
    });
  }
  const said: string[] = [];
  const unused = {} as never;
  const work = createAssetWork({
    assets: createAssetStore({ setCount() {}, withFiles: true }),
    favorites: createFavoriteStore({ setCount() {}, withFiles: true }),
    selection: createAssetSelectionStore(),
    http,
    // The kind is recorded with the words, so one comparison shows both what was said and whether
    // it was an error.
    say(words, kind) {
      said.push(`${kind}: ${words}`);
      return () => {};
    },
    pictureWork: unused,
    fileUpload: unused,
    // Retries happen without a pause.
    after(_, run) {
      queueMicrotask(run);
      return () => {};
    },
  });
  await Promise.all([loadAssets(work), loadFavorites(work)]);
  return {
    site,
    work,
    said,
    list: work.assets.getState,
    // One string such as "abcd" lets a test compare which assets are listed and their order at
    // once.
    ids: () =>
      work.assets
        .getState()
        .assets.map(({ id }) => id)
        .join(''),
    favorites: () => work.favorites.getState().favorites,
    ...watchConsoleErrors(),
  };
}

test('a refused change does not change the row, and one whose response was lost counts as done', async () => {
  const { site, work, said, ids, list, expectError } = await openWork();
  // A refusal is a clear answer, so the row and the number stay and the message says that deleting
  // failed.
  site.disturb({ path: assetEndpoints.delete.path, answer: { status: 403 }, times: 1 });
  await removeAsset(work, 'b');
  await expectError('Failed to delete asset:');
  // `splice(0)` also empties the record, so the later comparison sees only newer messages.
  expect([ids(), list().counts.all, said.splice(0)]).toEqual(['abcd', 4, ['error: 刪除資源失敗']]);

  // Here the site carries out the request and only its response is lost, once. The row must then
  // change as if the response had arrived.
  site.disturb({ path: assetEndpoints.delete.path, loseResponse: true, times: 1 });
  await removeAsset(work, 'b');
  site.disturb({ path: favoriteEndpoints.place.path, loseResponse: true, times: 1 });
  await placeAssetInFavorite(work, 'c', 'ideas');
  site.disturb({ path: assetEndpoints.keep.path, loseResponse: true, times: 1 });
  await makePermanent(work, 'd');
  // Without "b" three assets remain. "a" and "c" are in "ideas", which leaves "d" uncategorized,
  // and it is no longer temporary. There are two messages for three changes, because placing an
  // asset says nothing when it succeeds.
  expect([ids(), list().counts, said]).toEqual([
    'acd',
    { all: 3, uncategorized: 1, temporary: 0 },
    ['success: 資源已刪除', 'success: 已永久保存'],
  ]);
  expect(list().assets.map((asset) => asset.ai_image_favorite_id)).toEqual(['ideas', 'ideas', null]);
});

test('an asset that was put into a favourite is there, even if it cannot be read afterwards', async () => {
  const { site, work, said, list } = await openWork();
  // Only reading the asset fails, not the change itself. When `placeAsset` returns no asset,
  // `placeInFavorite` writes the favourite into the row already listed, and no error may be shown.
  site.disturb({ method: 'GET', path: assetEndpoints.read.path, answer: { status: 500 }, times: 1 });
  await placeAssetInFavorite(work, 'd', 'ideas');
  expect([list().assets.at(-1)!.ai_image_favorite_id, said]).toEqual(['ideas', []]);
});

test('an asset that was put into a favourite of a project is listed as seen by the project', async () => {
  const { site, work, list, ids, favorites } = await openWork();
  const groupOf = (id: string) => list().assets.find((asset) => asset.id === id)!.access?.group;
  const projectId = SEEDED_PROJECTS.atrium;
  // This favourite belongs to a project, unlike "ideas". An asset placed in it takes over who may
  // see it.
  site.tables.assetFavorites.put({
    id: 'team',
    ownerId: 'lin',
    name: '現場',
    projectId,
    createdAt: site.time(),
  });
  await placeAssetInFavorite(work, 'b', 'team');
  work.selection.getState().selectAll(['c', 'd']);
  await batchAssignToFavorite(work, 'team');
  // Only "a" is still private, and its group stays first. The others were moved in the order "b",
  // "c", "d", each to the front of the project group, which gives "dcb" after "a".
  expect(['a', 'b', 'c', 'd'].map(groupOf)).toEqual(['private', 'project', 'project', 'project']);
  // The groups keep their places.
  expect(ids()).toBe('adcb');

  const countOf = (id: string) => favorites().find((favorite) => favorite.id === id)!.assets_count;
  // "ideas" holds "a", and "team" holds "b", "c" and "d". After "a", "c" and "d" are deleted
  // below, only "b" is left to count.
  expect([countOf('ideas'), countOf('team')]).toEqual([1, 3]);
  await removeAsset(work, 'a');
  work.selection.getState().selectAll(['c', 'd']);
  await batchDelete(work);
  expect([countOf('ideas'), countOf('team')]).toEqual([0, 1]);
});

test('if no response tells whether an asset was changed, the message names the asset and the act', async () => {
  const { site, work, said, expectError } = await openWork();
  // Without `times` the connection stays cut, so trying again does not help and the outcome
  // remains unknown.
  site.disturb({ cut: true });
  await removeAsset(work, 'b');
  await makePermanent(work, 'd');
  await expectError(/^Failed to /);
  // The name was taken from the list before the request. These assets have no prompt here, so the
  // file name is shown.
  expect(said).toEqual([
    'error: 連線中斷，不確定有沒有刪除「a.gif」。',
    'error: 連線中斷，不確定有沒有永久保存「a.gif」。',
  ]);
});

test('an asset that another window deleted is removed, also while a message still shows it', async () => {
  const { site, work, said, ids } = await openWork();
  for (const id of ['b', 'c']) {
    // "b" is attached to a message before the site removes it, and "c" is not. Both must end with
    // the row gone and a success message, because the person wanted the asset gone and it is.
    if (id === 'b') site.services.assets.attach('lin', [id], { kind: 'message', id: '1' });
    site.services.assets.remove(id);
    await removeAsset(work, id);
  }
  expect([ids(), said]).toEqual(['ad', ['success: 資源已刪除', 'success: 資源已刪除']]);
});

test('a batch continues after a refusal and reports it, and keeps the selection if nothing was changed', async () => {
  const { site, work, said, ids, list, favorites, expectError } = await openWork();
  const { selectAll } = work.selection.getState();
  const picks = () => [...work.selection.getState().selected].join('');

  selectAll(['a', 'b']);
  await batchAssignToFavorite(work, null);
  // "b" was in no favourite, but its request succeeded, so it counts among the two. With "a" taken
  // out of "ideas", all four assets are uncategorized.
  expect([list().counts.uncategorized, said.splice(0), picks()]).toEqual([
    4,
    ['success: 已將 2 個資源移至蒐藏庫'],
    '',
  ]);

  selectAll(['c', 'a']);
  const bringBack = site.disturb({ cut: true });
  await batchDelete(work);
  // Neither asset got a response, so both count as unclear and none as failed. Nothing is known to
  // be done, so the selection stays, in the order in which it was made.
  expect([ids(), said.splice(0), picks()]).toEqual([
    'abcd',
    [`error: 刪除 2 個資源：${NO_RESPONSE_WORDS}`],
    'ca',
  ]);
  bringBack();
  const { method, path } = assetEndpoints.delete;
  // Three refusals are prepared, but this batch uses only two. The third meets "c", the first
  // asset of the next batch.
  site.disturb({ method, path, answer: { status: 403 }, times: 3 });
  await batchDelete(work);
  expect([ids(), said.splice(0), picks()]).toEqual(['abcd', ['error: 2 個資源沒有刪除，請再試一次'], 'ca']);
  selectAll(['c', 'a', 'd']);
  const deleting = batchDelete(work);
  // Selected while the batch is running. It must not be deleted, and it must still be selected
  // afterwards.
  work.selection.getState().toggle('b');
  await deleting;
  await expectError('Failed to delete asset:');
  // "c" was refused, while "a" and "d" were deleted. The batch releases its own three picks,
  // including the refused one, so only "b" stays selected.
  expect([ids(), said, picks()]).toEqual([
    'bc',
    ['success: 已刪除 2 個資源', 'error: 1 個資源沒有刪除，請再試一次'],
    'b',
  ]);

  site.disturb({ path: favoriteEndpoints.place.path, answer: { status: 403 }, times: 1 });
  // Counted before the change, to show that a refused change also reads the favourites again,
  // exactly once.
  const asked = site.askedFor(favoriteEndpoints.list).length;
  await placeAssetInFavorite(work, 'b', 'ideas');
  await expectError('Failed to assign asset:');
  expect(site.askedFor(favoriteEndpoints.list)).toHaveLength(asked + 1);
  expect([said.at(-1), favorites()[0]!.assets_count]).toEqual(['error: 指派資源失敗', 0]);
});

test('the last of two quick picks of a favourite counts', async () => {
  const { site, work } = await openWork();
  const created = await addFavorite(work, '第二個');
  // Requests to place an asset now wait at the site until `release`, so the second pick is made
  // while the first is still open.
  const held = site.hold(favoriteEndpoints.place);
  const picks = [placeAssetInFavorite(work, 'c', 'ideas'), placeAssetInFavorite(work, 'c', created!.id)];
  await held.arrived();
  // The site has responded to another request meanwhile. So if the second pick did not wait for the first, its
  // request would have arrived too.
  await refreshAssetCounts(work);
  held.release();
  await Promise.all(picks);
  // Looks at the table of the site instead of the list, because the order in which the requests
  // were carried out decides what is stored.
  expect(site.tables.assets.get('c')?.favoriteId).toBe(created!.id);
});

test('assets that are deleted or added while the list is read stay deleted or added', async () => {
  const { site, work, ids, list } = await openWork();
  const upload = { ...list().assets[0]!, id: 'e' };
  const held = site.hold(assetEndpoints.list);
  const reading = loadAssets(work);
  // From here on the request is under way, so the three changes below happen between the question
  // and its answer.
  await held.arrived();
  list().drop('b');
  list().placeIn('c', 'ideas');
  list().prepend(upload);
  held.release();
  await reading;
  // The site still has "b", does not know "e" and has "c" without a favourite. If the response
  // simply replaced the list, all three changes would be undone.
  expect([ids(), list().assets[2]!.ai_image_favorite_id]).toEqual(['eacd', 'ideas']);
});

test('if nothing shows whether a favourite was created, the message does not say that it failed, and the list is read again', async () => {
  const { site, work, said, favorites, expectError } = await openWork();
  // A 504 does not tell whether the favourite was created. It is answered to every attempt, so the
  // doubt is never resolved.
  site.disturb({ method: 'POST', path: favoriteEndpoints.create.path, answer: { status: 504 } });
  expect(await addFavorite(work, '現場')).toBeNull();
  await expectError('Failed to create favorite:');
  expect(favorites().map(({ name }) => name)).toEqual(['靈感']);
  expect(said).toEqual(['error: 沒有收到回應，可能已經完成了。']);
});

test('the response to a new name of a favourite does not bring back its old number of assets', async () => {
  const { site, work, favorites } = await openWork();
  const other = await addFavorite(work, '現場');
  // The new name is held back while "a" moves to the other favourite, which takes "ideas" from one
  // asset to none.
  const held = site.hold(favoriteEndpoints.update);
  const renaming = renameFavorite(work, 'ideas', '點子');
  await held.arrived();
  await placeAssetInFavorite(work, 'a', other!.id);
  held.release();
  await renaming;
  // The late response may change the name, but the number has to stay 0.
  expect(favorites()).toMatchObject([{ name: '點子', assets_count: 0 }, { assets_count: 1 }]);
});

test('a favourite is created once, and deleting it keeps its assets', async () => {
  const { site, work, said, list, favorites, expectError } = await openWork();
  // A 422 is a definite refusal, so the message says that creating failed, unlike after a 504.
  site.disturb({ method: 'POST', path: favoriteEndpoints.create.path, answer: { status: 422 }, times: 1 });
  expect(await addFavorite(work, '現場')).toBeNull();
  await expectError('Failed to create favorite:');
  site.disturb({ method: 'POST', path: favoriteEndpoints.create.path, loseResponse: true, times: 1 });
  const made = await addFavorite(work, '現場');
  site.disturb({ path: favoriteEndpoints.update.path, loseResponse: true, times: 1 });
  await renameFavorite(work, made!.id, ' 工地 ');
  await loadFavorites(work);
  // There is one new favourite although the response to its creation was lost, so it was not
  // created twice. The spaces around the new name are gone.
  expect(favorites().map(({ name }) => name)).toEqual(['靈感', '工地']);

  // The list is filtered by the favourite that is about to be deleted. Afterwards the filter has
  // to go back to "all", because nothing could match the old one any more.
  await loadAssets(work, { filter: 'ideas' });
  site.disturb({ path: favoriteEndpoints.delete.path, loseResponse: true, times: 1 });
  await removeFavorite(work, 'ideas');
  expect(favorites().map(({ name }) => name)).toEqual(['工地']);
  // Deleting the favourite only takes "a" out of it, so all four assets still exist and are now
  // uncategorized.
  expect(list()).toMatchObject({ filter: 'all', totalCount: 4, counts: { uncategorized: 4 } });
  expect(said).toEqual(['error: 建立蒐藏庫失敗', 'success: 蒐藏庫已建立', 'success: 蒐藏庫已刪除']);
});
