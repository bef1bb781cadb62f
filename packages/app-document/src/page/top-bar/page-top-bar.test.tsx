/*
 * Runs the whole document app in a browser against a seeded site and checks the bar above a page:
 * path, star, sharing, mode button and menu. Most tests start with `open`, which returns once
 * known words of the body are on the screen. They then act through the shared page controls and
 * compare what the screen shows with what reached the site's tables. Where timing matters, a
 * request is held or made to fail before the press that sends it, so those lines can't be swapped.
 */
import { openApp } from '@velmora/test-kit/apps/open-app';
import { button, chooseInMenu, expectNotice, pageBody } from '@velmora/test-kit/document/page-controls';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';
import DocumentApp from '../../document-app';
import { passTime } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';

const { stocktaking, stock, notes, reading, readOnly, archived } = SEEDED_PAGES;

/**
 * `words` must occur in the seeded body of the page. Waiting for them means that the content has
 * loaded before a test presses or types anything.
 */
async function open(id: string, words: string) {
  const app = await openApp({ app: DocumentApp, at: `/document/${id}`, seed: ['document'] });
  await expect.element(pageBody()).toHaveTextContent(words);
  return app;
}

/**
 * Role queries skip elements that are hidden from the accessibility tree. `includeHidden` lets the
 * path be found in that state too.
 */
const crumbs = () => screen.getByRole('navigation', { name: '頁面路徑', includeHidden: true });
/**
 * Without `exact`, a name also matches longer names that contain it.
 */
const menuRow = (name: string) => screen.getByRole('menuitem', { name, exact: true });
const menuSwitch = (name: string) => screen.getByRole('menuitemcheckbox', { name });

test('the path follows the tree and opens its pages, and the star is saved', async () => {
  const { site, path } = await open(stocktaking, '每季');
  await expect.element(crumbs()).toHaveTextContent('港邊書店/門市手冊/進貨與退書/盤點');
  await expectNotice('已加入最愛', () => button('加入最愛').click());
  await expect.element(button('移除最愛')).toBeVisible();
  expect(await site.tables.document_page_favorites.where({ page_id: stocktaking })).toHaveLength(1);
  await expectAccessible();

  // This changes the table behind the open page. The old title 進貨與退書 contains the new one, so the
  // click below needs `exact`: otherwise it would already match before the rename has reached the
  // path.
  await site.tables.document_pages.patch(stock, { title: '進貨' });
  await crumbs().getByRole('button', { name: '進貨', exact: true }).click();
  await expect.poll(path).toBe(`/document/${stock}`);

  // A name is only cut if there is no room for it.
  const long = '進貨、退書和盤點時要用的表單';
  // The click above opened this page, so the long name is now the last part of the path.
  await site.tables.document_pages.patch(stock, { title: long });
  const last = crumbs().getByRole('button', { name: long });
  await expect.element(last).toBeVisible();
  // `scrollWidth` exceeds `clientWidth` as soon as text is cut, so equal values mean that the
  // whole name is visible.
  expect((await last.findElement()).scrollWidth).toBe((await last.findElement()).clientWidth);
});

// Each case is a name for the title and a press. Nothing clicks into the body again between the
// two words, so "beforeafter" can only appear if the press left the focus and the caret in place
// or gave them back.
test.each<[string, () => Promise<unknown>]>([
  ['the star', () => button('加入最愛').click()],
  ['a row of the menu', () => chooseInMenu('複製連結')],
  [
    'a switch of the menu',
    async () => {
      // A switch leaves the menu open, so it has to be closed before the typing goes on.
      await chooseInMenu('寬版模式');
      await closeWithEscape('menu');
    },
  ],
  [
    'a row of the menu that opens a dialog',
    async () => {
      await chooseInMenu('匯出');
      await closeWithEscape('dialog');
    },
  ],
  [
    '分享與權限',
    async () => {
      await button('分享與權限').click();
      await closeWithEscape('dialog');
    },
  ],
  [
    'the folds of the sidebar',
    async () => {
      for (const fold of ['私人', '收合「我的筆記」', '收合側邊欄']) await button(fold).click();
    },
  ],
])('what is typed after a press on %s still lands in the body', async (_, press) => {
  await open(reading, '先從');
  await button('切換編輯模式').click();
  await pageBody().click();
  await userEvent.keyboard('before');
  await press();
  await userEvent.keyboard('after');
  await expect.element(pageBody()).toHaveTextContent('beforeafter');
});

/**
 * Both waits are needed. Escape before the menu or dialog is visible could go to the page instead,
 * and typing before it is gone could go to the closing element.
 */
async function closeWithEscape(role: 'menu' | 'dialog') {
  await expect.element(screen.getByRole(role)).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole(role)).not.toBeInTheDocument();
}

test('a long project name does not take the room of the page’s own name', async () => {
  await openApp({
    app: DocumentApp,
    at: `/document/${stocktaking}`,
    seed: ['document'],
    // The name has 12 characters and is repeated 20 times, which makes 240.
    prepare: ({ tables }) =>
      tables.projects.patch(SEEDED_PROJECTS.harbour, { name: '港邊書店的所有門市和倉庫'.repeat(20) }),
  });
  // These four characters only occur where one repetition ends and the next begins, so they prove
  // that the long name is in the path and not the seeded one.
  await expect.element(crumbs()).toHaveTextContent('倉庫港邊');
  const own = crumbs().getByRole('button', { name: '盤點' });
  expect((await own.findElement()).scrollWidth).toBe((await own.findElement()).clientWidth);
});

test('the switches keep the menu open, and locking saves the text that was typed just before', async () => {
  const { site } = await open(reading, '先從');
  await button('切換編輯模式').click();
  // The hold is set before anything is typed, because the update could otherwise pass before it.
  const held = await site.hold(pageEndpoints.sendUpdate);
  await pageBody().click();
  await userEvent.keyboard('last');
  // The lock is chosen while the update with "last" is still held. Its notice is awaited together
  // with the release, and the text must then be in the page, although a locked page takes no more
  // edits.
  await chooseInMenu('鎖定頁面');
  await held.arrived();
  await expectNotice('已鎖定，禁止編輯', () => held.release());
  expect((await site.services.pages.lines(reading)).join()).toContain('last');

  // The menu isn't opened again after 鎖定頁面. That these switches can be pressed at all shows that
  // it stayed open.
  for (const [name, words] of [
    ['寬版模式', '已開啟寬版模式'],
    ['離線可用', '已設為離線可用'],
  ] as const) {
    await expectNotice(words, () => menuSwitch(name).click());
    await expect.element(menuSwitch(name)).toBeChecked();
  }
  // The settings are stored as JSON text in one column, so they are parsed first. Other keys in
  // them are ignored.
  await expect
    .poll(async () => JSON.parse(String((await site.tables.document_pages.get(reading))?.settings)))
    .toMatchObject({ locked: true, wide_mode: true });
  // The menu is still the one that was opened before the lock, so its rows have to follow the lock
  // while it is open.
  await expect.element(menuRow('移動文件')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('已鎖定')).toBeDisabled();
});

// The columns are the name for the title, the page, words of its body, its path, and the label of
// the disabled mode button.
test.each([
  ['a page shared for reading', readOnly, '每月', '與我共用/請款須知', '僅檢視'],
  ['a page in 封存', archived, '三天', '私人/去年的週年慶', '已封存'],
])('%s stays in 檢視, and is offered neither 匯入 nor 封存', async (_name, id, words, path, why) => {
  await open(id, words);
  await expect.element(crumbs()).toHaveTextContent(path);
  await expect.element(button(why)).toBeDisabled();
  await button('more').click();
  await expect.element(menuRow('匯出')).toBeVisible();
  // `query` doesn't wait. The visible 匯出 row above proves that the menu is rendered, as the two
  // missing rows would otherwise also be null in a menu that hasn't opened yet.
  expect([menuRow('匯入').query(), menuRow('封存頁面').query()]).toEqual([null, null]);
});

test("offline, only actions that don't need the site are enabled", async () => {
  const { copied } = await open(reading, '先從');
  setOnline(false);
  await expect.element(button('分享與權限')).toBeDisabled();
  // The sharing button is disabled without any wait, whereas the reconnect button is only looked
  // for after ten seconds.
  await passTime(10_000);
  await expect
    .element(screen.getByTestId('page-top-bar').getByRole('button', { name: '重新連線' }))
    .toBeVisible();
  await button('more').click();
  await expect.element(menuRow('刪除頁面')).toHaveAttribute('aria-disabled', 'true');
  await expectNotice('已複製 Markdown', () => menuRow('複製 Markdown').click());
  expect(copied).toEqual([expect.stringContaining('先從港口的歷史讀起')]);
});

test('a copy asks first, and opens once it is created', async () => {
  const { site, path } = await open(reading, '先從');
  await chooseInMenu('複製頁面');
  // The focus starts on the button that cancels, so a stray Enter copies nothing.
  await expect.element(button('取消')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await chooseInMenu('複製頁面');
  await button('複製').click();
  await expect.poll(path).not.toBe(`/document/${reading}`);
  await expect.element(pageBody()).toHaveTextContent('先從');
  // The dialog was opened twice, but only one request arrived: leaving it with Escape sent none.
  await expect.poll(() => site.askedFor(pageEndpoints.duplicate)).toHaveLength(1);
});

// `as const` keeps the column names as literal types, so that `[column]` can index the row of the
// table below.
test.each([
  ['封存', pageEndpoints.archive, 'archived_at'],
  ['刪除', pageEndpoints.delete, 'deleted_at'],
] as const)('%s reports an error, and otherwise opens the parent', async (word, request, column) => {
  const { site, path } = await open(reading, '先從');
  // `times: 1` lets only the first request fail. The second attempt below reaches the site
  // normally.
  await site.disturb({ method: request.method, path: request.path, times: 1, answer: { status: 500 } });
  await chooseInMenu(`${word}頁面`);
  await expectNotice(`無法${word}頁面`, () =>
    screen.getByRole('alertdialog').getByRole('button', { name: word }).click(),
  );
  await chooseInMenu(`${word}頁面`);
  await screen.getByRole('alertdialog').getByRole('button', { name: word }).click();
  // `notes` is the parent of `reading` in the seeded tree.
  await expect.poll(path).toBe(`/document/${notes}`);
  expect((await site.tables.document_pages.get(reading))?.[column]).toBeTruthy();
});

test('移動文件 moves the page under the picked one', async () => {
  await open(stocktaking, '每季');
  await chooseInMenu('移動文件');
  await screen.getByRole('dialog').getByText('門市手冊').last().click();
  await expectNotice('已移動', () => button('移動').click());
  // The path was 港邊書店/門市手冊/進貨與退書/盤點 before, so the page has moved up by one level.
  await expect.element(crumbs()).toHaveTextContent('港邊書店/門市手冊/盤點');
});
