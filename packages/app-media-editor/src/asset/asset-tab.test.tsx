/*
 * These browser tests drive the whole asset tab against a test site: filtering, loading more, the
 * actions on a card, the preview on a phone, managing a selection and uploading. Most open the
 * tab, act through roles and visible names, and then compare the page or the stores. Failures and
 * delays are arranged on the site before the action that meets them, and each expected error
 * message is claimed with expectError. The counts and names in the assertions, such as 9 assets,
 * come from the seeded data, so changing that data changes many tests.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { favoriteEndpoints } from '@velmora/core/media-editor/favorite/favorite-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import {
  openMediaEditorPart,
  type OpenMediaEditorPartOptions,
} from '@velmora/test-kit/media-editor/open-media-editor-part';
import { stopTime } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AssetTab } from './asset-tab';

/**
 * Spread into both disturb and hold, so that failures and delays concern the same request.
 */
const FAVORITES = { method: 'GET', path: favoriteEndpoints.list.path };
const open = (options: OpenMediaEditorPartOptions = {}) =>
  openMediaEditorPart(<AssetTab />, { tab: 'asset', ...options });
const filter = page.getByRole('combobox', { name: '篩選' });
const cards = page.getByTestId('asset-card');
/**
 * Finds a card by the accessible name of its picture, so it still means the same asset after the
 * list has changed.
 */
const cardOf = (name: string) => cards.filter({ has: page.getByRole('img', { name }) });
/**
 * Takes a pattern because an option may show its count after its label; callers anchor the start,
 * as in /^靈感/.
 */
const option = (name: RegExp) => page.getByRole('option', { name });

test('the filter shows what is listed, even after a failed read and for a deleted favourite', async () => {
  const { site, stores, expectError } = await open();
  await expect.element(page.getByText('9 個資源')).toBeVisible();
  expect(
    page
      .getByTestId('media-group-title')
      .elements()
      .map((title) => title.textContent),
  ).toEqual(['私人', '分享', '中庭改造']);
  await expectAccessible();

  // Only one read fails, so 再試一次 further down gets an answer without the disturbance being lifted.
  await site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 }, times: 1 });
  await filter.click();
  await option(/^靈感/).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('資源讀不到');
  await expectError('Failed to load assets:');
  // The cards of the previous filter must go, or they would pass for the assets of 靈感.
  await expect.element(cards.first()).not.toBeInTheDocument();
  await page.getByRole('button', { name: '再試一次' }).click();
  await expect.element(page.getByText('1 個資源')).toBeVisible();
  // The filter was kept through the failure, so the retry read 靈感 with its 1 asset and not the
  // full list.
  await expect.element(filter).toHaveTextContent('靈感');

  // Somebody else deletes the favourite.
  stores.favorites.getState().setFavorites([]);
  // The filter named a favourite that is gone, so the list returns to all 9 assets.
  await expect.element(page.getByText('9 個資源')).toBeVisible();
  await expect.element(filter).toHaveTextContent('全部');
});

test('a tall window is filled with assets, and if later ones could not be read, 再試一次 reads them', async () => {
  await page.viewport(1080, 1920);
  // Registered as a cleanup, so the usual size returns even if the test fails halfway.
  onTestFinished(() => page.viewport(1280, 800));
  const { site, stores, expectError } = await open({ seed: ['mediaEditor'] });
  // These files are given no favourite, so all 160 fall under 未分類, more than the tall window
  // needs.
  for (let at = 0; at < 160; at += 1) {
    await site.services.assets.make({ ownerId: 'lin', name: `${at}.txt`, content: 'x' });
  }
  await filter.click();
  await option(/^未分類/).click();
  // nth counts from 0, so this waits for 90 cards, and nothing has been scrolled up to here.
  await expect.element(cards.nth(89)).toBeInTheDocument();

  await site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 }, times: 1 });
  const tryAgain = page.getByRole('button', { name: '再試一次' });
  // Assets that were still being read may move the end of the list, so this scrolls there again and again.
  await expect
    .poll(() => {
      cards.elements().at(-1)!.scrollIntoView();
      return tryAgain.query();
    })
    .not.toBeNull();
  await expectError('Failed to load more assets:');
  // The length is noted before the retry, and the test asks only for growth, so it does not depend
  // on how many assets one read brings.
  const listed = stores.assets.getState().assets.length;
  await tryAgain.click();
  await expect.poll(() => stores.assets.getState().assets.length).toBeGreaterThan(listed);
});

test('a card can add its asset to a favourite, keep it and delete it, with the keyboard too', async () => {
  const { stores, openedTabs } = await open();
  const tea = cardOf('茶園');
  await tea.hover();
  await tea.getByRole('combobox', { name: '蒐藏庫' }).click();
  // Everybody in the project will see what is put into its favourites.
  const ofProject = page.getByRole('group', { name: '中庭改造' }).getByRole('option');
  await expect.element(ofProject).toHaveTextContent('現場照片');
  await option(/^靈感/).click();
  await expect.element(tea.getByRole('combobox', { name: '蒐藏庫' })).toHaveTextContent('靈感');
  // The first test finds 1 asset in 靈感, so adding this one makes 2. The store is polled because
  // the count may change after the card does.
  await expect
    .poll(() => stores.favorites.getState().favorites.find(({ name }) => name === '靈感')?.assets_count)
    .toBe(2);

  await tea.hover();
  await tea.getByRole('button', { name: '永久保存' }).click();
  await expect.element(tea.getByText('暫存')).not.toBeInTheDocument();

  const remove = tea.getByRole('button', { name: '刪除' });
  // The button is focused without a click, so that Enter alone has to open the question and the
  // grid has to remember this button.
  ((await remove.findElement()) as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await page.getByRole('alertdialog', { name: '刪除資源' }).getByRole('button', { name: '確認' }).click();
  await expect.element(tea).not.toBeInTheDocument();
  // The deleted card took its focused button with it. The grid remembers the label of that button
  // and focuses the one with the same label on the card that moved up.
  await expect.poll(() => document.activeElement?.ariaLabel).toBe('刪除');

  const dusk = cardOf('黃昏的海岸');
  await dusk.hover();
  await dusk.getByRole('button', { name: '到智能工作台設計' }).click();
  await expect.poll(() => openedTabs).toEqual(['image']);
});

test('the filter counts no assets if they could not be read', async () => {
  const { expectError } = await open({
    // Set up in prepare, so that the very first read already fails. Without a number of times,
    // later reads fail as well.
    prepare: (site) => site.disturb({ path: assetEndpoints.list.path, answer: { status: 500 } }),
  });
  await expectError('Failed to load assets:');
  await filter.click();
  // The pattern is anchored at both ends, so even a 0 after 全部 would fail. Unknown counts must not
  // look like an empty list.
  await expect.element(option(/^全部/)).toHaveTextContent(/^全部$/);
});

test('an asset of a favourite does not look 未分類 while the favourites are not read', async () => {
  // The exclamation mark tells TypeScript that prepare assigns this before it is called; disturb
  // returns the function that ends the failures.
  let favoritesCanBeRead!: () => Promise<unknown>;
  const { site, expectError } = await open({
    async prepare({ disturb }) {
      favoritesCanBeRead = await disturb({ ...FAVORITES, answer: { status: 500 } });
    },
  });
  await expectError('Failed to load favorites:');
  const harbour = cardOf('港口');
  await harbour.hover();
  await expect.element(harbour.getByText('蒐藏庫讀不到，請再試一次。')).toBeVisible();
  // Checked after the message is visible, because the absence of 未分類 would prove nothing while the
  // card is still being drawn.
  await expect.element(harbour.getByText('未分類')).not.toBeInTheDocument();

  await filter.click();
  await expect.element(page.getByRole('listbox')).toHaveTextContent('沒有讀到');
  // Closes the list of the filter before the test returns to the card.
  await userEvent.keyboard('{Escape}');

  // The order matters: the failures end first, then the next read is held, and only then is it
  // requested. The held answer keeps 讀取中… on the page long enough to be seen.
  await favoritesCanBeRead();
  const held = await site.hold(FAVORITES);
  await harbour.getByRole('button', { name: '再試一次' }).click();
  await held.arrived();
  await expect.element(harbour.getByRole('combobox', { name: '蒐藏庫' })).toHaveTextContent('讀取中…');
  await held.release();
  // The real favourite appears only now, which shows that 未分類 would have been wrong all along.
  await expect.element(harbour.getByRole('combobox', { name: '蒐藏庫' })).toHaveTextContent('情緒板');
});

test('until the favourites are read, 分類 does not offer to take the selected assets out of theirs', async () => {
  let favoritesCanBeRead!: () => Promise<unknown>;
  const { expectError } = await open({
    async prepare({ disturb }) {
      favoritesCanBeRead = await disturb({ ...FAVORITES, answer: { status: 500 } });
    },
  });
  await expectError('Failed to load favorites:');
  await page.getByRole('tab', { name: '管理' }).click();
  await page.getByRole('checkbox', { name: '清晨的山' }).click();
  await page.getByRole('toolbar').getByRole('button', { name: '分類' }).click();
  const choice = (name: string) => page.getByRole('menuitem', { name });
  await expect.element(choice('蒐藏庫讀不到')).toBeVisible();
  // query looks once and does not wait, so it relies on the line above having waited for the menu.
  expect(choice('未分類').query()).toBeNull();
  await favoritesCanBeRead();
  await choice('再試一次').last().click();
  // The menu stays open during the retry and fills with the favourites, so 分類 is not pressed
  // again.
  await expect.element(choice('靈感')).toBeVisible();
});

test('on a phone, a tap opens the preview with the favourites and the buttons', async () => {
  await page.viewport(500, 800);
  onTestFinished(() => page.viewport(1280, 800));
  const { stores } = await open();
  await page.getByRole('button', { name: '黃昏的海岸' }).click();
  const preview = page.getByRole('dialog', { name: '查看圖片' });
  await expect.element(preview.getByText(/^\d+ × \d+ 像素$/)).toBeVisible();
  // The preview carries the same name as the button that opens it on a card, and must not offer to
  // open itself again.
  await expect.element(preview.getByRole('button', { name: '查看圖片' })).not.toBeInTheDocument();
  await expectAccessible(preview);
  // The click is passed as a function, so that the helper can run it while it watches for the
  // short-lived label.
  await expectBriefly(preview.getByRole('button', { name: '已複製提示詞' }), () =>
    preview.getByRole('button', { name: '複製提示詞' }).click(),
  );
  // toBeNull does not accept undefined, so the check below cannot pass merely because the asset
  // was not found.
  await preview.getByRole('radio', { name: '未分類' }).click();
  await expect
    .poll(
      () =>
        stores.assets.getState().assets.find(({ prompt }) => prompt === '黃昏的海岸')?.ai_image_favorite_id,
    )
    .toBeNull();
});

test('管理 selects one card or all of them, and moves or deletes what is selected', async () => {
  const { stores } = await open();
  await page.getByRole('tab', { name: '管理' }).click();
  await page.getByRole('checkbox', { name: '清晨的山' }).click();
  const toolbar = page.getByRole('toolbar');
  await expect.element(toolbar).toHaveTextContent('已選取 1 個資源');
  await toolbar.getByRole('button', { name: '選擇全部' }).click();
  await expect.element(toolbar).toHaveTextContent('已選取 9 個資源');
  await expectAccessible();
  await toolbar.getByRole('button', { name: '取消選取' }).click();
  // The toolbar exists only while something is selected.
  await expect.element(toolbar).not.toBeInTheDocument();

  await page.getByRole('checkbox', { name: '清晨的山' }).click();
  await page.getByRole('checkbox', { name: '九月出貨.csv' }).click();
  await toolbar.getByRole('button', { name: '分類' }).click();
  const menu = page.getByRole('menu');
  // The text runs together without spaces: 未分類 first, then each group title followed by its
  // favourites, such as 私人 and 靈感.
  await expect.element(menu).toHaveTextContent('未分類私人靈感分享情緒板中庭改造現場照片');
  await page.getByRole('menuitem', { name: '靈感' }).click();
  await expect.element(page.getByText('已將 2 個資源移至蒐藏庫')).toBeVisible();

  // The question also counts selected assets that the filter hides.
  await page.getByRole('checkbox', { name: '九月出貨.csv' }).click();
  await filter.click();
  await option(/^情緒板/).click();
  // The file was just moved to 靈感, so the filter 情緒板 hides it while it stays selected.
  await expect.element(toolbar).toHaveTextContent('其中 1 個不在目前的篩選中');
  await toolbar.getByRole('button', { name: '刪除' }).click();
  // Before the deletion is confirmed, the toolbar adds that the hidden asset will be deleted too.
  await expect.element(toolbar).toHaveTextContent('其中 1 個不在目前的篩選中，也會一起刪除。');
  await toolbar.getByRole('button', { name: '確定' }).click();
  await expect.element(page.getByText('已刪除 1 個資源')).toBeVisible();
  expect(stores.assets.getState().assets.map(({ name }) => name)).not.toContain('九月出貨.csv');
});

test('an uploaded file takes its place in the list at once, also while the pointer is on a card', async () => {
  await open();
  const first = cards.first();
  await expect.element(page.getByText('9 個資源')).toBeVisible();
  // Time is stopped only after the 9 assets are listed, so the first read is not affected, but the
  // new card has to appear without waiting for a delay.
  stopTime();
  await first.hover();
  const chooser = document.querySelector<HTMLInputElement>('input[type=file]')!;
  await userEvent.upload(chooser, await pictureFile('招牌.png', 'image/png'));
  // The first place must hold the finished picture and not its progress, although the pointer
  // rests on a card.
  await expect.element(first.getByRole('img')).toHaveAccessibleName(/^asset-\d+/);
});

test('a light moves across a file while it is being uploaded', async () => {
  const { site } = await open();
  await expect.element(page.getByText('9 個資源')).toBeVisible();
  // Holding the start of the upload keeps the uploading card on the page while its layers are
  // examined.
  const held = await site.hold(assetEndpoints.startUpload);
  const chooser = document.querySelector<HTMLInputElement>('input[type=file]')!;
  await userEvent.upload(chooser, await pictureFile('招牌.png', 'image/png'));
  await held.arrived();
  const grid = await page.getByTestId('asset-grid').findElement();
  const layers = [...grid.querySelectorAll('[aria-busy] [aria-hidden]')];
  // Comparing the whole list also proves that there is exactly one hidden layer, and that it
  // carries the animation.
  expect(layers.map((layer) => getComputedStyle(layer).animationName)).toEqual(['light-band']);
  await held.release();
  await expect.element(page.getByText('10 個資源')).toBeVisible();
});

test('上傳資源 names the files that it does not take', async () => {
  await open();
  await expect.element(page.getByText('9 個資源')).toBeVisible();
  const chooser = document.querySelector<HTMLInputElement>('input[type=file]')!;
  // The two refused files surround an accepted picture, so the test shows that a refusal does not
  // stop the rest: 9 assets become 10. The message names the first refused file and counts both.
  const notes = ['備註.txt', '名單.csv'].map((name) => new File(['x'], name, { type: 'text/plain' }));
  await userEvent.upload(chooser, [notes[0]!, await pictureFile('招牌.png', 'image/png'), notes[1]!]);
  await expect.element(page.getByText(/^「備註.txt」等 2 個檔案沒有加入：/)).toBeVisible();
  await expect.element(page.getByText('10 個資源')).toBeVisible();
});
