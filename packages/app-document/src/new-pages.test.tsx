/*
 * Runs the document app in a browser against a test site, and checks that words typed into a new
 * page survive slow, lost and refused requests. Most tests open a seeded page, then hold or
 * disturb the create request before they write, because the request may leave as soon as the page
 * is asked for. They then act as a person would, let the site answer, and compare both the screen
 * and the site's tables. `made` lists the new pages with their lines, so a page created twice
 * shows up as a second entry.
 */
import {
  editorLoader,
  EditorLoaderContext,
  type EditorParts,
} from '@velmora/app-shared/editor/editor-loader';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createKeptLoad } from '@velmora/editor/content-editor/build/kept-load';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { CHANGES_NOT_SENT } from '@velmora/hooks/document/actions/send-unsaved-changes';
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { button, chooseInMenu, expectNotice } from '@velmora/test-kit/document/page-controls';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { endComposing } from '@velmora/test-kit/input-method';
import { setOnline } from '@velmora/test-kit/set-online';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { describe, expect, onTestFinished, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import DocumentApp from './document-app';

const { method, path: createPath } = pageEndpoints.create;

/** Opens a page for writing. `made` returns the title and the lines of each page that was created since. */
async function openForWriting() {
  const app = await openDocuments(DocumentApp, { open: 'opening' });
  const { site, column, body } = app;
  await expect.element(column).toHaveTextContent('海風大');
  // The ids are noted before the test acts, so `made` leaves out the seeded pages. For a page
  // titled `Plan` with one written line it gives `['Plan', 'First words', '']`, where the last
  // entry is the empty line at the end.
  const before = (await site.tables.document_pages.all()).map(({ id }) => id);
  const made = async () => {
    const rows = (await site.tables.document_pages.all()).filter(({ id }) => !before.includes(id));
    return Promise.all(rows.map(async ({ id, title }) => [title, ...(await site.services.pages.lines(id))]));
  };
  return {
    ...app,
    made,
    async startWriting() {
      // The keys follow the click at once, with no wait for the body. The title must therefore
      // have the focus already, and Enter must lead from it into the text.
      await button('新增文件').click();
      await userEvent.keyboard('Plan{Enter}First words');
      await expect.poll(body).not.toBeNull();
    },
  };
}

describe('words typed below the title before the editor has loaded', () => {
  async function typeWhileLoading() {
    // The calls for the editor stay unanswered until the test answers them, so the typing below
    // happens while there is no editor.
    const loads = handCalls<[], EditorParts>();
    const loader = createKeptLoad(loads);
    const app = await openDocuments(() => (
      <EditorLoaderContext value={loader}>
        <DocumentApp />
      </EditorLoaderContext>
    ));
    await button('新增文件').click();
    await userEvent.keyboard('Plan{Enter}First{Enter}words');
    // Without this wait `loads.calls` could still be empty, and `load` would have nothing to
    // answer.
    await expect.poll(() => loads.calls.length).toBeGreaterThan(0);
    return {
      ...app,
      async load() {
        // The real editor parts are handed to the waiting calls, so from here on the page works
        // with the true editor.
        const parts = await editorLoader.load();
        for (const each of loads.calls) await each.answer(parts);
      },
    };
  }

  test('stand in the page, also if the person goes on elsewhere on it, and 鎖定頁面 does not shut them out', async () => {
    const { lines, load, titleBox, site } = await typeWhileLoading();
    // Locking is met with a notice here, since the typed words have not been sent yet. The page
    // stays open for writing.
    await expectNotice(CHANGES_NOT_SENT, () => chooseInMenu('鎖定頁面'));
    await userEvent.keyboard('{Escape}');
    // The caret is put into the title before the editor arrives. The `!` typed after `load` must
    // land there and give `Plan!`, so the arriving editor must not take the focus.
    await titleBox.click();
    await load();
    await expect.poll(lines).toEqual(['First', 'words', '']);
    await userEvent.keyboard('{End}!');
    await expect.element(titleBox).toHaveValue('Plan!');
    const { id } = (await site.tables.document_pages.all()).find(({ title }) => title?.startsWith('Plan'))!;
    await expect.poll(() => site.services.pages.cachedLines(id)).toEqual(['First', 'words', '']);
  });

  test('get another line above them if the person returns to the title and presses Enter in it', async () => {
    const { lines, load, titleBox } = await typeWhileLoading();
    // Shift and Tab lead back to the title `Plan`. Home and two steps to the right put the caret
    // after `Pl`, so Enter moves `an` to a line of its own above `First`. `New ` is then typed in
    // front of it, which gives `New an`.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Home}{ArrowRight}{ArrowRight}{Enter}New ');
    await load();
    await expect.poll(lines).toEqual(['New an', 'First', 'words', '']);
    // The caret must keep its place when the editor takes over. It stood after `New `, so the `!`
    // gives `New !an`.
    await userEvent.keyboard('!');
    await expect.poll(lines).toEqual(['New !an', 'First', 'words', '']);
    await expect.element(titleBox).toHaveValue('Pl');
  });

  test('are offered for copying if the page closes before that', async () => {
    const { goTo, load } = await typeWhileLoading();
    await button('more').click();
    await userEvent.keyboard('{Escape}');
    await goTo('notes');
    await expect.element(button('複製內容')).toBeVisible();
    await load();
  });
});

test('a person who leaves a new page before the site has created it stays where they are, and their words are saved', async () => {
  const { site, startWriting, made, goTo, heading, titleBox, lines, path, router } = await openForWriting();
  const held = await site.hold(pageEndpoints.create);
  await startWriting();
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  // The creation ends while the person is on another page. It must save the words, but must not
  // take the person back to the new page, which the title check below shows.
  await held.release();
  await expect.poll(made).toEqual([['Plan', 'First words', '']]);
  await expect.element(titleBox).toHaveValue('我的筆記');
  const { id } = (await site.tables.document_pages.all()).find(({ title }) => title === 'Plan')!;
  await expect.poll(() => site.services.pages.cachedLines(id)).toContain('First words');

  await router.navigate(-1);
  await expect.element(titleBox).toHaveValue('Plan');
  await expect.poll(lines).toEqual(['First words', '']);
  // The history entry was made before the site had given the page an id. Going back must lead to
  // an address without the early id.
  expect(path()).not.toContain('early');
  await expect.element(heading).not.toBeInTheDocument();
});

// A row holds the menu item, the label of the button that confirms it, and the fields that the
// page's row must have in the end. Locking asks for no confirmation, so its label is null.
test.each([
  ['鎖定頁面', null, { settings: expect.stringContaining('"locked":true') }],
  ['封存頁面', '封存', { archived_at: expect.any(String) }],
  ['刪除頁面', '刪除', { deleted_at: expect.any(String) }],
])(
  '%s on a new page takes effect once the site has created it and has its words',
  async (row, confirm, done) => {
    const { site, startWriting, made } = await openForWriting();
    const held = await site.hold(pageEndpoints.create);
    await startWriting();
    await chooseInMenu(row);
    if (confirm) await button(confirm).click();
    // The request must have reached the site before it is released, so the action is certain to be
    // chosen while the page does not exist there.
    await held.arrived();
    await held.release();
    const newPage = async () =>
      (await site.tables.document_pages.all()).find(({ title }) => title === 'Plan');
    await expect.poll(newPage).toMatchObject(done);
    // This reads once and does not poll. The action has to wait for the words, so they must be
    // there as soon as its field is set.
    expect(await made()).toEqual([['Plan', 'First words', '']]);
  },
);

test('a person who returns to a new page before the site has created it sees their words and goes on', async () => {
  const { site, startWriting, made, goTo, titleBox, lines, column, router } = await openForWriting();
  const held = await site.hold(pageEndpoints.create);
  await startWriting();
  await goTo('notes');
  await expect.element(titleBox).toHaveValue('我的筆記');
  await router.navigate(-1);
  await expect.element(titleBox).toHaveValue('Plan');
  await expect.poll(lines).toEqual(['First words', '']);
  await column.getByText('First words').click();
  // The second part is typed while the creation is still held. Both parts must reach the site as
  // one line, and the answer must not reset what the screen shows.
  await userEvent.keyboard('{End}, and more');
  await held.release();
  await expect.poll(made).toEqual([['Plan', 'First words, and more', '']]);
  expect(lines()).toEqual(['First words, and more', '']);
});

test('a page that is made without a connection is created once when the connection is back', async () => {
  const { startWriting, made, lines } = await openForWriting();
  setOnline(false);
  await startWriting();
  expect(lines()[0]).toBe('First words');
  await passTime(10_000);
  setOnline(true);
  // Writing goes on as the connection returns. The one page must hold both the words from the time
  // without a connection and the `!` typed after it.
  await userEvent.keyboard('!');
  await expect.poll(made).toEqual([['Plan', 'First words!', '']]);
});

test('a page is created once if the response is lost', async () => {
  const { site, startWriting, made } = await openForWriting();
  // The row is made, but the program does not hear of it. A plain second request would make a
  // second page, which `made` would show.
  await site.disturb({ method, path: createPath, loseResponse: true, times: 1 });
  await startWriting();
  // This does not use `passTime`. On a busy computer, the time to look for the page would end before its row has
  // synced.
  await expect.poll(made).toEqual([['Plan', 'First words', '']]);
});

test('a page whose response is lost after the person has gone to another app is created once', async () => {
  const { site, router, made, startWriting } = await openForWriting();
  await site.disturb({ method, path: createPath, loseResponse: true, times: 1 });
  const held = await site.hold(pageEndpoints.create);
  await startWriting();
  // The order matters: the request reaches the site, the person leaves the app, and then the
  // response is lost. The creation has to be settled while the documents are not on the screen.
  await held.arrived();
  await router.navigate('/conversation');
  await held.release();
  await expect.poll(made).not.toEqual([]);
  // A first row is not enough to count, because a repeated request could still add another. The
  // count is taken once closing the tab would lose no more work.
  await expect.poll(() => pageUnsavedWork.isLostBy('close')).toBe(false);
  expect(await made()).toHaveLength(1);
});

test.each([
  ['without a connection', { cut: true }],
  ['in which the site is away', { answer: { status: 503 } }],
])('a page that is made in a short gap %s is created as soon as the gap is over', async (_, gap) => {
  const { site, startWriting, made } = await openForWriting();
  // This disturbance has no `times`, so it lasts until `mend` is called. It also names no method
  // or path, unlike those for the create request.
  const mend = await site.disturb(gap);
  await startWriting();
  await passTime(600);
  await mend();
  await passTimeUntil(async () => (await made()).length === 1);
  // If the request had been sent during the gap, the program would look for its result first, which takes long.
  expect(await site.askedFor(pageEndpoints.create)).toHaveLength(1);
});

test('a child below a page that the site has not created yet is created once if its response is lost', async () => {
  const { site, made, titleBox } = await openForWriting();
  const held = await site.hold(pageEndpoints.create);
  await button('新增文件').click();
  // `/page` opens the choice of a new child page in the text. After Enter the focus is in the
  // title of the child, so `memo` becomes its title.
  await userEvent.keyboard('Plan{Enter}/page');
  await expect.element(screen.getByText('新的頁面')).toBeVisible();
  await userEvent.keyboard('{Enter}memo');
  await expect.element(titleBox).toHaveValue('memo');
  await held.arrived();
  // The disturbance is set after the request for `Plan` has arrived, so that the one lost response
  // is that of the child.
  await site.disturb({ method, path: createPath, loseResponse: true, times: 1 });
  await held.release();
  await expect.poll(async () => (await made()).map(([title]) => title)).toEqual(['Plan', 'memo']);
});

test('a copy of an archived child is created once if the response is lost, and its parent gets the link to it', async () => {
  const { site, made, goTo, heading, lines } = await openForWriting();
  await site.tables.document_pages.patch(pages.reading, { archived_at: await site.time() });
  await goTo('reading');
  await expect.element(heading).toHaveTextContent('想讀的書');
  // These names hide the outer `method` and `path`, so the response that is lost here is that of
  // the duplicate request.
  const { method, path } = pageEndpoints.duplicate;
  await site.disturb({ method, path, loseResponse: true, times: 1 });
  await chooseInMenu('複製頁面');
  await button('複製').click();
  await expect.element(heading).toHaveTextContent('想讀的書（副本）');
  expect(await made()).toHaveLength(1);
  await goTo('notes');
  await expect.poll(lines).toContain('想讀的書（副本）');
});

test('複製連結 of a page that the site has not created yet copies its address once it has one', async () => {
  const { site, startWriting, copied, path } = await openForWriting();
  const held = await site.hold(pageEndpoints.create);
  await startWriting();
  await chooseInMenu('複製連結');
  await button('分享與權限').click();
  await button('複製連結').click();
  // Both copy actions were asked for while the page had no address from the site. Nothing may be
  // copied yet, since a link with an early id would lead nowhere for others.
  expect(copied).toEqual([]);
  await held.release();
  await expect.poll(() => copied).toHaveLength(2);
  // A path such as `/document/abc` splits into an empty string, `document` and `abc`, so the id is
  // at index 2.
  const id = path().split('/')[2];
  expect(copied).toEqual([expect.stringMatching(`/document/${id}$`), expect.stringMatching(`/${id}$`)]);
});

test('a page whose creation takes long says that nothing is saved yet, until it is', async () => {
  const { site, startWriting, column, lines } = await openForWriting();
  const held = await site.hold(pageEndpoints.create);
  await startWriting();
  const saveLine = column.getByRole('status');
  await expect.element(saveLine).not.toBeInTheDocument();
  // The line is absent right after the typing and present after five seconds with the request
  // still held. A creation that is quick enough passes without it.
  await passTime(5000);
  await expect.element(saveLine).toHaveTextContent('還沒存起來');
  await held.release();
  await expect.element(saveLine).not.toBeInTheDocument();
  expect(lines()).toEqual(['First words', '']);
});

test('the words of a page that was never created are offered under its typed title', async () => {
  const { site, startWriting, goTo, expectError } = await openForWriting();
  // Without `times` the refusal holds for the whole test, so the title `Plan` is known on the
  // device alone and the message must take it from there.
  await site.disturb({ method, path: createPath, answer: { status: 403 } });
  await startWriting();
  await expect.element(screen.getByRole('status').getByText('這個頁面還沒有建立')).toBeVisible();
  await goTo('notes');
  await expect.element(screen.getByText('「Plan」的內文有修改沒有存起來')).toBeVisible();
  await expectError('the page could not be created');
  await expectError('Failed to rename the page');
  await expectError('The site refused a change');
});

test('a page that the site refuses to create keeps its words, and can be tried again', async () => {
  const { site, startWriting, made, titleBox, lines, expectError } = await openForWriting();
  const mend = await site.disturb({ method, path: createPath, answer: { status: 422 } });
  await startWriting();
  await expect.element(screen.getByRole('status').getByText('這個頁面還沒有建立')).toBeVisible();
  await expectError('the page could not be created');
  await expectError('Failed to rename the page');
  // There is no page on the site to delete. The attempt must end in a notice and leave the words
  // in place, because the retry below still needs them.
  await chooseInMenu('刪除頁面');
  await expectNotice('無法刪除頁面，請再試一次。', () => button('刪除').click());
  await mend();
  await button('再試一次').click();
  await expect.poll(made).toEqual([['Plan', 'First words', '']]);
  await expect.element(titleBox).toHaveValue('Plan');
  expect(lines()).toEqual(['First words', '']);
});

/** Asks for the child page "memo" below 關店. The site makes it once `held` is released. */
async function openNewChild() {
  const opened = await openForWriting();
  await opened.switchToEdit();
  await opened.column.getByText('關店', { exact: true }).click();
  await userEvent.keyboard('{End}{Enter}/page');
  await expect.element(screen.getByText('新的頁面')).toBeVisible();
  // The hold is set before Enter picks the menu item, since that key press starts the creation.
  const held = await opened.site.hold(pageEndpoints.create);
  await userEvent.keyboard('{Enter}memo');
  await expect.element(opened.titleBox).toHaveValue('memo');
  return { ...opened, held };
}

test('新的頁面 opens the child at once, and adds the link to it where the caret was', async () => {
  const { held, made, goTo, lines } = await openNewChild();
  await held.release();
  await expect.poll(made).toEqual([['memo']]);
  await goTo('opening');
  // 關店 is the line at index 2 of the parent, so the link must be at index 3, directly below the
  // line where it was asked for.
  await expect.poll(() => lines().slice(2, 4)).toEqual(['關店', 'memo']);
});

test('the link to a new child stands where it was asked for, also if the person writes elsewhere in the parent by then', async () => {
  const { held, column, made, goTo, lines } = await openNewChild();
  await goTo('opening');
  await column.getByText('關店', { exact: true }).click();
  // The person is back in the parent, at the line above the place of the link, while the child is
  // still held. The place must be kept apart from the caret.
  await userEvent.keyboard('{End} at 9');
  await held.release();
  await expect.poll(made).toEqual([['memo']]);
  await expect.poll(() => lines().slice(2, 4)).toEqual(['關店 at 9', 'memo']);
  // The caret must stay in its line when the link is inserted below. `pm` then continues ` at 9`
  // and does not end up beside the link.
  await userEvent.keyboard('pm');
  expect(lines().slice(2, 4)).toEqual(['關店 at 9pm', 'memo']);
});

test.each([
  ['the place of the last press', '關店', 2],
  ['the end of the text', null, 4],
])('after 切換編輯模式, the person writes at %s', async (_, pressed, line) => {
  const { column, lines } = await openForWriting();
  if (pressed) await column.getByText(pressed, { exact: true }).click();
  const before = lines();
  await button('切換編輯模式').click();
  await userEvent.keyboard('{End}memo at 3');
  // `with` returns a copy of the lines with one replaced, so the check also proves that the others
  // are unchanged. With no press, the text is expected at index 4, the last line.
  await expect.poll(lines).toEqual(before.with(line, `${before[line]}memo at 3`));
  await expect.element(button('切換檢視模式')).toBeVisible();
});

test('after 切換編輯模式 in a long page, the person writes at the end of a line that they see', async () => {
  const { column, lines, switchToEdit } = await openForWriting();
  // The size is put back even if the test fails, so that later tests do not run in the small
  // window.
  onTestFinished(() => screen.viewport(1280, 800));
  await switchToEdit();
  await column.getByText('關店', { exact: true }).click();
  await userEvent.keyboard('{End}');
  for (let at = 0; at < 14; at++) {
    await userEvent.keyboard('{Enter}');
    await endComposing(`${at}：${'兩個各 45 × 45，位置再和師傅確認。'.repeat(2)}`);
  }
  // This also changes the scale of the test's frame, so that something else lies under a resting pointer.
  await screen.viewport(1280, 500);
  await button('切換檢視模式').click();
  // The caret was last at the end of the long text. Scrolling to the top takes that place out of
  // view, so going back to it would not pass for a line that the person sees.
  scrollableAncestor(await column.findElement())!.scrollTo(0, 0);
  await button('切換編輯模式').click();
  await userEvent.keyboard('memo');
  // A single match means that `memo` went into one line, and the pattern requires it right after
  // the full stop at that line's end.
  await expect
    .poll(() => lines().filter((line) => line.includes('memo')))
    .toEqual([expect.stringMatching(/。memo$/)]);
});
