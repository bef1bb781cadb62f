/*
 * Checks that text and titles which aren't saved yet survive what ends editing: restoring a
 * version, locking, archiving, deleting, or leaving the page. Each test opens a page for writing,
 * puts the site into a certain state by holding, failing or cutting requests, types, and then
 * chooses the action. The results are read from the site, where `lines` gives the body and
 * `cachedLines` the cached copy, which is saved by a separate request. A test that lets the site
 * recover moves the time ahead so that the app's own retries can run.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { CHANGES_NOT_SENT } from '@velmora/hooks/document/actions/send-unsaved-changes';
import { UNSENT_BEFORE_RESTORE } from '@velmora/hooks/live-body/send-before-restore';
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { button, chooseInMenu, expectNotice } from '@velmora/test-kit/document/page-controls';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime } from '@velmora/test-kit/pass-time';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import DocumentApp from '../document-app';

/** This is longer than the pause after several failed saves. */
const AFTER_RETRIES_MS = 10_000;

/**
 * Waits for the seeded text before it switches to editing, so that `typeAfter` finds the words it
 * has to type behind.
 */
async function openForWriting() {
  const app = await openDocuments(DocumentApp, { open: 'opening' });
  await expect.element(app.column).toHaveTextContent('海風大');
  await app.switchToEdit();
  return app;
}

test('a restore is refused while the body from an earlier visit to the page is not saved', async () => {
  const { site, column, titleBox, typeAfter, goTo, expectError } = await openForWriting();
  const { method, path } = pageEndpoints.saveContent;
  // Only the request for the cached copy fails. Updates still arrive, which is why the typed "x"
  // shows up in `lines` below while the cached copy lacks it.
  const mend = await site.disturb({ method, path, answer: { status: 503 } });
  await typeAfter('海風大', 'x');
  await expectError('Failed to save the cached copy');
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await expect
    .poll(() => site.services.pages.lines(pages.opening))
    .toContain('海風大的日子，看板提早收進來。x');
  // Coming back opens the body anew. The failed save belongs to the earlier visit, and the restore
  // must still take it into account.
  await goTo('opening');
  await expect.element(column).toHaveTextContent('收進來。x');

  await chooseInMenu('版本紀錄');
  await screen.getByTestId('history-row').last().click();
  await button('還原成這個版本').click();
  await expect.element(screen.getByTestId('history-error')).toHaveTextContent(UNSENT_BEFORE_RESTORE);

  await mend();
  // The app saves again by a timer, so the time has to pass its longest pause before the cached
  // copy can be complete.
  await passTime(AFTER_RETRIES_MS);
  await expect
    .poll(() => site.services.pages.cachedLines(pages.opening))
    .toContain('海風大的日子，看板提早收進來。x');
});

test('刪除頁面 waits for what was typed in an earlier visit to the page and is still being saved', async () => {
  const { site, column, titleBox, typeAfter, goTo } = await openForWriting();
  // Set before typing, so that the update can't slip through.
  const update = await site.hold(pageEndpoints.sendUpdate);
  await typeAfter('海風大', 'x');
  await update.arrived();
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await goTo('opening');
  await expect.element(column).toHaveTextContent('收進來。x');
  await chooseInMenu('刪除頁面');
  await button('刪除').click();
  // Gives a deletion that doesn't wait the chance to reach the site first. Without these frames,
  // the release could hide a wrong order.
  await nextFrames();
  await update.release();
  await expect
    .poll(() => site.tables.document_pages.get(pages.opening))
    .toMatchObject({ deleted_at: expect.any(String) });
  // The words are in the cached copy of a page that is already deleted, so they were saved before
  // the deletion.
  expect(await site.services.pages.cachedLines(pages.opening)).toContain('海風大的日子，看板提早收進來。x');
});

test('a lock waits for a running rename, which would otherwise be refused', async () => {
  const { site, titleBox } = await openForWriting();
  const rename = await site.hold(pageEndpoints.update);
  await titleBox.fill('新的標題');
  await chooseInMenu('鎖定頁面');
  // The lock is already chosen when the rename reaches the site. The notice of the lock is awaited
  // together with the release, and the new title must be stored although the page is locked by
  // then.
  await rename.arrived();
  await expectNotice('已鎖定', () => rename.release());
  expect(await site.tables.document_pages.get(pages.opening)).toMatchObject({ title: '新的標題' });
});

// `confirm` is the button of the question that follows, or null for the lock, which asks nothing.
test.each([
  ['鎖定頁面', null, { settings: expect.stringContaining('"locked":true') }],
  ['封存頁面', '封存', { archived_at: expect.any(String) }],
  ['刪除頁面', '刪除', { deleted_at: expect.any(String) }],
])('%s in a short gap of the connection takes effect once that is over', async (row, confirm, done) => {
  const { site } = await openForWriting();
  // Without a method and a path, the cut applies to all requests and not to a single one.
  const mend = await site.disturb({ cut: true });
  await chooseInMenu(row);
  if (confirm) await button(confirm).click();
  // The action gets one second without a connection, and three more after it is back, in which it
  // has to be sent without another press.
  await passTime(1000);
  await mend();
  await passTime(3000);
  await expect.poll(() => site.tables.document_pages.get(pages.opening)).toMatchObject(done);
});

test.each([
  ['鎖定頁面', null, pageEndpoints.toggleLock],
  ['封存頁面', '封存', pageEndpoints.archive],
  ['刪除頁面', '刪除', pageEndpoints.delete],
])(
  '%s is refused while changes are unsaved, because they could not be saved afterwards',
  async (row, confirm, request) => {
    const { site, typeAfter, expectError } = await openForWriting();
    const { method, path } = pageEndpoints.sendUpdate;
    // There is no `times` here, so each update fails until `mend` is called.
    const mend = await site.disturb({ method, path, answer: { status: 503 } });
    await typeAfter('海風大', 'x');
    // The action is only chosen once a save has failed, so it meets changes that are known to be
    // unsaved and not ones that are still on their way.
    await expectError('Failed to save an update');
    await expectNotice(CHANGES_NOT_SENT, async () => {
      await chooseInMenu(row);
      if (confirm) await button(confirm).click();
    });
    // The notice isn't enough: the request itself must not have been sent.
    expect(await site.askedFor(request)).toEqual([]);

    // A colleague's line arrives while the person's own is still unsaved. Both have to be in the
    // page in the end.
    await site.services.pages.append(pages.opening, ['別人寫的']);
    await expect.element(screen.getByText('別人寫的')).toBeInTheDocument();
    await mend();
    await passTime(AFTER_RETRIES_MS);
    // The typed line was the last one of the page and the colleague's was appended after it, so
    // they must be the last two in this order.
    await expect
      .poll(async () => (await site.services.pages.cachedLines(pages.opening)).slice(-2))
      .toEqual(['海風大的日子，看板提早收進來。x', '別人寫的']);
  },
);

// The columns are the row of the menu, the part that is refused, the button that confirms, the
// expected row of the table, and the error that is expected when the page closes.
test.each([
  ['鎖定頁面', 'title', null, { settings: expect.stringContaining('"locked":true') }, '頁面已鎖定'],
  ['封存頁面', 'body', '封存', { archived_at: expect.any(String) }, 'The site refused a change'],
  ['刪除頁面', 'title', '刪除', { deleted_at: expect.any(String) }, 'Not Found'],
  ['刪除頁面', 'body', '刪除', { deleted_at: expect.any(String) }, 'The site refused a change'],
])(
  '%s also works on a page whose %s the site has refused for good',
  async (row, what, confirm, done, last) => {
    const { site, column, titleBox, typeAfter, goTo, expectError } = await openForWriting();
    if (what === 'title') {
      await titleBox.fill('長'.repeat(256));
      await expectError('Failed to rename the page');
    } else {
      const { method, path } = pageEndpoints.sendUpdate;
      // A 422 is a refusal, unlike the 503 above, which may pass. Refused changes don't count as
      // unsent, so the action isn't held up by them.
      await site.disturb({ method, path, answer: { status: 422 } });
      await typeAfter('海風大', 'x');
      await expectError('Failed to save an update');
    }
    await expect.element(column.getByRole('status')).toHaveTextContent('沒有存起來');
    await chooseInMenu(row);
    if (confirm) await button(confirm).click();
    await expect.poll(() => site.tables.document_pages.get(pages.opening)).toMatchObject(done);
    // Archiving and deleting leave the page by themselves. After a lock it stays open, so the test
    // has to leave it.
    if (!confirm) await goTo('notes');
    // The page closes, and what was refused is sent once more.
    await expectError(last);
  },
);

test('text that was refused because a colleague had locked the page is saved once it is unlocked', async () => {
  const { site, column, typeAfter, expectError } = await openForWriting();
  const update = await site.hold(pageEndpoints.sendUpdate);
  await typeAfter('海風大', 'x');
  await update.arrived();
  // The lock is written while the update is held at the site, so the update is only judged after
  // the page is locked.
  await site.tables.document_pages.patch(pages.opening, { settings: JSON.stringify({ locked: true }) });
  await update.release();
  await expectError('Failed to save an update');
  await expect.element(button('已鎖定')).toBeVisible();

  // The same row unlocks the page. Escape is needed because a switch leaves the menu open.
  await chooseInMenu('鎖定頁面');
  await userEvent.keyboard('{Escape}');
  // Nothing is typed and no time is moved ahead in between: the refused text is sent because the
  // page takes edits again.
  await expect
    .poll(() => site.services.pages.cachedLines(pages.opening))
    .toContain('海風大的日子，看板提早收進來。x');
  await expect.element(column.getByRole('status')).not.toBeInTheDocument();
});

test('a page in 封存 says so, and can be edited if it is restored while it is open', async () => {
  const { site, column, sidebar, switchToEdit, typeAfter } = await openDocuments(DocumentApp, {
    open: 'archived',
  });
  await expect.element(column).toHaveTextContent('帆布袋');
  await expect.element(button('已封存')).toBeDisabled();

  await sidebar.getByRole('button', { name: '封存' }).click();
  await button('還原').click();
  // The mode button was disabled while the page was in 封存, so this switch only works once the
  // restore has reached the open page.
  await switchToEdit();
  await typeAfter('帆布袋', 'x');
  await expect
    .poll(() => site.services.pages.cachedLines(pages.archived))
    .toEqual(['三天來了六百多人，帆布袋第一天就送完。x']);
});
