/*
 * Browser tests of a page's version history: reading old versions, restoring them, and what
 * happens when that meets unsaved edits, slow loading or a lost response. `open` starts the
 * document app on a seeded page and waits for its text. The tests then work in the dialog and
 * compare the screen with what the site has stored. Records are listed newest first, so `first()`
 * is the current version and `last()` the oldest.
 */
import { openApp } from '@velmora/test-kit/apps/open-app';
import { button, chooseInMenu, pageBody } from '@velmora/test-kit/document/page-controls';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import DocumentApp from '../../document-app';
import { UNSENT_BEFORE_RESTORE } from '@velmora/hooks/live-body/send-before-restore';

const { opening, returns, notes } = SEEDED_PAGES;

/**
 * `words` must occur in the page that is opened, since finding them is how the test knows that the
 * body has loaded. `logged` reads the lines stored at the site, not those on screen.
 */
async function open(id: string = opening, words = '海風大') {
  const app = await openApp({ app: DocumentApp, at: `/document/${id}`, seed: ['document'] });
  await expect.element(pageBody()).toHaveTextContent(words);
  return { ...app, logged: async () => (await app.site.services.pages.lines(id)).join() };
}

const records = () => screen.getByTestId('history-row');
const recorded = () => screen.getByTestId('history-content');
/**
 * The open dialog hides the page behind it from the accessibility tree, so the title is found only
 * if hidden elements are included.
 */
const titleBox = () =>
  screen.getByRole('main', { includeHidden: true }).getByRole('textbox', { includeHidden: true }).first();

/**
 * The page has to be switched to editing first. The click then puts the caret into the known line.
 */
async function typeInBody(words: string) {
  await button('切換編輯模式').click();
  await pageBody().getByText('海風大').click();
  await userEvent.keyboard(words);
}

test('a restore while edits are being saved replaces body and title, and those edits can be restored too', async () => {
  const { site, logged } = await open();
  // Holding the save keeps the typed text on its way while the dialog opens.
  const saving = await site.hold(pageEndpoints.saveContent);
  await typeInBody('unsent');
  await titleBox().fill('新的標題');
  await chooseInMenu('版本紀錄');
  await saving.arrived();
  // The dialog does not wait for the save. After a slow one, it would cover what the person is doing by then.
  await expect.element(screen.getByRole('dialog', { name: '版本紀錄' })).toBeVisible();
  await saving.release();
  await records().last().click();
  await expect.element(recorded()).toHaveTextContent('開店與關店');
  await expectAccessible();
  await button('還原成這個版本').click();
  await expect.poll(logged).not.toContain('海風大');
  await expect.element(titleBox()).toHaveValue('開店與關店');
  await expect.poll(() => site.askedFor(pageEndpoints.update)).toHaveLength(1);

  await expect.element(records().first().getByTestId('history-row-restored')).toBeVisible();
  // The restore is the newest record now. The one below it holds the edits that were being saved,
  // so nothing typed was lost.
  await records().nth(1).click();
  await expect.element(recorded()).toHaveTextContent('unsent');
  await button('還原成這個版本').click();
  await expect.poll(logged).toContain('unsent');
  await expect.element(titleBox()).toHaveValue('新的標題');
});

test('the person is asked before they leave a page while a version is being restored', async () => {
  // Starts on another page so that going back has a page of the app to return to.
  const { site, router, asked } = await open(notes, '二樓');
  await router.navigate(`/document/${opening}`);
  await expect.element(pageBody()).toHaveTextContent('海風大');
  const restore = await site.hold({
    method: 'POST',
    path: '/document/api/pages/:id/history/:record/restore',
  });
  await chooseInMenu('版本紀錄');
  await records().last().click();
  await button('還原成這個版本').click();
  await restore.arrived();
  history.back();
  await expect.poll(() => asked).toHaveLength(1);
  // Answering no keeps the person on the page, where the result of the restore can then be seen.
  asked.pop()!.answer(false);
  await restore.release();
  await expect.element(records().first().getByTestId('history-row-restored')).toBeVisible();
});

test('a restore is refused while the body is not saved completely', async () => {
  const { site, expectError } = await open();
  const { method, path } = pageEndpoints.saveContent;
  // Without `times`, the saves go on failing, so the body cannot become complete while the test
  // runs.
  await site.disturb({ method, path, answer: { status: 503 } });
  await typeInBody('unsent');
  await chooseInMenu('版本紀錄');
  await records().last().click();
  await button('還原成這個版本').click();
  await expect.element(screen.getByTestId('history-error')).toHaveTextContent(UNSENT_BEFORE_RESTORE);
  // The refusal comes before any request: the site was never asked to restore, and the typed text
  // is still in the body.
  expect(
    await site.askedFor({ method: 'POST', path: '/document/api/pages/:id/history/:record/restore' }),
  ).toEqual([]);
  await expect.element(pageBody()).toHaveTextContent('unsent');
  // The failed saves also log an error, which the test declares as expected.
  await expectError('Failed to save the cached copy');
});

test('a restore waits until the body has loaded, and then replaces the whole body', async () => {
  const { site, router } = await open(notes, '二樓');
  const { pages } = site.services;
  const id = await pages.make({ personId: 'lin', title: '草稿', body: ['最初'] });
  // A body that was written outside of the editor is read from the site, not from the device.
  await pages.rewrite(id, ['改寫']);
  // The id is put into the path, so only the reading of this page is held.
  const held = await site.hold({ method: 'GET', path: pageEndpoints.readUpdates.path.replace(':id', id) });
  await router.navigate(`/document/${id}`);
  await held.arrived();
  // The path above the page already shows the title while the body is still missing, so the
  // history can be opened.
  await expect.element(screen.getByRole('navigation', { name: '頁面路徑' })).toHaveTextContent('草稿');
  await chooseInMenu('版本紀錄');
  await records().last().click();
  await expect.element(recorded()).toHaveTextContent('最初');
  // Versions can be read at this point, but a restore has to wait for the body that it replaces.
  await expect.element(button('還原成這個版本')).toBeDisabled();

  await held.release();
  await button('還原成這個版本').click();
  await expect.element(screen.getByTestId('history-row-restored')).toBeVisible();
  await expect.poll(() => pages.lines(id)).toEqual(['最初']);
  // The cached copy is checked besides the stored lines, because a restore that reached only one
  // of them would bring 改寫 back.
  await expect.poll(() => pages.cachedLines(id)).toEqual(['最初']);
});

test('a restore is shown even if its response was lost', async () => {
  const { site, logged } = await open();
  await chooseInMenu('版本紀錄');
  await records().last().click();
  const restore = { method: 'POST', path: '/document/api/pages/:id/history/:record/restore' };
  // The site carries out the restore and only its response is lost, so the dialog must end up
  // showing the restored record and no error.
  await site.disturb({ ...restore, loseResponse: true, times: 1 });
  await button('還原成這個版本').click();
  await expect.poll(logged).not.toContain('海風大');
  await expect.element(pageBody()).not.toHaveTextContent('海風大');
  await expect.element(screen.getByTestId('history-row-restored')).toBeVisible();
  await expect.element(screen.getByTestId('history-error')).not.toBeInTheDocument();
});

test('restoring the current version sends no edit', async () => {
  const { site } = await open();
  await chooseInMenu('版本紀錄');
  await records().first().click();
  await button('還原成這個版本').click();
  await expect.element(screen.getByTestId('history-nothing-to-do')).toBeVisible();
  // The newest record equals the body, so there is no difference to send, and the dialog says so.
  expect(await site.askedFor(pageEndpoints.sendUpdate)).toEqual([]);
  await userEvent.keyboard('{Escape}');
  // Closing the dialog gives the focus back to the button of the menu that it was opened from.
  await expect.element(button('more')).toHaveFocus();
});

test.each([
  ['locked', returns, '七天內'],
  ['for reading only', SEEDED_PAGES.readOnly, '每月'],
])('a page that is %s shows its versions and cannot be restored', async (_name, id, words) => {
  const { site } = await open(id, words);
  // Written through the site's service, since neither page can be edited on screen.
  await site.services.pages.append(id, ['補充']);
  await chooseInMenu('版本紀錄');
  await records().first().click();
  await expect.element(recorded()).toHaveTextContent('補充');
  // The button is left out altogether, not just disabled.
  await expect.element(button('還原成這個版本')).not.toBeInTheDocument();
});

test("a page link in an old version shows the page's current name, and opens that page in the app", async () => {
  const { site, path } = await open(notes, '二樓');
  await site.services.pages.append(notes, ['補充']);
  // The title is changed after the version was recorded, so the old version can show 書單 only by
  // looking the title up now.
  await site.tables.document_pages.patch(SEEDED_PAGES.reading, { title: '書單' });
  // Waiting for the new title in the page itself makes sure that the app knows it before the
  // history is opened.
  await expect.element(pageBody()).toHaveTextContent('書單');
  await chooseInMenu('版本紀錄');
  await records().last().click();
  await recorded().getByText('書單').click();
  await expect.poll(path).toBe(`/document/${SEEDED_PAGES.reading}`);
  await expect.element(pageBody()).toHaveTextContent('先從');
});
