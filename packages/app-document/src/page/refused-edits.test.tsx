/*
 * Runs the document app in a browser against the practice site and checks what becomes of changes
 * that are refused, delayed or cut off. The recurring pattern is to hold or fail a request, act
 * while the change is still unsaved, often leave the page, and then release the request. The
 * results are read from the notices, the site's tables and the question that closing the window
 * would raise. Errors that the app is meant to report are claimed with `expectError`.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { SIGN_OUT_WITH_UNSENT_EDITS } from '@velmora/core/workspace/unsaved-work';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { button, chooseInMenu, expectNotice } from '@velmora/test-kit/document/page-controls';
import { passTime } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import DocumentApp from '../document-app';

const { sendUpdate, update } = pageEndpoints;
const WIND = '海風大的日子，看板提早收進來。';
/**
 * `dispatchEvent` returns false if a listener called `preventDefault`, so true here means that the
 * app would hold the window open. The event must be cancelable, or `preventDefault` would have no
 * effect and the result would always be false.
 */
const holdsUnload = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
const lossToast = () => screen.getByRole('listitem').filter({ hasText: '沒有存起來' });

/**
 * Puts a sign-out button beside the app that calls `signOut` from the workspace services, so a
 * test can see whether the person is asked before the mock is reached.
 */
function AppWithSignOut() {
  const services = useWorkspaceServices();
  return (
    <>
      <DocumentApp />
      <button className="fixed bottom-0 left-1/3" onClick={services?.signOut}>
        登出
      </button>
    </>
  );
}

async function openForWriting(open: 'opening' | 'plants' = 'opening') {
  const signOut = vi.fn(async () => 'signed-out' as const);
  const app = await openDocuments(AppWithSignOut, { open, services: { signOut } });
  // Waits for the first line of the stored text, so that no test switches to edit mode before the
  // body is shown.
  await expect.element(app.column).toHaveTextContent((await app.site.services.pages.lines(pages[open]))[0]!);
  await app.switchToEdit();
  return {
    ...app,
    signOut,
    saveLine: app.column.getByRole('status'),
    // A 503 stands for a site that fails for now: the tests call the returned function to end it
    // and then expect the change to be saved. The test at the end uses 422 for a real refusal.
    fail: ({ method, path }: { method: string; path: string }) =>
      app.site.disturb({ method, path, answer: { status: 503 } }),
  };
}

test('text that is refused because a colleague has locked the page is not promised to be saved later, and can be copied after the page was closed', async () => {
  const { site, saveLine, typeAfter, goTo, copied, expectError } = await openForWriting();
  // The hold must be in place before the typing, and the request must have arrived before the page
  // is locked. Otherwise the lock could reach the editor first and the text would never be sent.
  const held = await site.hold(sendUpdate);
  await typeAfter(WIND, 'x');
  await held.arrived();
  await site.tables.document_pages.patch(pages.opening, { settings: JSON.stringify({ locked: true }) });
  await expectNotice('沒有存起來', () => held.release());
  await expectError('Failed to save an update');
  await expect.element(saveLine).toHaveTextContent(/沒有存起來.*請先複製/);
  // The refused text exists only in this window, so closing must be held. After the text was
  // copied from the toast, the last line expects the window to be free again.
  expect(holdsUnload()).toBe(true);

  await goTo('notes');
  await lossToast().getByRole('button', { name: '複製內文' }).click();
  expect(copied).toEqual([expect.stringContaining(`\n${WIND}x`)]);
  await expectError('The site refused a change');
  await expect.poll(holdsUnload).toBe(false);
});

test('if the person loses access to a page while they type, the text can be copied', async () => {
  const { site, typeAfter, copied, expectError } = await openForWriting('plants');
  const [firstLine] = await site.services.pages.lines(pages.plants);
  const held = await site.hold(sendUpdate);
  await typeAfter(firstLine!, 'x');
  await held.arrived();
  // An empty list takes the page away from everyone it was shared with. The test waits for the
  // not-found view before the release, so the refusal arrives when the editor has already gone.
  await site.services.pages.share(pages.plants, []);
  await expect.element(screen.getByTestId('page-not-found')).toBeVisible();
  await held.release();

  await lossToast().getByRole('button', { name: '複製內文' }).click();
  expect(copied).toEqual([expect.stringContaining(`${firstLine}x`)]);
  await expectError('Failed to save an update');
  await expectError('The site refused a change');
});

test("a refused title is reported with the site's reason, while the page is open and when it closes", async () => {
  const { saveLine, titleBox, goTo, copied, expectError } = await openForWriting();
  // One character more than the 255 that the site allows. The short title afterwards clears the
  // message, and the long one is then filled in again so that the page closes with a refused
  // title.
  const tooLong = '長'.repeat(256);
  await titleBox.fill(tooLong);
  await expect.element(saveLine).toHaveTextContent('標題沒有存起來：標題最多 255 個字。');
  await titleBox.fill('短');
  await expect.element(saveLine).not.toBeInTheDocument();

  await titleBox.fill(tooLong);
  await goTo('notes');
  await expect.element(lossToast()).toHaveTextContent('標題最多 255 個字。');
  await lossToast().getByRole('button', { name: '複製標題' }).click();
  expect(copied).toEqual([tooLong]);
  await expectError('Failed to rename the page');
  await expectError('The site refused a change that was sent later');
});

test('a restore is refused while the title is unsaved', async () => {
  const { site, titleBox, fail, expectError } = await openForWriting();
  // Only the request that saves the title fails, so the restore is stopped by the unsaved title
  // and not by an error of its own.
  const mend = await fail(update);
  await titleBox.fill('新的標題');
  await chooseInMenu('版本紀錄');
  await screen.getByTestId('history-row').last().click();
  await button('還原成這個版本').click();
  await expect.element(screen.getByTestId('history-error')).toHaveTextContent('目前的標題還沒存起來');
  await expectError('Failed to rename the page');

  await mend();
  // Lets the time for another attempt pass. The title is saved without further typing once the
  // site answers again.
  await passTime(10_000);
  await expect.poll(() => site.tables.document_pages.get(pages.opening)).toMatchObject({ title: '新的標題' });
});

test('a confirmed delete continues if another page is opened while the last changes are being saved', async () => {
  const { site, titleBox, typeAfter, goTo } = await openForWriting();
  const held = await site.hold(sendUpdate);
  await typeAfter(WIND, 'x');
  await chooseInMenu('刪除頁面');
  await button('刪除').click();
  // The delete is confirmed but has to wait for the held update. Leaving now unmounts the page in
  // the middle of that wait.
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await held.release();

  await expect
    .poll(() => site.tables.document_pages.get(pages.opening))
    .toMatchObject({ deleted_at: expect.any(String) });
  // The typed 'x' is in the cached copy of the deleted page, which shows that the last change was
  // saved and not dropped. The checks after it expect a single delete request, and that the person
  // stays on the notes.
  expect(await site.services.pages.cachedLines(pages.opening)).toContain(`${WIND}x`);
  await expect.poll(() => site.askedFor(pageEndpoints.delete)).toHaveLength(1);
  await expect.element(titleBox).toHaveValue('我的筆記');
});

test('a delete that cannot continue because of unsaved changes is reported, even if its page was left', async () => {
  const { site, titleBox, typeAfter, goTo, fail } = await openForWriting();
  const held = await site.hold(sendUpdate);
  // With the update held and the saving of the content failing, the last changes cannot be stored.
  // The delete must then not be sent at all, which the empty list of requests below confirms.
  const mend = await fail(pageEndpoints.saveContent);
  await typeAfter(WIND, 'x');
  await chooseInMenu('刪除頁面');
  await button('刪除').click();
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await held.release();

  await expect.element(screen.getByRole('listitem').filter({ hasText: '操作沒有完成' })).toBeVisible();
  expect(await site.askedFor(pageEndpoints.delete)).toEqual([]);
  await mend();
  await passTime(10_000);
  await expect.poll(holdsUnload).toBe(false);
});

test('closing the window just after a title was typed only asks if the site cannot be reached', async () => {
  const { titleBox } = await openForWriting();
  await titleBox.fill('新的標題');
  // The title has not been given time to be saved, yet a reachable site raises no question.
  // Nothing but the connection changes before the second check, so that alone turns the answer
  // from false to true.
  expect(holdsUnload()).toBe(false);
  setOnline(false);
  expect(holdsUnload()).toBe(true);
});

test('a sign-out asks first while an open or closed page has unsaved changes', async () => {
  const { site, titleBox, typeAfter, goTo, asked, signOut } = await openForWriting();
  const held = await site.hold(sendUpdate);
  // Removes the question when answering it with false. Otherwise the next call would find the old
  // question and pass without a new one.
  async function signOutAndStay() {
    await button('登出').click();
    await expect.poll(() => asked[0]?.question).toBe(SIGN_OUT_WITH_UNSENT_EDITS);
    asked.pop()!.answer(false);
  }
  await typeAfter(WIND, 'x');
  await signOutAndStay();
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await signOutAndStay();

  // Once the held update went through, nothing is unsaved. The next sign-out must reach the mock
  // at once, and `asked` must stay empty.
  await held.release();
  await expect.poll(holdsUnload).toBe(false);
  expect(signOut).not.toHaveBeenCalled();
  await button('登出').click();
  await expect.poll(() => signOut).toHaveBeenCalledOnce();
  expect(asked).toEqual([]);
});

test('a rewrite from outside that a lock has held back is saved when the page is unlocked and edited', async () => {
  const { site, column, switchToEdit, typeAfter, goTo, lines } = await openDocuments(DocumentApp, {
    open: 'opening',
  });
  await expect.element(column).toHaveTextContent(WIND);
  // The rewrite is followed at once by the lock, so the editor may not save it. The column still
  // shows the old line after the page was left and opened again, although the site already has
  // '改寫'.
  await site.services.pages.rewrite(pages.opening, ['改寫']);
  await site.tables.document_pages.patch(pages.opening, { settings: JSON.stringify({ locked: true }) });
  await expect.element(button('已鎖定')).toBeVisible();
  await goTo('notes');
  await expect.element(column).toHaveTextContent('我的筆記');
  await goTo('opening');
  await expect.element(column).toHaveTextContent(WIND);
  await site.tables.document_pages.patch(pages.opening, { settings: '{}' });
  await switchToEdit();
  await typeAfter(WIND, 'x');
  // Both survive: the rewrite as the first line, and the old line with the typed 'x' after it. The
  // cached copy must agree with what the editor shows.
  await expect.poll(lines).toEqual(['改寫', `${WIND}x`]);
  await expect.poll(() => site.services.pages.cachedLines(pages.opening)).toEqual(['改寫', `${WIND}x`]);
});

test.each([
  ['移動文件', update, '移動失敗，請再試一次。'],
  ['鎖定頁面', pageEndpoints.toggleLock, '無法變更鎖定'],
])('%s is reported if the site refuses it after the page was left', async (row, sent, reason) => {
  const { site, titleBox, goTo } = await openForWriting();
  const { method, path } = sent;
  // The answer is set first and the hold second, so the request waits and gets its 422 only after
  // the person has moved to the notes.
  await site.disturb({ method, path, answer: { status: 422 } });
  const held = await site.hold(sent);
  await chooseInMenu(row);
  // Moving needs a target chosen in a dialog, while the lock is sent straight from the menu.
  if (row === '移動文件') {
    await screen.getByRole('dialog').getByText('我的筆記').last().click();
    await button('移動').click();
  }
  await held.arrived();
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await held.release();
  // The person is on another page by now, so the toast has to name the page that the action was
  // for.
  await expect
    .element(screen.getByRole('listitem').filter({ hasText: '對「開店與關店」的操作沒有完成' }))
    .toHaveTextContent(reason);
});
