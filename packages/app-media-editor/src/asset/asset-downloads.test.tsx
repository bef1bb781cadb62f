/*
 * These browser tests download assets from the real tab, first one picture through its dialog and
 * then a mixed selection through the toolbar. Both make requests for media files fail a fixed
 * number of times and check what the user is told, what was saved and that a second attempt is
 * possible. The count of failures has to match the requests made, so a change in how often a
 * picture is fetched breaks them.
 */
import { mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AssetTab } from './asset-tab';

const open = () => openMediaEditorPart(<AssetTab />, { tab: 'asset' });
/**
 * A locator is looked up again at each use, so this one constant serves both tests and each
 * reopened dialog.
 */
const dialog = page.getByRole('dialog');

test('one picture is saved in the chosen size and format, even after a failed attempt', async () => {
  const { site, saved, expectError } = await open();
  const card = page.getByTestId('asset-card').filter({ has: page.getByRole('img', { name: '清晨的山' }) });
  await card.hover();
  await card.getByRole('button', { name: '下載' }).click();
  await dialog.getByRole('radio', { name: '自訂尺寸' }).click();
  const width = dialog.getByRole('spinbutton', { name: '寬度' });
  await expect.element(width).toHaveValue(360);
  await width.click();
  // Tab leaves the field, and the height then follows the proportions of the picture: a width of
  // 720 gives 540, which is 4:3.
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}720{Tab}');
  await expect.element(dialog.getByRole('spinbutton', { name: '高度' })).toHaveValue(540);
  await expect.element(dialog.getByText(/^\d.* KB$/)).toBeVisible();
  await expectAccessible(dialog);

  // The picture is requested twice, because the download uses the file of the size estimate only if that was created.
  await site.disturb({ path: mediaFileEndpoint.path, answer: { status: 500 }, times: 2 });
  // A new format needs a new estimate, which uses up the first of the two failures. The download
  // below uses up the second.
  await dialog.getByRole('radio', { name: 'JPG' }).click();
  await expect.element(dialog.getByText('--', { exact: true })).toBeVisible();
  await expectError('Failed to estimate file size:');
  await dialog.getByRole('button', { name: '下載' }).click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('沒有下載成功');
  await expectError('Download failed:');
  // The dialog is still open after the failure and keeps its choices, so the same button now
  // succeeds and the name ends in .jpg.
  await dialog.getByRole('button', { name: '下載' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(saved).toMatchObject([{ name: 'asset-asset-dawn.jpg', type: 'image/jpeg' }]);
});

test('批量下載 saves pictures, clips and files, and those that failed stay selected', async () => {
  const { site, saved, expectError } = await open();
  await page.getByRole('tab', { name: '管理' }).click();
  for (const name of ['清晨的山', '河邊的早晨', '木作報價單.pdf', '九月出貨.csv']) {
    await page.getByRole('checkbox', { name }).click();
  }
  const toolbar = page.getByRole('toolbar');
  await toolbar.getByRole('button', { name: '下載' }).click();
  await expect.element(dialog.getByText('將下載 4 個資源')).toBeVisible();
  await expectAccessible(dialog);

  await dialog.getByRole('radio', { name: '自訂尺寸' }).click();
  const width = dialog.getByRole('spinbutton', { name: '寬度' });
  await width.click();
  await userEvent.keyboard('{Control>}a{/Control}10000{Tab}');
  // This is the largest possible width.
  await expect.element(width).toHaveValue(8192);

  await site.disturb({ path: mediaFileEndpoint.path, answer: { status: 500 }, times: 1 });
  await dialog.getByRole('button', { name: '開始下載' }).click();
  await expect.element(page.getByText('1 個資源沒有下載，請再試一次')).toBeVisible();
  await expectError('Failed to download:');
  // The order counts here too. The single failure fell on the picture, and the three other assets
  // were still saved in the order in which they were selected.
  expect(saved.map(({ name }) => name)).toEqual(['asset-asset-river.mp4', '木作報價單.pdf', '九月出貨.csv']);
  await expect.element(toolbar).toHaveTextContent('已選取 1 個資源');
  await expect.element(page.getByRole('checkbox', { name: '清晨的山' })).toBeChecked();
});
