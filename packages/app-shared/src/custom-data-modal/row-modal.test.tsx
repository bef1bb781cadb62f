/*
 * Runs the row dialog in a browser against a simulated site and checks what is shown, what has the
 * focus, what is stored and which requests were made. All but two tests start with `openRows`,
 * whose helpers open and close a row and read the stored one; those two open `RowsPage` through
 * `openApp`. Delayed saves are reached by passing time, and races by holding a request. A hold or
 * disturbance must be set before the action that sends the request, and `arrived` awaited before a
 * test relies on that request being under way.
 */
import { pickEndpoints } from '@velmora/core/custom-table/field-input/pick-endpoints';
import { rowBodyEndpoints } from '@velmora/core/custom-data/row/row-body-endpoints';
import { rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { AWAITS_BLOCKS } from '@velmora/core/web/document/late-blocks';
import { writeAhead } from '@velmora/core/web/write-ahead';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { openRows } from '@velmora/test-kit/custom-data/open-rows';
import { RowsPage } from '@velmora/test-kit/custom-data/rows-page';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, passTimeUntil, stopTime } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { describe, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';

/**
 * Looked up again at each call, because the editable element is missing until the editor has
 * loaded. Tests that open a new row therefore poll this until it is not null.
 */
const editor = () => document.querySelector<HTMLElement>('[data-test=row-body] [contenteditable=true]');

describe('an open row', () => {
  test('opens with the focus on its card, and saves everything that was typed before Escape', async () => {
    const { open, box, title, stored, close, ids } = await openRows();
    await open('潮間帶');
    await expect.element(box).toHaveFocus();
    await expect.element(page.getByText('退潮之後')).toBeVisible();
    await expectAccessible(box);
    // Tab stays in the editor, and Control+Tab leaves it.
    await page.getByText('退潮之後').click();
    await userEvent.keyboard('{Tab}');
    expect(editor()).toBe(document.activeElement);
    await userEvent.keyboard('{Control>}{Tab}{/Control}');
    await expect.element(page.getByRole('button', { name: /^更換資料表/ })).toHaveFocus();

    await title.click();
    await userEvent.keyboard('{End}的書');
    await page.getByRole('textbox', { name: '電話' }).click();
    await userEvent.keyboard('0912');
    // Escape follows the last key without a wait for the save hint, so closing itself has to send
    // what is still pending.
    await userEvent.keyboard('{Escape}');
    await expect.element(box).not.toBeInTheDocument();
    // The button that opened the row gets the focus back, although its name has changed with the
    // title in the meantime.
    await expect.element(page.getByRole('button', { name: '潮間帶的書' })).toHaveFocus();
    // `toMatchObject` ignores what is not named here, so other fields of the row may hold
    // anything.
    expect(await stored()).toMatchObject({
      title: '潮間帶的書',
      // The line breaks of a text are kept although only another field was changed.
      field_values: { [ids['備註']!]: '第一行\n第二行', [ids['電話']!]: '0912' },
    });

    await open('潮間帶的書');
    await page.getByRole('textbox', { name: '備註' }).click();
    // Control+End goes to the end of the last line, so the stored text must be the two old lines
    // plus this one character.
    await userEvent.keyboard('{Control>}{End}{/Control}！');
    await close();
    await expect.element(box).not.toBeInTheDocument();
    expect((await stored()).field_values[ids['備註']!]).toBe('第一行\n第二行！');
  });

  test('Escape during a composition ends only that, and the next one closes the dialog with the text saved', async () => {
    const { open, box, stored, ids } = await openRows();
    await open('潮間帶');
    await page.getByRole('textbox', { name: '備註' }).click();
    // Everything is selected first, so the composed text replaces both seeded lines and the stored
    // value is exactly 潮.
    await userEvent.keyboard('{Control>}a{/Control}');
    await compose('ㄔㄠˊ');
    // The event is built by hand because it must carry `isComposing: true`, which marks the key as
    // one for the input method and not for the dialog.
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true, cancelable: true }),
    );
    await endComposing('潮');
    await expect.element(box).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(box).not.toBeInTheDocument();
    expect((await stored()).field_values[ids['備註']!]).toBe('潮');
  });

  test('whose changes could not be saved stays open at the first attempt to close it, and the second one names the loss in a toast', async () => {
    const { open, box, title, hint, close, site } = await openRows();
    await open('潮間帶');
    // Only the PATCH of a row fails, so the row can still be opened. The disturbance is never
    // lifted, which makes the save fail at both attempts to close.
    await site.disturb({ method: 'PATCH', path: '/custom-data/api/rows/*', answer: { status: 500 } });
    await title.click();
    await userEvent.keyboard('{End}!');
    await close();
    await expect.element(hint).toHaveTextContent('儲存失敗，會再試一次');
    await expect.element(box).toBeVisible();
    await close();
    await expect.element(box).not.toBeInTheDocument();
    // The toast uses the title as it was typed, with the exclamation mark, and lists the label of
    // the card that was not saved.
    await expect.element(page.getByText('「潮間帶!」有修改沒有存起來：標題')).toBeVisible();
  });

  test('whose required field is empty stays open at the first attempt to close it, and the second one offers what was typed', async () => {
    // The seeded row has no value for 電話, so making that card required is enough to hold back the
    // save of the whole row.
    const { open, box, close } = await openRows({ cards: { 電話: { required: true } } });
    await open('潮間帶');
    const note = page.getByRole('textbox', { name: '備註' });
    await note.click();
    await userEvent.keyboard('{Control>}a{/Control}首刷三千本');
    await close();
    // The first attempt moves the focus to the empty card. The text typed in the other card has to
    // survive that.
    await expect.element(page.getByRole('textbox', { name: '電話' })).toHaveFocus();
    await expect.element(note).toHaveValue('首刷三千本');
    await userEvent.keyboard('{Escape}');
    await expect.element(box).not.toBeInTheDocument();
    // Only 備註 is listed, because 電話 is empty but was not changed by the person.
    await expect.element(page.getByText('「潮間帶」有修改沒有存起來：備註')).toBeVisible();
    await expect.element(page.getByRole('button', { name: '複製內容' })).toBeVisible();
  });

  test('asks before it closes while a file is being uploaded into its body', async () => {
    const { open, box, close, site, asked } = await openRows();
    await open('潮間帶');
    await page.getByText('退潮之後').click();
    // While this request is held, the upload cannot finish, so Escape is certain to be pressed in
    // the middle of it.
    const upload = await site.hold(assetEndpoints.startUpload);
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['water'], 'care.txt', { type: 'text/plain' }));
    editor()!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    await upload.arrived();
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => asked).toHaveLength(1);
    // The answer false keeps the dialog open. Taking the question out of `asked` also lets the
    // last line of the test show that no second one came.
    asked.pop()!.answer(false);
    await upload.release();
    // The file's name is also shown during the upload.
    await expect.poll(() => editor()!.hasAttribute(AWAITS_BLOCKS)).toBe(false);
    await expect.element(page.getByText('care.txt')).toBeVisible();
    await close();
    await expect.element(box).not.toBeInTheDocument();
    expect(asked).toEqual([]);
  });

  test('that was deleted says so even if only its body is edited, until it is restored', async () => {
    const { open, hint, site, rowId, expectError } = await openRows();
    await open('潮間帶');
    await page.getByText('退潮之後').click();
    // The row is put in the trash directly in the table of the site, as if somebody else had done
    // it while the dialog was open.
    await site.tables.customRows.patch(rowId, { trashedAt: '2026-11-01T02:00:00Z' });
    await userEvent.keyboard('新的字');
    await passTime(1000);
    await expect.element(hint).toHaveTextContent('這筆資料已經刪除');
    // The site refuses the save of the body, and the error that this reports is expected here.
    await expectError(/Failed to save an update/);

    await site.tables.customRows.patch(rowId, { trashedAt: null });
    await userEvent.keyboard('又來');
    // The text typed after the restore has to be saved before the hint can change, and a minute
    // leaves room for repeated attempts.
    await passTime(60_000);
    await expect.element(hint).not.toHaveTextContent('已經刪除');
  });
});

test('text typed in the title is kept when a colleague changes the row', async () => {
  const { open, title, site, rowId, stored, hint, ids } = await openRows();
  // The read of the body is held before the row is opened, so the placeholder for loading stays
  // long enough to be seen.
  const bodyRead = await site.hold(rowBodyEndpoints.readUpdates);
  await open('潮間帶');
  await bodyRead.arrived();
  // The placeholder is generated by CSS and is not part of the text, so only the computed style
  // shows it. That value includes the quotation marks.
  const emptyLine = () => getComputedStyle(editor()!.firstElementChild!, '::before').content;
  // The check of `editor()` comes first because `emptyLine` would throw while there is no editor.
  await expect.poll(() => editor() && emptyLine()).toBe('"讀取中…"');
  await bodyRead.release();
  await expect.element(page.getByText('退潮之後')).toBeVisible();
  await title.click();
  await userEvent.keyboard('{End}的');
  await site.services.customData.edit(rowId, { title: '別的書名', values: { 電話: '0933' } });
  // The new phone number proves that the colleague's change has arrived. Without this wait, the
  // title could be checked too early and the test would pass for nothing.
  await expect.element(page.getByRole('textbox', { name: '電話' })).toHaveValue('0933');
  await userEvent.keyboard('書');
  await expect.element(title).toHaveValue('潮間帶的書');
  await passTime(1000);
  await expect.element(hint).toHaveTextContent('已儲存');
  // Both changes survive: the title is the one typed here, and the phone number is the
  // colleague's. The title 別的書名 is overwritten by the later save.
  expect(await stored()).toMatchObject({ title: '潮間帶的書', field_values: { [ids['電話']!]: '0933' } });
});

test('an open row shows what a colleague changed while the live connection was lost', async () => {
  const { open, site, socket, rowId } = await openRows();
  await open('潮間帶');
  await expect.element(page.getByText('退潮之後')).toBeVisible();
  // The channel must be joined before the connection is cut, or there would be no live row whose
  // connection could be lost.
  await expect.poll(() => site.live.channels()).toContain(`presence-${rowChannelName(rowId)}`);
  // Joining a presence channel again needs this authorization. Holding it keeps the page off the
  // channel while the colleague edits, so the change cannot arrive as a live event and has to be
  // read after the join.
  const join = await site.hold({ method: 'POST', path: '/broadcasting/auth' }, { times: 3 });
  await site.live.cut();
  (await socket.ready()).resume();
  await join.arrived();
  await site.services.customData.edit(rowId, { values: { 電話: '0933' } });
  await join.release();
  await expect.element(page.getByRole('textbox', { name: '電話' })).toHaveValue('0933');
});

describe('a new row', () => {
  test('is created once for the title, the value and the picture that were entered before the response', async () => {
    const { open, title, site, count, hint, ids, stored } = await openRows();
    const created = await site.hold(rowEndpoints.create);
    await open('新增資料');
    // The first letters are those of the title, without a press.
    await expect.element(title).toHaveFocus();
    await userEvent.keyboard('燈塔');
    // The toolbar is missing as long as the row has not been created.
    await expect.element(page.getByTestId('row-actions')).not.toBeInTheDocument();
    await passTime(1000);
    // From here on the creation is under way but unanswered. The value and the picture that follow
    // must wait for the id and not start a second creation.
    await created.arrived();
    await page.getByRole('textbox', { name: '備註' }).click();
    await userEvent.keyboard('櫃檯旁邊');
    await expect.poll(editor).not.toBeNull();
    editor()!.focus();
    const clipboardData = new DataTransfer();
    clipboardData.items.add(await pictureFile('a.png'));
    editor()!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    await created.release();

    await expect.element(page.getByTestId('row-actions')).toBeVisible();
    // Each round passes two more seconds, because the value and the picture are saved only after
    // the creation, and one fixed wait might end between two saves.
    await expect.poll(() => passTime(2000).then(() => hint.element().textContent)).toBe('已儲存');
    expect(await count(rowEndpoints.create)).toBe(1);
    // The row got its id from the site, so it is found by its title.
    const id = (await site.tables.customRows.all()).find((row) => row.title === '燈塔')!.id;
    await expect.poll(async () => JSON.stringify((await stored(id)).content)).toContain('image');
    expect((await stored(id)).field_values[ids['備註']!]).toBe('櫃檯旁邊');
    // The focus is still in the same editor, which it would have lost if the dialog had been
    // mounted anew when the row got its id.
    expect(document.activeElement).toBe(editor());
  });

  test.each([
    ['a connection', { cut: true }],
    ['an answer of the site', { answer: { status: 503 } }],
  ])('with text in 內容 that was closed without %s closes once all is saved', async (_, gap) => {
    const { open, box, title, close, site } = await openRows();
    await open('新增資料');
    await expect.poll(editor).not.toBeNull();
    await title.fill('新書');
    editor()!.focus();
    // `disturb` returns the function that ends the disturbance. It is set only after the editor
    // has loaded, so that just the saves are affected.
    const mend = await site.disturb(gap);
    await userEvent.keyboard('海風很大');
    await close();
    await passTime(15_000);
    await expect.element(box).toBeVisible();
    await mend();
    // Nobody closes the dialog a second time. The first attempt still stands, and it is completed
    // once the saves succeed.
    await passTimeUntil(() => !box.query());
  });

  test('with only its Default Values closes without a request', async () => {
    const { open, box, title, close, count } = await openRows({
      cards: {
        title: { default_value: '新書' },
        備註: { default_value: '待補' },
        content: { default_value: '簡介' },
      },
    });
    await open('新增資料');
    await expect.element(title).toHaveValue('新書');
    await expect.element(page.getByText('簡介')).toBeVisible();
    await close();
    await expect.element(box).not.toBeInTheDocument();
    // Time is passed after the dialog has gone, so that a delayed creation would still be counted.
    await passTime(5000);
    expect(await count(rowEndpoints.create)).toBe(0);
  });

  test('keeps a title that was typed before its Default Value came', async () => {
    const { title, site } = await openRows({ cards: { title: { default_value: '新書' } } });
    // The button is found before the typing starts, and it is pressed below with the DOM's own
    // `click`, which does not move the focus as a real press would.
    const button = await page.getByRole('button', { name: '新增資料' }).findElement();
    writeAhead();
    await userEvent.keyboard('燈塔');
    (button as HTMLElement).click();
    await expect.element(title).toHaveFocus();
    await userEvent.keyboard('的書');
    // The letters from before and after the opening are joined, 燈塔 and 的書, and the default 新書 does
    // not get between them or replace them.
    await expect.element(title).toHaveValue('燈塔的書');
    await passTimeUntil(() => page.getByTestId('row-save-hint').query()?.textContent === '已儲存');
    expect(await site.tables.customRows.where({ title: '燈塔的書' })).toHaveLength(1);
  });

  test('with an empty required card is discarded only after a question', async () => {
    const { open, box, title, close, count, hint } = await openRows({ cards: { 備註: { required: true } } });
    await open('新增資料');
    await title.click();
    await userEvent.keyboard('燈塔');
    await close();
    const question = page.getByRole('alertdialog');
    await expect.element(question.getByText('捨棄這筆新資料？')).toBeVisible();
    // This Escape answers only the question. The dialog below stays open and leads the person to
    // the empty card.
    await userEvent.keyboard('{Escape}');
    await expect.element(question).not.toBeInTheDocument();
    await expect.element(box).toBeVisible();
    await expect.element(page.getByRole('textbox', { name: '備註' })).toHaveFocus();
    await expect.element(hint).toHaveTextContent('還有必填的欄位沒有填，填好才會儲存');
    // A second attempt to close asks again, and only the button 捨棄 discards the row.
    await userEvent.keyboard('{Escape}');
    await question.getByRole('button', { name: '捨棄' }).click();
    await expect.element(box).not.toBeInTheDocument();
    expect(await count(rowEndpoints.create)).toBe(0);
  });
});

test('the fields below the text do not move when the editor has loaded', async () => {
  await openApp({ app: <RowsPage viewId={SEEDED_VIEWS.allBooks} />, seed: ['customData'] });
  // A set keeps each different height once. If the body were 100 pixels high while loading and 140
  // afterwards, it would hold both numbers and the comparison with the single final height would
  // fail.
  const heights = new Set<number>();
  const observer = new MutationObserver(() => {
    const body = document.querySelector<HTMLElement>('[data-test=row-body]');
    if (body) heights.add(body.offsetHeight);
  });
  // The observer has to start before the row is opened, because the height before the editor has
  // loaded is the one that matters.
  observer.observe(document.body, { childList: true, subtree: true });
  onTestFinished(() => observer.disconnect());
  await page.getByRole('button', { name: '還沒編目的書' }).click();
  await expect.poll(editor).not.toBeNull();
  expect([...heights]).toEqual([editor()!.offsetHeight]);
});

test('linked rows open above each other, and Escape closes the top one', async () => {
  stopTime();
  const { site } = await openApp({ app: <RowsPage viewId={SEEDED_VIEWS.allBooks} />, seed: ['customData'] });
  // The names of the open dialogs in document order, which is from the page's own row up to the
  // top one.
  const boxes = () =>
    page
      .getByRole('dialog')
      .elements()
      .map((box) => box.getAttribute('aria-label'));
  // Looks only in the top dialog, since the same name may also occur in one below.
  const chip = (name: string) => page.getByRole('dialog').last().getByText(name, { exact: true });
  await page.getByRole('button', { name: '潮間帶' }).click();
  await chip('浪花文化').click();
  await expect.poll(boxes).toEqual(['潮間帶', '浪花文化']);
  // The element itself is kept, because the focus must later return to this very chip and not just
  // to one with the same name.
  const chipOfThird = await chip('漁港的早晨').findElement();
  await chip('漁港的早晨').click();
  await expect.poll(boxes).toEqual(['潮間帶', '浪花文化', '漁港的早晨']);
  await expect.element(page.getByRole('dialog').last()).toHaveFocus();

  // A dialog with unsaved changes closes only after they are saved.
  await page.getByRole('dialog').last().getByRole('textbox', { name: '介紹頁' }).click();
  const reads = async () => (await site.askedFor(rowEndpoints.read)).length;
  // Counted just before closing, so that the reads which opened the three rows do not matter.
  const readsBefore = await reads();
  await userEvent.keyboard('https://harbour.example{Escape}');
  await expect.poll(boxes).toEqual(['潮間帶', '浪花文化']);
  // The row below may have been changed from the other side of the link.
  await expect.poll(reads).toBe(readsBefore + 1);
  // A little time is passed before each look, because the focus is given back only after the
  // dialog has gone. The second check, some frames later, shows that nothing takes it away again.
  await expect.poll(() => passTime(1).then(() => document.activeElement)).toBe(chipOfThird);
  await nextFrames();
  expect(document.activeElement).toBe(chipOfThird);
  // Showing the chips of linked rows must not load the list of rows that could be linked.
  expect(await site.askedFor(pickEndpoints.linkableRows)).toEqual([]);

  // Pressing the chip of a row that is already open returns to that row.
  await chip('潮間帶').click();
  await expect.poll(boxes).toEqual(['潮間帶']);
  expect(await site.askedFor(rowEndpoints.update)).toEqual([]);
});
