/*
 * Runs the documents app in a real browser against a test site and checks that what a person
 * writes, pastes, moves or deletes ends up both on the screen and in the site's data. Tests
 * usually open a seeded page through one helper that waits for its text and switches to editing,
 * then press real keys. They hold or disturb single requests to fix the moment at which a save, a
 * read or a permission change happens. The editor's own lines are then compared with the lines or
 * rows the site has stored. Because the site answers later than the screen changes, its side is
 * mostly polled, while the effect of a key is often read at once.
 */
import type { Editor } from '@tiptap/core';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { PAGE_NOT_FOUND } from '@velmora/core/document/page-address';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { readPageUpdates, sendPageUpdate } from '@velmora/core/document/page-requests';
import { earlyIds } from '@velmora/core/http/early-ids';
import {
  BODY_READ_FAILED,
  BODY_READ_REFUSED,
  BODY_UNDRAWABLE,
  PAGE_SAVE_FAILED,
} from '@velmora/hooks/document/body/save-failure-words';
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { CHANGES_NOT_SENT } from '@velmora/hooks/document/actions/send-unsaved-changes';
import { registerLayer } from '@velmora/core/web/keyboard/page-keys';
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { button, chooseInMenu, expectNotice } from '@velmora/test-kit/document/page-controls';
import { caretBefore, selectWords } from '@velmora/test-kit/editor/body-outline';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import * as Y from 'yjs';
import DocumentApp from '../document-app';

/**
 * These must equal the seeded text exactly. They are what a test waits for, where it puts the
 * caret, and half of its expected result: WATER and FERNS together are the whole body of the
 * plants page, so `[WATER, FERNS]` also proves that no other line was added.
 */
const WATER = '新種的灌木頭一個月每天清晨澆水。';
const FERNS = '蕨類放在北側的牆邊，避開午後的太陽。';
const IDEA = '二樓靠窗的位置可以辦小型讀書會。';
const TILES = '舊鋪面已經拆除完畢。';
const SWITCH_MODE = '{Control>}{Shift>}E{/Shift}{/Control}';

/**
 * It waits for the page's own sentence before it switches to editing, so that no key is pressed
 * while the body is still loading. `row` falls back to the page that was opened, which lets tests
 * hand it to `expect.poll` as it is. Another id reads another page, such as a child.
 */
async function openForWriting(open: 'plants' | 'notes' | 'summary') {
  const app = await openDocuments(DocumentApp, { open });
  await expect.element(app.column).toHaveTextContent({ plants: WATER, notes: IDEA, summary: TILES }[open]);
  await app.switchToEdit();
  return { ...app, row: (id: string = pages[open]) => app.site.tables.document_pages.get(id) };
}

describe('writing text', () => {
  test('text typed directly before the page is left is saved, and is shown once when it opens again', async () => {
    const { site, titleBox, lines, typeAfter, goTo, row } = await openForWriting('plants');
    await expectAccessible();
    await titleBox.fill('植栽');
    // Nothing is awaited between this typing and leaving the page, so the title and the text may
    // both still be unsaved when the editor goes away. The exact comparison after the return would
    // also fail if `abc` were added a second time.
    await typeAfter(WATER, 'abc');
    await goTo('notes');
    await expect.element(titleBox).toHaveValue('我的筆記');

    await expect.poll(() => site.services.pages.cachedLines(pages.plants)).toEqual([`${WATER}abc`, FERNS]);
    await expect.poll(row).toMatchObject({ title: '植栽' });
    await goTo('plants');
    await expect.element(titleBox).toHaveValue('植栽');
    await expect.poll(lines).toEqual([`${WATER}abc`, FERNS]);
  });

  test('Escape does not take the focus from the text if there is nothing to close', async () => {
    const { typeAfter, lines } = await openForWriting('plants');
    // The keys after Escape go to whatever has the focus then. ` cup` can only reach the line if
    // the focus stayed in the text.
    await typeAfter(WATER, '1/2{Escape} cup');
    expect(lines()).toEqual([`${WATER}1/2 cup`, FERNS]);
  });

  test('after a step back, the caret is where the person was writing', async () => {
    const { titleBox, typeAfter, goTo, router, lines } = await openForWriting('plants');
    // The arrow leaves the caret between `a` and `b`. An `x` typed after the return therefore
    // gives `axb`; a caret at the end of the line would give `abx`.
    await typeAfter(WATER, 'ab{ArrowLeft}');
    await goTo('notes');
    await expect.element(titleBox).toHaveValue('我的筆記');
    await router.navigate(-1);
    await expect.poll(() => document.activeElement?.classList.contains('tiptap')).toBe(true);
    await userEvent.keyboard('x');
    expect(lines()).toEqual([`${WATER}axb`, FERNS]);
  });

  test('what is typed right after a step back, before the text is read, stands where the person was writing', async () => {
    const { site, titleBox, typeAfter, goTo, router, lines } = await openForWriting('plants');
    await typeAfter(WATER, 'ab{ArrowLeft}');
    await goTo('notes');
    await expect.element(titleBox).toHaveValue('我的筆記');
    // The hold starts before the step back, so the keys below are pressed while the body cannot be
    // read yet.
    const held = await site.hold({}, { times: 10_000 });
    await router.navigate(-1);
    await userEvent.keyboard('memo at{Enter}3');
    // The composition starts before the body is there and ends after it, so it has to survive the
    // moment when the real text appears. With the caret between `a` and `b`, `memo at`, Enter, `3`
    // and `會` split the line into `amemo at` and `3會b`.
    await compose('ㄏㄨㄟˋ');
    await held.release();
    await endComposing('會');
    await expect.poll(lines).toEqual([`${WATER}amemo at`, '3會b', FERNS]);
    // One more letter shows where the caret ended up: behind the composed character and before the
    // old `b`.
    await userEvent.keyboard('x');
    expect(lines()).toEqual([`${WATER}amemo at`, '3會xb', FERNS]);
  });

  test('after a step back from another app, a page opens for reading, and typing changes nothing', async () => {
    const { site, typeAfter, router, heading, lines, services } = await openForWriting('plants');
    await typeAfter(WATER, 'ab');
    await router.navigate('/board');
    // No lines means that the editor is gone. Without this wait, the step back could start while
    // the page is still mounted.
    await expect.poll(lines).toEqual([]);
    const held = await site.hold(pageEndpoints.readUpdates);
    await router.navigate(-1);
    // The heading is shown for reading, where editing would show the title box. The keys are
    // pressed while the read is held, so the unchanged lines afterwards prove that they were not
    // kept and added later.
    await expect.element(heading).toBeVisible();
    await userEvent.keyboard('memo');
    await held.release();
    await expect.poll(lines).toEqual([`${WATER}ab`, FERNS]);
    expect(services.toasts.getState().messages).toEqual([]);
  });

  test('a click beside the text puts the caret at that end of its line', async () => {
    const { column, lines } = await openForWriting('plants');
    const line = await column.getByText(FERNS).findElement();
    const { left, right, top, height } = line.getBoundingClientRect();
    for (const [x, letter] of [
      [left - 40, 'a'],
      [right + 6, 'b'],
    ] as const) {
      // The click goes to the document body at window coordinates, because the points lie outside
      // the line's own box: 40 pixels before its left edge and 6 after its right one. `force`
      // leaves out the checks that normally come before a click on an element.
      await page.elementLocator(document.body).click({ position: { x, y: top + height / 2 }, force: true });
      await userEvent.keyboard(letter);
    }
    await expect.poll(lines).toEqual([WATER, `a${FERNS}b`]);
  });

  test('a failed save is shown under the title, and succeeds later even if another page was opened', async () => {
    const { site, column, titleBox, typeAfter, goTo, expectError } = await openForWriting('plants');
    // Sixty more lines make the page long enough to scroll. Once the last one is in view, the
    // message must still be completely visible, which it would not be if it scrolled away with the
    // title.
    const more = Array.from({ length: 60 }, (_, day) => `第 ${day} 天`);
    await site.services.pages.append(pages.plants, more);
    // No number of times is given, so saves keep failing until `mend` is called. That happens only
    // after another page is open, so the save that succeeds in the end belongs to a page that is
    // no longer shown.
    const mend = await site.disturb({
      method: 'POST',
      path: pageEndpoints.sendUpdate.path,
      answer: { status: 503 },
    });
    await typeAfter(WATER, 'x');
    await expectError('Failed to save an update');
    await expect.element(column.getByRole('status')).toHaveTextContent(PAGE_SAVE_FAILED);
    await expect.element(column).toHaveTextContent('第 59 天');
    (await column.getByText('第 59 天').findElement()).scrollIntoView();
    await expect.element(column.getByRole('status')).toBeInViewport({ ratio: 1 });

    await goTo('notes');
    await expect.element(titleBox).toHaveValue('我的筆記');
    // The message belongs to the page whose save failed and must not follow the person to the next
    // one.
    expect(column.getByRole('status').query()).toBeNull();
    await mend();
    await expect.poll(() => site.services.pages.lines(pages.plants)).toEqual([`${WATER}x`, FERNS, ...more]);
  });

  // The last column is the computed `content` of `::before` on the first block. A computed style
  // returns strings with their quotation marks, so these are part of the expected value, as in
  // `"讀取中…"`.
  test.each([
    [503, BODY_READ_FAILED, '"讀取中…"'],
    [422, BODY_READ_REFUSED, '""'],
  ])(
    'a page whose body cannot be read (%i) says so, and does not look empty',
    async (status, words, inBody) => {
      const { site, column, body, goTo, router } = await openForWriting('notes');
      // No update of this page exists yet, so its body is read from the site, not from the device.
      const id = await site.services.pages.make({ personId: 'lin', title: '草稿', content: ['原文'] });
      // The page may have been created in this window some time ago.
      await earlyIds.create(earlyIds.take(), async () => id);
      // Only reads of this one page fail. The notes page stays readable, so the test can leave and
      // come back.
      const path = pageEndpoints.readUpdates.path.replace(':id', id);
      const mend = await site.disturb({ method: 'GET', path, answer: { status } });
      await router.navigate(`/document/${id}`);
      await expect.element(column.getByRole('status')).toHaveTextContent(words);
      const emptyLine = () => getComputedStyle(body()!.firstElementChild!, '::before').content;
      await expect.poll(() => body() && emptyLine()).toBe(inBody);

      await mend();
      await goTo('notes');
      await expect.element(column).toHaveTextContent(IDEA);
      // Opening the page again starts a new read. Both the text and the missing message are
      // checked, because the old message must not stay above a body that has loaded.
      await router.navigate(`/document/${id}`);
      await expect.element(column).toHaveTextContent('原文');
      expect(column.getByRole('status').query()).toBeNull();
    },
  );

  test('an unsaved title is saved before the page is locked', async () => {
    const { site, titleBox, row, expectError } = await openForWriting('notes');
    // A refused save is not repeated automatically, so only locking can have saved the title.
    await site.disturb({
      method: 'PATCH',
      path: pageEndpoints.update.path,
      answer: { status: 409 },
      times: 1,
    });
    await titleBox.fill('札記');
    // The error has to be seen before the page is locked. It shows that the single refusal has
    // been used up by the rename; otherwise the save that belongs to locking could be the one that
    // gets the 409.
    await expectError('Failed to rename the page');
    await expectNotice('已鎖定，禁止編輯', () => chooseInMenu('鎖定頁面'));
    expect(await row()).toMatchObject({ title: '札記' });
  });

  test("a colleague's blocks are shown at once, and a press below the body puts the caret at its end", async () => {
    const { site, column, lines } = await openForWriting('plants');
    await site.services.pages.append(pages.plants, ['記得修枝。']);
    await expect.element(column).toHaveTextContent('記得修枝。');

    // The position counts from the top left corner of the column, so this is 10 pixels above its
    // lower edge and below the last line of text. The caret should land at the end of the
    // colleague's new line, which `記得修枝。z` confirms.
    await column.click({ position: { x: 200, y: (await column.findElement()).clientHeight - 10 } });
    await expect.poll(() => document.activeElement?.classList.contains('tiptap')).toBe(true);
    await userEvent.keyboard('z');
    expect(lines().at(-1)).toContain('z');
    await expect.poll(() => site.services.pages.lines(pages.plants)).toEqual([WATER, FERNS, '記得修枝。z']);
  });
});

test('if a colleague changes the permissions, a person who may still edit can continue writing, and one without access no longer sees the page', async () => {
  const { site, body, lines, typeAfter } = await openForWriting('summary');
  await typeAfter(TILES, 'a');
  // The element is kept to be compared by identity later. A changed permission must not build a
  // new editor, since that could cost the person the caret and the undo steps.
  const drawn = body();
  const held = await site.hold(tokenEndpoints.issueForSync);
  await site.services.pages.share(pages.summary, [{ kind: 'user', id: 'lin', words: ['edit'] }]);
  // From here the app has asked for a new token and is waiting for it. `b` is typed in this gap
  // and must reach the site after the release; `c` shows that writing goes on normally afterwards.
  await held.arrived();
  await userEvent.keyboard('b');
  await held.release();
  await expect.poll(() => site.services.pages.lines(pages.summary)).toContain(`${TILES}ab`);
  await userEvent.keyboard('c');
  expect(lines()).toContain(`${TILES}abc`);
  expect(body()).toBe(drawn);

  // Text that is still on its way when the person loses the right would be refused.
  await expect.poll(() => site.services.pages.cachedLines(pages.summary)).toContain(`${TILES}abc`);
  await site.services.pages.share(pages.summary, []);
  await expect.poll(body).toBeNull();
});

test('a page that the editor cannot show says so, and typing in it changes nothing', async () => {
  const { http, column, goTo, body } = await openForWriting('plants');
  await goTo('notes');
  await expect.element(column).toHaveTextContent(IDEA);
  const odd = new Y.Doc();
  // Bare text stands directly at the top of the document, where the editor expects blocks. The
  // update itself is valid for Yjs, so it can be stored and read, but not shown.
  odd.getXmlFragment('default').insert(0, [new Y.XmlText('裸字')]);
  await sendPageUpdate(http, pages.plants, bytesToBase64(Y.encodeStateAsUpdate(odd)), undefined);
  const readLog = () => readPageUpdates(http, pages.plants);
  // The log is read after the odd update was sent, so any later difference could only come from
  // the editor or from the typing.
  const before = await readLog();

  await goTo('plants');
  await expect.element(column.getByRole('status')).toHaveTextContent(BODY_UNDRAWABLE);
  await userEvent.click(body()!);
  await userEvent.keyboard('abc');
  // The page is left before the logs are compared, because text that was typed just before is
  // saved even when its page closes. An edit that was taken by mistake would then have its chance
  // to show up.
  await goTo('notes');
  await expect.element(column).toHaveTextContent(IDEA);
  expect(await readLog()).toEqual(before);
});

test("after an editor has failed to draw a colleague's change, a new one shows it, and the person goes on writing", async () => {
  const { site, body, lines, typeAfter } = await openForWriting('plants');
  await typeAfter(WATER, 'ab{ArrowLeft}');
  const failed = body();
  const { view } = (failed as unknown as { editor: Editor }).editor;
  // Only the next drawing throws; after that the spy calls the real method again. The colleague's
  // new line triggers that drawing.
  vi.spyOn(view, 'updateState').mockImplementationOnce(() => {
    throw new Error('It cannot be drawn.');
  });
  await site.services.pages.append(pages.plants, ['記得修枝。']);
  // It waits for a different element that also has the focus. The caret must be carried over as
  // well: it stood between `a` and `b`, so the `x` gives `axb`.
  await expect.poll(() => document.activeElement === body() && body() !== failed).toBe(true);
  await userEvent.keyboard('x');
  expect(lines()).toEqual([`${WATER}axb`, FERNS, '記得修枝。']);
  await expect.poll(() => site.services.pages.lines(pages.plants)).toEqual(lines());
});

test('a pasted picture and a pasted file are uploaded to the site and added to the body', async () => {
  const { site, column, body, typeAfter } = await openForWriting('plants');
  const canvas = new OffscreenCanvas(8, 8);
  // A browser can refuse to turn a canvas into a file if it never had a drawing context, so one is
  // requested although nothing is drawn.
  canvas.getContext('2d');
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File([await canvas.convertToBlob()], 'moss.png', { type: 'image/png' }));
  clipboardData.items.add(new File(['water'], 'care.txt', { type: 'text/plain' }));
  await typeAfter(WATER, '{Enter}');
  body()?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));

  await expect.element(column.getByText('care.txt')).toBeVisible();
  // A width of 8, the same as the canvas, means that the browser has really loaded the picture. An
  // `img` with an address that does not work would have a width of 0.
  await expect.poll(() => body()?.querySelector<HTMLImageElement>('img[src]')?.naturalWidth).toBe(8);
  await expect
    .poll(async () => (await site.services.pages.body(pages.plants)).content?.map(({ type }) => type))
    .toEqual(expect.arrayContaining(['image', 'fileBlock']));
});

test('while a picture is being uploaded, the person is asked before they leave the page, and cannot lock it', async () => {
  const { site, body, typeAfter, sidebar, asked, path } = await openForWriting('plants');
  const upload = await site.hold(assetEndpoints.startUpload);
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(['water'], 'care.txt', { type: 'text/plain' }));
  await typeAfter(WATER, '{Enter}');
  body()?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await upload.arrived();
  await sidebar.getByText('工地會議紀錄').click();
  await expect.poll(() => asked.map(({ question }) => question)).toEqual([UNSAVED_BOX_QUESTION]);
  // The question is answered with no and taken off the list at the same time. The empty list at
  // the end therefore proves that the second click, after the upload, asked nothing.
  asked.pop()!.answer(false);
  await expectNotice(CHANGES_NOT_SENT, () => chooseInMenu('鎖定頁面'));
  await userEvent.keyboard('{Escape}');

  await upload.release();
  await expect.poll(() => body()?.textContent).toContain('care.txt');
  await sidebar.getByText('工地會議紀錄').click();
  await expect.poll(path).toContain(pages.meeting);
  expect(asked).toEqual([]);
});

describe('editing the title', () => {
  test('Enter moves the text after the caret to the body, and Backspace joins them again', async () => {
    const { titleBox, lines, row } = await openForWriting('plants');
    await titleBox.click();
    // Two steps back from the end put the caret between `養護` and `筆記`, so Enter leaves `植栽養護` as
    // the title and makes `筆記` the first line of the body.
    await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{Enter}');
    await expect.poll(row).toMatchObject({ title: '植栽養護' });
    expect(lines()).toEqual(['筆記', WATER, FERNS]);

    await userEvent.keyboard('{Backspace}');
    await expect.element(titleBox).toHaveFocus();
    // The dash marks the caret after joining. It has to stand at the seam, as in `植栽養護-筆記`, and
    // not at the end of the title.
    await userEvent.keyboard('-');
    await expect.poll(row).toMatchObject({ title: '植栽養護-筆記' });
    expect(lines()).toEqual([WATER, FERNS]);
  });

  test('undo belongs to the title or to the body, whichever has the focus, and loses no text that moves between them', async () => {
    const { titleBox, lines, row, typeAfter } = await openForWriting('plants');
    const undo = () => userEvent.keyboard('{Control>}z{/Control}');
    await titleBox.click();
    await userEvent.keyboard('{End}!');
    await typeAfter(WATER, '每週');
    await titleBox.click();
    await undo();
    await expect.element(titleBox).toHaveValue('植栽養護筆記');
    await userEvent.keyboard('{Control>}y{/Control}');
    await expect.element(titleBox).toHaveValue('植栽養護筆記!');
    await undo();
    // The first of these two undos removes the `!`. The second finds nothing more to take back in
    // the title, and must not reach into the body and remove `每週`.
    await undo();
    expect(lines()).toEqual([`${WATER}每週`, FERNS]);

    // One undo takes back both effects of Enter, also the second time, and after something was typed and undone.
    for (const typed of ['', '新']) {
      await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{Enter}');
      await expect.element(titleBox).toHaveValue('植栽養護');
      expect(lines()).toEqual(['筆記', `${WATER}每週`, FERNS]);
      // In the second round a letter is typed in the body after Enter and undone by itself. The
      // next undo must then still treat both halves of the Enter as one step.
      if (typed) {
        await userEvent.keyboard(typed);
        await undo();
      }
      await undo();
      await expect.element(titleBox).toHaveValue('植栽養護筆記');
      // The focus has to return to the title together with its words, because the next round
      // starts with keys that are meant for the title.
      await expect.element(titleBox).toHaveFocus();
      expect(lines()).toEqual([`${WATER}每週`, FERNS]);
    }
    // The body's own history must have survived both rounds: an undo there still removes `每週`,
    // which was typed before them, and the redo below puts it back.
    await typeAfter('每週', '{Control>}z{/Control}');
    expect(lines()).toEqual([WATER, FERNS]);
    await userEvent.keyboard('{Control>}y{/Control}');
    await titleBox.click();
    // An undo does not delete the words that Backspace has moved back into the title.
    await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{Enter}{Backspace}');
    await undo();
    expect(lines()).toEqual([`${WATER}每週`, FERNS]);
    await expect.poll(row).toMatchObject({ title: '植栽養護筆記' });
  });

  test('an undo in the body brings back a first line that Backspace has moved into the title, with its formats', async () => {
    const { titleBox, body, lines } = await openForWriting('plants');
    const { editor } = body() as unknown as { editor: Editor };
    // One word is made bold because the title holds only plain text. If the undo rebuilt the line
    // from the title, the words would return but the bold would be lost.
    selectWords(editor, '灌木');
    await userEvent.keyboard('{Control>}b{/Control}');
    caretBefore(editor, '新種');
    await userEvent.keyboard('{Backspace}');
    await expect.element(titleBox).toHaveValue(`植栽養護筆記${WATER}`);
    await expect.element(titleBox).toHaveFocus();
    expect(lines()).toEqual([FERNS]);
    // The focus is in the title after Backspace, so an undo there would use the title's history.
    // The arrow key moves into the body first.
    await userEvent.keyboard('{ArrowDown}{Control>}z{/Control}');
    expect(lines()).toEqual([WATER, FERNS]);
    expect(body()!.querySelector('strong')?.textContent).toBe('灌木');
  });

  test('a long title takes as much room in 編輯 as in 檢視, and is one line of text', async () => {
    const { heading, titleBox, row } = await openForWriting('plants');
    const long = '植栽養護筆記與每週澆水的順序'.repeat(5);
    // A drop or a dictation can insert several lines.
    await titleBox.fill('植栽\n養護');
    await expect.element(titleBox).toHaveValue('植栽 養護');
    await titleBox.fill('');
    const clipboardData = new DataTransfer();
    // The line break in the middle becomes a space and the one at the end disappears, so the
    // expected title ends with `第二行` and no space.
    clipboardData.setData('text/plain', `${long}\n第二行\n`);
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    (await titleBox.findElement()).dispatchEvent(paste);
    await expect.element(titleBox).toHaveValue(`${long} 第二行`);
    const { height } = (await titleBox.findElement()).getBoundingClientRect();
    // This makes sure that the title really wraps. With a single line, the comparison of heights
    // and the arrow keys below would prove little.
    expect(height).toBeGreaterThan(60);
    // The arrow key leaves the title only from its last line.
    await userEvent.keyboard('{Control>}{Home}{/Control}{ArrowDown}');
    await expect.element(titleBox).toHaveFocus();
    await userEvent.keyboard('{Control>}{End}{/Control}{ArrowDown}');
    await expect.element(titleBox).not.toHaveFocus();
    await expect.poll(row).toMatchObject({ title: `${long} 第二行` });
    await button('切換檢視模式').click();
    expect((await heading.findElement()).getBoundingClientRect().height).toBe(height);
  });

  test('a finished composition is saved, and one that is interrupted by a lock is discarded', async () => {
    const { site, titleBox, heading, switchToEdit, row } = await openForWriting('plants');
    await titleBox.click();
    await userEvent.keyboard('{End}');
    await compose('ㄦ');
    await endComposing('二');
    await expect.poll(row).toMatchObject({ title: '植栽養護筆記二' });

    await compose('ㄙ');
    await expect.element(titleBox).toHaveValue('植栽養護筆記二ㄙ');
    await site.tables.document_pages.patch(pages.plants, { settings: '{"locked":true}' });
    // The expression is anchored at both ends because a plain string also matches a part of the
    // text: `植栽養護筆記二ㄙ` would pass although the unfinished letter was still there.
    await expect.element(heading).toHaveTextContent(/^植栽養護筆記二$/);
    await site.tables.document_pages.patch(pages.plants, { settings: '{}' });
    await switchToEdit();
    await expect.element(titleBox).toHaveValue('植栽養護筆記二');
  });
});

describe('permission to edit', () => {
  test('the shortcut switches the mode, but never behind a dialog or on a locked, archived or read-only page', async () => {
    const { site, column, titleBox, heading, body, typeAfter, goTo } = await openForWriting('plants');
    await typeAfter(WATER, SWITCH_MODE);
    await expect.element(heading).toHaveTextContent('植栽養護筆記');
    // The registered layer stands in for an open dialog. The shortcut is pressed once behind it
    // and once after it is gone, and the title box must then be visible. If the first press had
    // worked too, the two would cancel out and the page would still be in reading mode.
    const closeDialog = registerLayer(() => null);
    await userEvent.keyboard(SWITCH_MODE);
    closeDialog();
    await userEvent.keyboard(SWITCH_MODE);
    await expect.element(titleBox).toBeVisible();

    for (const [page, words] of [
      ['returns', '七天內憑發票'],
      ['archived', '三天來了六百多人'],
      ['readOnly', '每月二十五日前'],
    ] as const) {
      await goTo(page);
      await expect.element(column).toHaveTextContent(words);
      await userEvent.keyboard(SWITCH_MODE);
      expect(titleBox.query()).toBeNull();
      expect(body()?.isContentEditable).toBe(false);
    }
    // No body update was sent for any page so far, so the shortcut has also typed nothing into the
    // text, neither where it works nor where it is ignored.
    expect(await site.askedFor(pageEndpoints.sendUpdate)).toEqual([]);

    await goTo('plants');
    await expect.element(titleBox).toBeVisible();
    // The lock arrives while the page is open for editing, so the editor has to leave that mode by
    // itself. Below, archiving the notes page does the same.
    await site.tables.document_pages.patch(pages.plants, { settings: '{"locked":true}' });
    await expect.element(titleBox).not.toBeInTheDocument();
    await goTo('notes');
    await expect.element(titleBox).toHaveValue('我的筆記');
    await site.tables.document_pages.patch(pages.notes, { archived_at: await site.time() });
    await expect.element(heading).toHaveTextContent('我的筆記');
  });
});

describe('child pages and links', () => {
  test('新的頁面 adds a link to a new child page and opens it; the link shows its name and opens it again', async () => {
    const { screen, column, titleBox, lines, typeAfter, path, router, row } = await openForWriting('plants');
    await typeAfter(WATER, '{Enter}/subpage');
    await screen.getByText('新的頁面').click();
    await expect.element(titleBox).toHaveValue('');
    await expect.element(titleBox).toHaveFocus();
    await userEvent.keyboard('Moss');
    // The page has a temporary id until the site has created it.
    const childId = () => path().split('/')[2]!;
    await expect.poll(() => row(childId())).toBeDefined();
    // The id is taken from the address only once the site has the row, since the temporary one
    // would find nothing later. It must also happen before the step back, after which the address
    // names the parent.
    const made = childId();
    await router.navigate(-1);

    await expect.poll(lines).toEqual([WATER, 'Moss', FERNS]);
    expect(await row(made)).toMatchObject({ parent_id: pages.plants });
    await column.getByRole('link', { name: 'Moss' }).click();
    await expect.element(titleBox).toHaveValue('Moss');
  });

  test("deleting a child's block deletes the child, and undo restores it, even after a failed request", async () => {
    const { site, typeAfter, row } = await openForWriting('notes');
    // The caret stands at the end of the sentence, so the right arrow moves on to the child's
    // block and Delete removes that block instead of a letter.
    await expectNotice('已將子頁面移到已刪除', () => typeAfter(IDEA, '{ArrowRight}{Delete}'));
    await expect.poll(async () => (await row(pages.reading))?.deleted_at).toBeTruthy();
    const { method, path } = pageEndpoints.restore;
    // Only the first request to restore fails. The notice that the child is back can therefore
    // only come from a further try, without another key from the person.
    await site.disturb({ method, path, answer: { status: 503 }, times: 1 });
    await expectNotice('已還原子頁面', () => userEvent.keyboard('{Control>}z{/Control}'));
    expect((await row(pages.reading))?.deleted_at).toBeNull();
    await expectNotice('已將子頁面移到已刪除', () =>
      userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}'),
    );
    await expect.poll(async () => (await row(pages.reading))?.deleted_at).toBeTruthy();
  });

  test.each([
    ['a sentence', 'notes', IDEA],
    ['another page', 'plants', WATER],
  ] as const)("cutting a child's link and pasting it into %s keeps the child", async (_, target, words) => {
    const { column, body, typeAfter, goTo, row } = await openForWriting('notes');
    // Cut and paste share this one object, as they would share the clipboard: what the editor
    // writes into it on cut is what it reads on paste, even after another page was opened.
    const clipboardData = new DataTransfer();
    const fire = (type: string) =>
      body()!.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }));
    await typeAfter(IDEA, '{ArrowRight}{Shift>}{ArrowRight}{/Shift}');
    await expectNotice('已將子頁面移到已刪除', () => Promise.resolve(void fire('cut')));
    await expect.poll(async () => (await row(pages.reading))?.deleted_at).toBeTruthy();

    await goTo(target);
    // Nothing is typed here; the call only puts the caret behind the sentence where the link will
    // be pasted.
    await typeAfter(words, '');
    await expectNotice('已還原子頁面', () => Promise.resolve(void fire('paste')));
    await expect.poll(async () => (await row(pages.reading))?.deleted_at).toBeNull();
    await expect.element(column.getByRole('link', { name: '想讀的書' })).toBeVisible();
  });

  test('a link follows a rename, and says so if its page was deleted', async () => {
    const { site, column, path } = await openDocuments(DocumentApp, { open: 'notes' });
    await expect.element(column.getByRole('link', { name: '想讀的書' })).toBeVisible();
    await site.tables.document_pages.patch(pages.reading, { title: '書單' });
    await expect.element(column.getByRole('link', { name: '書單' })).toBeVisible();

    await site.tables.document_pages.patch(pages.reading, { deleted_at: await site.time() });
    // Once its page is deleted, the link no longer shows the old name, so it is looked up as
    // `Untitled`. A click gives the notice, and the unchanged address shows that the person stays
    // on the parent.
    await expectNotice(PAGE_NOT_FOUND, () => column.getByRole('link', { name: 'Untitled' }).click());
    expect(path()).toBe(`/document/${pages.notes}`);
  });

  test('a child that is created in the sidebar gets its block when its parent is opened, and undo does not remove it', async () => {
    const { screen, sidebar, titleBox, lines, goTo, typeAfter } = await openDocuments(DocumentApp);
    await sidebar.getByText('私人', { exact: true }).click();
    await sidebar.getByText('我的筆記').last().hover();
    await screen.getByRole('button', { name: 'Add child page' }).first().click();
    await expect.element(titleBox).toHaveFocus();
    await goTo('notes');
    await expect.poll(() => lines().filter(Boolean)).toEqual([IDEA, '想讀的書', 'Untitled']);

    // Two undos follow one typed letter. The first removes the `x`; the second would remove the
    // child's block if adding it had been recorded as a step of this person.
    await typeAfter(IDEA, 'x{Control>}zz{/Control}');
    expect(lines().filter(Boolean)).toEqual([IDEA, '想讀的書', 'Untitled']);
  });
});
