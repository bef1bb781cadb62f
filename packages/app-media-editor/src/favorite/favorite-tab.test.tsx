/*
 * Runs `FavoriteTab` in a browser page and drives it as a person would, by button names and the
 * keyboard. Each test opens its own part through `openMediaEditorPart`, whose returned `site` can
 * hold or disturb requests before the step that sends them. The list is read back from the level 4
 * headings in document order, so an expected array checks the position of a favourite as well as
 * its name. Where a request is made to fail, the test also passes the expected message to
 * `expectError`.
 */
import { favoriteEndpoints } from '@velmora/core/media-editor/favorite/favorite-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FavoriteTab } from './favorite-tab';

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Takes a new snapshot at each call, so it is given to `expect.poll` as a function. A single read
 * could run before the answer of the site is drawn.
 */
const names = () =>
  page
    .getByRole('heading', { level: 4 })
    .elements()
    .map((heading) => heading.textContent);

test('a favourite can be created, renamed, shared and deleted', async () => {
  const { site } = await openMediaEditorPart(<FavoriteTab />, { tab: 'collection' });
  await expect.poll(names).toEqual(['靈感', '情緒板', '現場照片']);
  // Chen has only given Lin permission to see this one.
  await expect.element(button('編輯「情緒板」')).not.toBeInTheDocument();
  // Lin may also edit this one, but only Chen can delete it.
  await expect.element(button('編輯「現場照片」')).toBeVisible();
  await expect.element(button('刪除「現場照片」')).not.toBeInTheDocument();
  await expectAccessible();

  await button('新增蒐藏庫').click();
  const dialog = page.getByRole('dialog');
  // Two spaces trim to an empty name, so Enter confirms nothing and the dialog stays open. The
  // spaces remain in the input, so the next keys give "  海邊 ", which arrives as 海邊.
  await userEvent.keyboard('  {Enter}');
  await expect.element(dialog.getByRole('button', { name: '確定' })).toBeDisabled();
  await userEvent.keyboard('海邊 {Enter}');
  await expect.poll(names).toEqual(['靈感', '海邊', '情緒板', '現場照片']);

  // Typed text is kept while the list is read again.
  await button('編輯「海邊」').click();
  await userEvent.keyboard('山');
  // The hold must be set before the permissions are saved, because the save starts the read
  // through `onSaved`. `arrived` then makes sure that the read is really under way before it is
  // released.
  const held = await site.hold(favoriteEndpoints.list);
  await button('權限「靈感」').click();
  await expectAccessible();
  await dialog.getByTestId('permission-window-save').click();
  await held.arrived();
  await held.release();
  await expect.element(dialog).not.toBeInTheDocument();
  await userEvent.click(page.getByRole('textbox'));
  // The saved name joins 山, typed before the list was read again, and 上, typed after it. `{End}`
  // is needed because the click on the input decides where the caret stands.
  await userEvent.keyboard('{End}上{Enter}');
  await expect.poll(names).toContain('山上');
  await expect.element(button('編輯「山上」')).toHaveFocus();

  await button('刪除「山上」').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '確定' }).click();
  await expect.poll(names).toEqual(['靈感', '情緒板', '現場照片']);
  // The button that opened the question went away with its row, so the focus needs another place.
  await expect.element(button('新增蒐藏庫')).toHaveFocus();
});

test('a name that the site refuses can be copied from the message, because its input is closed', async () => {
  const { site, expectError } = await openMediaEditorPart(<FavoriteTab />, { tab: 'collection' });
  const path = '/media-editor/api/favorites';
  // The name dialog closes before the request is answered, so after this failure the message is
  // the only place that still offers the name.
  await site.disturb({ method: 'POST', path, answer: { status: 500 } });
  await button('新增蒐藏庫').click();
  await userEvent.keyboard('中秋禮盒{Enter}');
  await button('複製名稱').click();
  await expectError('Failed to create favorite:');

  // The wildcard stands for the id, so the test need not know which one 靈感 has.
  await site.disturb({ method: 'PATCH', path: `${path}/*`, answer: { status: 500 } });
  await button('編輯「靈感」').click();
  await userEvent.keyboard('店面照片{Enter}');
  await expect.element(button('複製名稱')).toBeVisible();
  await expectError('Failed to rename favorite:');
});

test('a typed name can be copied after another favourite was picked to rename, and an unchanged one is not saved', async () => {
  const { site, stores } = await openMediaEditorPart(<FavoriteTab />, { tab: 'collection' });
  await button('編輯「靈感」').click();
  await button('編輯「現場照片」').click();
  await expect.element(button('編輯「靈感」')).toBeVisible();
  // Nothing was typed in the first input, so leaving it loses nothing and no message may appear.
  // The next lines type a name first, and then the same step must offer it.
  await expect.element(button('複製名稱')).not.toBeInTheDocument();
  await userEvent.keyboard('店面照片');
  await button('編輯「靈感」').click();
  await expect.element(button('複製名稱')).toBeVisible();

  // Another window renames the favourite while its input is open.
  const { favorites, replace } = stores.favorites.getState();
  // Changes the store directly, so no update request is sent here that would disturb the count at
  // the end.
  replace({ ...favorites.find(({ name }) => name === '靈感')!, name: '秋天的靈感' });
  await page.getByRole('textbox').click();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('編輯「秋天的靈感」')).toBeVisible();
  // Covers both inputs: the abandoned 店面照片 was only offered for copying, and Enter on the
  // untouched input sent nothing. Sending the name that the input was opened with would have
  // undone the rename to 秋天的靈感.
  expect(await site.askedFor(favoriteEndpoints.update)).toEqual([]);
});

test('a favourite that is added after a failed read does not look like the only one', async () => {
  const { expectError } = await openMediaEditorPart(<FavoriteTab />, {
    tab: 'collection',
    // The first read starts when the part opens, so the failure must be arranged before that. With
    // `times: 1` later reads succeed, which lets the whole list appear after the addition instead
    // of 海邊 alone.
    prepare: (site) =>
      site.disturb({ method: 'GET', path: favoriteEndpoints.list.path, answer: { status: 500 }, times: 1 }),
  });
  await expectError('Failed to load favorites:');
  await button('新增蒐藏庫').click();
  await userEvent.keyboard('海邊{Enter}');
  await expect.poll(names).toEqual(['靈感', '海邊', '情緒板', '現場照片']);
});
