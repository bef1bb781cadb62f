/*
 * Checks the stores and tab actions of the media editor page against a test site, without
 * rendering the page. `openPage` builds the stores together with an `openTab` that records each
 * opened tab or refuses to open it. A typical test starts the opening reads, waits until the lists
 * have settled, and then looks at the stores, the toasts and the opened tabs. Failures are caused
 * through `site.disturb`.
 */
import { favoriteEndpoints } from '@velmora/core/media-editor/favorite/favorite-endpoints';
import { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { createMediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Toast } from '@velmora/core/workspace/toast';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { openWithSiteWideTheme } from '../image-workspace/card-theme-picks';
import { createMediaEditorPage } from './media-editor-page';
import { loadMediaOptions } from './media-options';
import { readOnOpening } from './opening-reads';
import { createMediaEditorPageHolder } from './page-stores';

async function openPage() {
  const { site, http } = await openSite({ seeds: ['assets', 'mediaEditor'] });
  const toasts: Toast[] = [];
  const toast = {
    show(shown: Toast) {
      toasts.push(shown);
      return () => {};
    },
  };
  const holder = createMediaEditorPageHolder({ withFiles: true });
  const reader = createMediaFileReader({ http: () => http, fetch, origin: site.address });
  const opened: MediaEditorTab[] = [];
  let stays = false;
  // Keeps the rule of `OpenTab`: `act` runs before the tab is shown, and a refusal skips it. The
  // callback can use `page` because it runs after `createMediaEditorPage` has returned; a call
  // during creation would throw.
  const page = createMediaEditorPage(holder, { http, toast, personId: 'lin', reader }, async (tab, act) => {
    if (stays) return false;
    act?.();
    opened.push(tab);
    page.stores.frame.getState().showTab(tab);
    return true;
  });
  const { stores } = page;
  // The reads are not awaited, so their end is seen from the stores. This needs `isLoading` to be
  // set at once, as `beginRead` does for the favourites; otherwise the first poll could pass too
  // early. For the options, either models or a toast mark the end.
  const read = async () => {
    readOnOpening(stores, stores.notify);
    const { frame, assets, favorites, themes } = stores;
    await expect
      .poll(() => [assets, favorites, themes].some((list) => list.getState().isLoading))
      .toBe(false);
    await expect.poll(() => frame.getState().options.models.length + toasts.length).toBeGreaterThan(0);
  };
  return {
    read,
    site,
    http,
    toast,
    toasts,
    holder,
    page,
    stores,
    opened,
    stayFromNowOn: () => void (stays = true),
    ...watchConsoleErrors(),
  };
}

test('when the media editor is opened, every list is read, so that each tab shows its number', async () => {
  const { http, toast, holder, stores, read } = await openPage();
  await read();
  const { counts } = stores.frame.getState();
  expect(counts).toEqual({
    image: 1,
    theme: stores.themes.getState().themes.length,
    video: 1,
    asset: stores.assets.getState().totalCount,
    collection: stores.favorites.getState().favorites.length,
  });
  // The numbers above are compared with the stores themselves, so empty lists would match too.
  // This line rules them out.
  expect(Object.values(counts)).not.toContain(0);

  expect(holder.storesFor({ http, toast, personId: 'lin' })).toBe(stores);
  // The existing stores were made with the first toast service, so asking with a different one
  // throws instead of quietly returning them. After `forget`, the same request makes new stores.
  expect(() => holder.storesFor({ http, toast: null, personId: 'lin' })).toThrow('another toast service');
  holder.forget();
  expect(holder.storesFor({ http, toast: null, personId: 'lin' })).not.toBe(stores);
});

test('the window asks before it closes while a file is being uploaded or the card of a clip has unused input', async () => {
  const { stores } = await openPage();
  const asksBeforeClosing = () => pageUnsavedWork.isLostBy('close');
  const assets = stores.assets.getState();
  assets.addUploading(['a']);
  expect(asksBeforeClosing()).toBe(true);
  assets.markUploadFailed('a');
  expect(asksBeforeClosing()).toBe(false);

  const { add, update } = stores.videoCards.getState();
  update(add([]), { localPrompt: '海邊的貓' });
  expect(asksBeforeClosing()).toBe(true);
});

test('a list that could not be read has no number, and an empty one has 0', async () => {
  const { site, stores, expectError, read } = await openPage();
  for (const theme of site.tables.imageThemes.all()) site.tables.imageThemes.remove(theme.id);
  // A failed read leaves the favourites array in place, and the store reports a number only when
  // that array is replaced, so `collection` stays undefined. The successful read of no themes does
  // give 0.
  site.disturb({ path: favoriteEndpoints.list.path, answer: { status: 500 }, times: 1 });
  await read();
  await expectError('Failed to load favorites:');
  const { theme, collection } = stores.frame.getState().counts;
  expect([theme, collection]).toEqual([0, undefined]);
});

test('a picture is put into a card with its theme, even if the person has opened another tab meanwhile', async () => {
  const { stores, page, opened, toasts, expectError, read } = await openPage();
  await read();
  const cards = () => stores.imageCards.getState().workspaces;
  const { designInWorkspace, editImageInEditor } = page.tabActions;
  const picture = stores.assets.getState().assets.find(({ image_url }) => image_url)!.image_url!;

  stores.frame.getState().showTab('asset');
  await designInWorkspace(picture, 'theme-paper');
  expect(opened).toEqual(['image']);
  // `toMatchObject` also checks the length of an array, so the picture must be in the single card,
  // without a second one beside it.
  expect(cards()).toMatchObject([{ aspectRatio: '4:3', localImages: [{ type: 'image/png' }] }]);
  const { themes } = stores.themes.getState();
  expect(themes.find(({ id }) => id === cards()[0]!.styleThemeId)?.name).toBe('紙雕');

  await designInWorkspace('https://nowhere.invalid/a.png', null);
  await expectError('Failed to edit asset:');
  expect(toasts).toEqual([{ title: '編輯資源失敗', tone: 'warning' }]);
  expect(opened).toEqual(['image']);

  // Not awaited yet, so that `recordOtherAction` runs while the call is still under way. The card
  // is still added, which makes two, but the `image` tab isn't opened a second time.
  const designing = designInWorkspace(picture, null);
  recordOtherAction();
  await designing;
  editImageInEditor('');
  expect([opened, cards().length]).toEqual([['image'], 2]);
  expect(stores.frame.getState().pendingImageForEditor).toBeNull();

  const { addWorkspace, removeWorkspace } = stores.imageCards.getState();
  for (const { id } of cards()) removeWorkspace(id);
  addWorkspace({ aspectRatio: '16:9' });
  // The 16:9 card has no picture, yet it must stay as it is: the late picture gets a card of its
  // own.
  const late = designInWorkspace(picture, null);
  recordOtherAction();
  await late;
  expect(cards()).toMatchObject([{ aspectRatio: '16:9', localImages: [] }, { localImages: [{}] }]);
});

test('a person who stays in their tab because of unsaved work finds nothing changed in the other one', async () => {
  const { stores, page, read, stayFromNowOn } = await openPage();
  await read();
  stores.frame.getState().showTab('asset');
  const cards = stores.imageCards.getState().workspaces;
  const picture = stores.assets.getState().assets.find(({ image_url }) => image_url)!.image_url!;
  stayFromNowOn();
  page.tabActions.editImageInEditor(picture);
  await page.tabActions.designInWorkspace(picture, null);
  await openWithSiteWideTheme(page, stores.themes.getState().siteWide[0]!);
  expect(stores.frame.getState().pendingImageForEditor).toBeNull();
  // `toBe` compares the array itself, so even an update that produced equal cards would fail.
  // Anything written before `openTab` has agreed would show up here.
  expect(stores.imageCards.getState().workspaces).toBe(cards);
});

test('if the options cannot be read, one message says so, and the read is repeated until there are some', async () => {
  const { site, http, stores, toasts, expectError, read } = await openPage();
  site.disturb({ path: themeEndpoints.readOptions.path, answer: { status: 500 }, times: 1 });
  await read();
  await expectError('Failed to load media options:');
  expect(toasts).toEqual([{ title: '載入選項失敗', tone: 'warning' }]);

  // Three failures in a row check that the repeats stay silent. Together with the toast from
  // `read`, two are expected in the end, not four. `atOnce` runs each repeat without its delay.
  site.disturb({ path: themeEndpoints.readOptions.path, answer: { status: 500 }, times: 3 });
  const atOnce = {
    after(_ms: number, work: () => void) {
      work();
      return () => {};
    },
  };
  const { frame, notify } = stores;
  await loadMediaOptions({ http, frame, notify, isShown: () => true, timers: atOnce });
  await expectError('Failed to load media options:');
  expect(frame.getState().options.models).not.toEqual([]);
  expect(toasts).toHaveLength(2);
});

test('after a gap, the options and the lists that failed in it are read without a message', async () => {
  const { site, stores, toasts, expectError } = await openPage();
  const isBack = site.disturb({ cut: true });
  // Nothing is awaited after the cut, so the reads start while the site is unreachable. Unlike
  // `read`, this call passes a third argument, and no toast may appear.
  readOnOpening(stores, stores.notify, () => true);
  const { frame, assets, favorites, themes } = stores;
  await expect
    .poll(() => [assets.getState().failedRead, favorites.getState().hasFailed, themes.getState().hasFailed])
    .toEqual(['first', true, true]);
  isBack();
  for (const list of ['assets', 'favorites', 'themes']) await expectError(`Failed to load ${list}:`);
  // A list has a number only after a successful read, so five numbers mean that the assets,
  // favourites and themes were all read again; the other two count the cards.
  await expect.poll(() => Object.values(frame.getState().counts)).toHaveLength(5);
  expect(frame.getState().options.models).not.toEqual([]);
  expect(toasts).toEqual([]);
  expect(themes.getState().themes).not.toEqual([]);
});
