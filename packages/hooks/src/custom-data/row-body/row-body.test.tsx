/*
 * Checks the live body of a row, with its dialog, in a browser against a test site. `openTable`
 * prepares one table and returns the helpers with which a test draws windows, opens further
 * devices and looks at what the site has stored. The tests compare what an editor shows with the
 * stored lines and the Cached Copy, which can lag behind each other, so many checks poll. Requests
 * are held, refused or cut before the action that sends them, because a request that has already
 * left would escape. All windows of a table share one site, so request counts add up over them.
 */
import { rowBodyEndpoints } from '@velmora/core/custom-data/row/row-body-endpoints';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { FILL_REQUIRED_CARDS } from '@velmora/core/custom-data/row/row-save-warnings';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import { drawRowBody, type DrawRowBodyOptions } from '@velmora/test-kit/custom-data/draw-row-body';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { createEditorSetting } from '@velmora/test-kit/editor/draw-editor';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { openDevice, type Device } from '@velmora/test-kit/site/open-device';
import { describe, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { saveAgainWhileFailed } from '../row-modal/save-again-while-failed';

/**
 * Tests use these endpoints to count one kind of request, and some also to hold or break it
 * without touching the others.
 */
const { readUpdates, sendUpdate, claimSeed } = rowBodyEndpoints;

type Box = Awaited<ReturnType<typeof drawRowBody>>;

const grantOf = (id: string, word: string) => ({ kind: MEMBER_KIND, id, words: [word] });

interface TableSetting {
  /** Only stored in the Cached Copy, as for a row that was created by a workflow. */
  content?: BodyDoc;
  /** The Default Value of the body for new rows. */
  defaultBody?: string;
  /**
   * The card that the view marks as required. If it is left out, neither card is required.
   */
  requires?: 'title' | 'content';
}

/** A table with one row. 林 and 陳 may edit its body, and a third person may read it. */
async function openTable({ content, defaultBody, requires }: TableSetting = {}) {
  // All windows of the table share this setting. It is also spread into the result, from where
  // tests take `copied` and `expectError`, so those two cover the whole table and not one window.
  const setting = createEditorSetting();
  const lin = await openDevice();
  const { site } = lin;
  const { customData } = site.services;
  const { tableId, rowIds, fieldIds } = await customData.makeTable({
    name: '書',
    grants: [grantOf('chen', 'edit_rows'), grantOf('wu', 'view_rows')],
    fields: { 備註: { type: 'string' } },
    rows: [{ title: '潮間帶', content }],
  });
  const rowId = rowIds[0]!;
  // A condition that is false spreads nothing, so the key is absent instead of false. With
  // `requires: 'title'`, the title entry gets `required: true` and the content entry has no
  // `required` at all. The Default Value is only ever put on the content entry.
  const entry = (name: 'title' | 'content') => ({
    entry: name,
    width: 'full' as const,
    hidden: false,
    ...(requires === name && { required: true }),
    ...(name === 'content' && defaultBody && { default_value: defaultBody }),
  });
  const viewId = await customData.makeView({
    kind: 'board',
    tableId,
    name: '書',
    field_layout: [entry('title'), entry('content')],
  });

  // The given options are spread last, so they replace the row of the table. This also holds for a
  // key that is present with the value undefined, which `drawNew` needs.
  const draw = (device: Device = lin, options: Partial<DrawRowBodyOptions> = {}) =>
    drawRowBody(setting, device, { tableId, viewId, rowId, ...options });
  // The setting comes first, so a helper of the same name below it would win.
  return {
    ...setting,
    lin,
    site,
    rowId,
    noteId: fieldIds.備註!,
    draw,
    // `rowId: undefined` must be written out. Without the key, `draw` would fall back to the
    // existing row. A `rowId` in `options` wins again, so `drawNew({ rowId: id })` opens a row
    // that was created earlier.
    drawNew: (options: Partial<DrawRowBodyOptions> = {}) => draw(lin, { rowId: undefined, ...options }),
    // Also waits until the body is loaded. Tests that hold the read or let it fail use `draw`
    // instead, because they have to act or look before that moment.
    async open(...given: Parameters<typeof draw>) {
      const box = await draw(...given);
      await box.loaded();
      return box;
    },
    // The new device gets the same site, so it works on the same table and row as the first one.
    openAs: (as: string) => openDevice({ site, as }),
    lines: (id = rowId) => customData.lines(id),
    // A row without a Cached Copy does not throw here, so a poll for some words simply goes on
    // until the copy is written.
    copyText: async (id = rowId) => (await site.tables.rowCachedCopies.get(id))?.content ?? '',
    // Counts the requests of all devices since the site was opened. A test that is interested in
    // one step must compare before and after, or look before other windows join.
    count: async (endpoint: { method: string; path: string }) => (await site.askedFor(endpoint)).length,
  };
}

describe('two people in one row', () => {
  test('both type, and both see the same body in the end', async () => {
    const { draw, open, openAs, copyText, lines } = await openTable();
    const [mine, theirs] = [await open(), await open(await openAs('chen'))];
    // Typing starts only when the first window sees the other person, so both are known to be
    // connected.
    await expect.poll(() => mine.body().others).toHaveLength(1);

    // The keyboard types into whatever has the focus, and two editors are on the same page.
    theirs.editor().view.focus();
    await userEvent.keyboard('abc');
    await expect.poll(mine.lines).toEqual(['abc']);
    // The first window has already received 'abc', so its own text lands behind it and gives
    // 'abc，好' in both windows.
    mine.write('，好');
    await expect.poll(theirs.lines).toEqual(['abc，好']);
    await expect.poll(copyText).toContain('abc，好');
    // Not polled: once the Cached Copy has the text, the stored updates must have it too.
    expect(await lines()).toEqual(['abc，好']);
    await expect.poll(mine.hint).toBe('saved');

    theirs.modal.saves.title.type('潮間帶的兩個小時');
    await expect.poll(() => mine.page.row.title).toBe('潮間帶的兩個小時');

    // A closed window must disappear for the other person, and a new window must then build the
    // same body from what is stored.
    await mine.closeWithoutAsking();
    await expect.poll(() => theirs.body().others).toEqual([]);
    const again = await draw();
    await expect.poll(again.lines).toEqual(['abc，好']);
  });

  test('a row that was created by a workflow shows its body once, and a reader sends nothing', async () => {
    const { site, lin, open, draw, openAs, lines, count } = await openTable({ content: bodyOf('一', '二') });
    const chen = await openAs('chen');
    const reader = await open(await openAs('wu'));
    expect([reader.lines(), reader.editor().isEditable]).toEqual([['一', '二'], false]);
    // A flush is the moment when a window would send something. The counts are checked before the
    // two editing windows open, since their requests would be counted as well.
    await reader.modal.saves.flushEverything();
    expect([await count(sendUpdate), await count(rowEndpoints.update)]).toEqual([0, 0]);

    // Both answers are held and released together, so both windows start from a body that has
    // content but no updates. If each added its own first updates, the lines would appear twice.
    const reads = await site.hold(readUpdates, { at: 'response', times: 2 });
    const [mine, theirs] = [await draw(lin), await draw(chen)];
    await reads.release();
    await Promise.all([mine.loaded(), theirs.loaded()]);
    mine.write('。');
    await expect.poll(theirs.lines).toEqual(['一', '二。']);
    await expect.poll(reader.lines).toEqual(['一', '二。']);
    // The exact lines rule out a doubled body, and the zero shows that this path does not use
    // `claimSeed`.
    expect([await lines(), await count(claimSeed)]).toEqual([['一', '二。'], 0]);
  });
});

describe('a new row', () => {
  test('is created once for its title, its value, its text and a pasted picture', async () => {
    const { site, drawNew, noteId, copyText, lines, count } = await openTable();
    const box = await drawNew();
    // Held before anything is entered, because the title, the value, the text and the picture can
    // each ask for the row. They must share a single creation.
    const created = await site.hold(rowEndpoints.create);
    box.modal.saves.title.type('燈塔');
    box.modal.fields.change(noteId, '值');
    box.editor().view.focus();
    await userEvent.keyboard('abc');
    pasteInto(box.editor(), { files: [await pictureFile('a.png')] });
    await created.arrived();
    // Typed while the creation is still on its way, so this text belongs to a row that has no id
    // yet.
    await userEvent.keyboard('def');
    await created.release();

    await expect.poll(box.hint).toBe('saved');
    const id = box.modal.creation.rowId()!;
    await expect.poll(() => copyText(id)).toContain('image');
    // The picture was pasted between 'abc' and 'def'. Finding 'abcdef' in one piece shows that it
    // did not split the text and that nothing typed during the creation was lost.
    await expect.poll(() => copyText(id)).toContain('abcdef');
    expect(await lines(id)).toContain('abcdef');
    expect(await site.tables.customRows.get(id)).toMatchObject({
      title: '燈塔',
      values: { [noteId]: ['值'] },
    });
    // The focus must still be in the editor, so that a person can go on typing while the row is
    // being created.
    expect([await count(rowEndpoints.create), document.activeElement]).toEqual([1, box.editor().view.dom]);
  });

  test('is not created for its Default Value alone, but keeps it when it is created later', async () => {
    const { drawNew, lines, copyText, count } = await openTable({ defaultBody: '甲\n乙' });
    const left = await drawNew();
    await expect.poll(left.lines).toEqual(['甲', '乙']);
    // A body that only has its Default Value is no unsaved work, so the dialog closes at the first
    // request without asking.
    await left.modal.close.requestClose();
    expect(left.page.closes).toBe(1);
    await left.closeWithoutAsking();
    expect(await count(rowEndpoints.create)).toBe(0);

    const box = await drawNew();
    await expect.poll(box.lines).toEqual(['甲', '乙']);
    box.modal.saves.title.type('燈塔');
    // The row, its updates and its copy are read below without polling, so they must be complete
    // when this promise resolves.
    await box.modal.close.requestClose();
    expect([box.page.closes, await count(rowEndpoints.create)]).toEqual([1, 1]);
    const id = box.modal.creation.rowId()!;
    expect([await lines(id), await copyText(id)]).toEqual([['甲', '乙'], expect.stringContaining('乙')]);
  });
  test('keeps its text while a required card is empty, refuses files with a reason, and then sends everything', async () => {
    const { drawNew, lines, copyText, count } = await openTable({ requires: 'title' });
    const box = await drawNew();
    box.editor().view.focus();
    await userEvent.keyboard('abc');
    // Text can wait in the window, but a file needs the id of a row. The paste therefore asks for
    // the row, which marks the empty title and shows the reason.
    pasteInto(box.editor(), { files: [await pictureFile('a.png')] });
    await expect.poll(() => box.modal.hold.store.getState().flagged).toEqual(['title']);
    await expect
      .poll(() => box.toasts.getState().messages.map(({ title }) => title))
      .toEqual([FILL_REQUIRED_CARDS]);
    await box.modal.saves.flushEverything();
    // Even a flush creates no row while the title is empty, so the text exists only in this window
    // and leaving may lose it.
    expect([await count(rowEndpoints.create), box.modal.leaveMayLose(false)]).toEqual([0, true]);

    box.modal.saves.title.type('燈塔');
    await expect.poll(() => box.modal.creation.rowId()).not.toBeNull();
    const id = box.modal.creation.rowId()!;
    await expect.poll(() => copyText(id)).toContain('abc');
    // Only the text is stored. The picture that was refused is not added later.
    expect([await lines(id), await count(rowEndpoints.create)]).toEqual([['abc'], 1]);
  });

  test('is not created if it is discarded, but keeps everything that was typed if its dialog is removed', async () => {
    // The required title stays empty, so the text is held back and closing has to ask first.
    const held = await openTable({ requires: 'title' });
    const discarded = await held.drawNew();
    discarded.write('不要的');
    await discarded.modal.close.requestClose();
    expect(discarded.modal.close.store.getState().asking).toBe(true);
    discarded.modal.close.discard();
    await discarded.closeWithoutAsking();
    expect(await held.count(rowEndpoints.create)).toBe(0);

    const { drawNew, site, lines, copyText } = await openTable({ defaultBody: '甲' });
    // Runs once with added text and once with the Default Value alone, giving '甲，乙' and '甲'. The
    // typed title is the reason for creating the row in both rounds.
    for (const write of [(box: Box) => box.write('，乙'), () => {}]) {
      const box = await drawNew();
      await expect.poll(box.lines).toEqual(['甲']);
      box.modal.saves.title.type('燈塔');
      write(box);
      // Remembered before the dialog is removed, as the editor is gone afterwards.
      const body = box.lines().join('');
      await box.closeWithoutAsking();
      const { id } = (await site.tables.customRows.all()).at(-1)!;
      await expect.poll(() => copyText(id)).toContain(body);
      const again = await drawNew({ rowId: id });
      await expect.poll(again.lines).toEqual([body]);
      // The exact comparison would notice a Default Value that is inserted again on reopening, for
      // example as a second line '甲'.
      await expect.poll(() => lines(id)).toEqual([body]);
    }
  });
});

test('text in a new row that cannot be created is shown as not saved, and is saved when the connection is back', async () => {
  const { site, drawNew, copyText } = await openTable();
  const box = await drawNew();
  // Starts the repeated saving now, and hands the function that ends it to the test runner, so it
  // does not run on into other tests.
  onTestFinished(saveAgainWhileFailed(box.modal, ALWAYS_ONLINE));
  const end = await site.disturb({ cut: true });
  box.write('斷線時寫的');
  await passTimeUntil(() => box.hint() === 'error');
  await end();
  await passTimeUntil(() => box.hint() === 'saved');
  expect(await copyText(box.modal.creation.rowId()!)).toContain('斷線時寫的');
});

describe('text in a new row whose dialog was closed before the site has created the row', () => {
  // The refusal comes either at once or 2500 ms after the request arrived, when the closing has
  // already been going on for a while.
  test.each([0, 2500])('can be copied if the site refuses after %i ms', async (lateMs) => {
    const { site, drawNew, copied, expectError } = await openTable();
    const box = await drawNew();
    const creating = await site.hold(rowEndpoints.create);
    await site.disturb({
      method: rowEndpoints.create.method,
      path: rowEndpoints.create.path,
      answer: { status: 403 },
    });
    box.modal.saves.title.type('燈塔');
    box.write('不能寫的');
    // Not awaited yet, because the creation is still held. The refusal has to arrive while the
    // dialog is being closed.
    const closed = box.closeWithoutAsking();
    await creating.arrived();
    await passTime(lateMs);
    await creating.release();
    await closed;
    const lastToast = () => box.toasts.getState().messages.at(-1);
    await expect.poll(() => lastToast()?.title).toBe('「燈塔」的內容有修改沒有存起來');
    lastToast()!.action!.run();
    await expect.poll(() => copied).toEqual(['不能寫的']);
    await expectError('The site refused a change that was sent later');
  });

  test('is saved when the site is back', async () => {
    const { site, drawNew, copyText, count } = await openTable();
    const box = await drawNew();
    // Unlike the 403 above, a 503 is treated as temporary, so the window keeps trying after its
    // dialog was closed.
    const end = await site.disturb({ answer: { status: 503 } });
    box.write('維護時寫的');
    const closed = box.closeWithoutAsking();
    // The requests of an open dialog end after fewer tries.
    await passTimeUntil(async () => (await count(rowEndpoints.create)) > 15);
    await end();
    await passTimeUntil(() => box.modal.creation.rowId());
    await closed;
    await expect.poll(() => copyText(box.modal.creation.rowId()!)).toContain('維護時寫的');
  });
});

describe('if a new row is opened again while its text is still being saved, that text and what is typed then are both kept', () => {
  test.each([
    ['on a slow site', 0],
    ['if the first save fails', 1],
  ])('%s', async (_case, failures) => {
    const { site, drawNew, lines, copyText, count } = await openTable();
    const box = await drawNew();
    const { method, path } = rowEndpoints.update;
    if (failures > 0) await site.disturb({ method, path, answer: { status: 500 }, times: failures });
    const saving = await site.hold(rowEndpoints.update);
    box.write('先寫的');
    const closed = box.closeWithoutAsking();
    // An update of the row can only be sent once the row exists, so the last row in the table is
    // the new one.
    await saving.arrived();
    const { id } = (await site.tables.customRows.all()).at(-1)!;
    const again = await drawNew({ rowId: id });
    // Written before the test waits for `bodyLoaded`, while the first text is still held on its
    // way to the site.
    again.write('後寫的');
    await expect.poll(() => count(readUpdates)).toBe(1);
    await passTime(2000);
    await saving.release();
    await closed;
    await passTimeUntil(() => again.body().bodyLoaded);
    // The two texts come from different windows, so only their presence is checked and not their
    // order.
    for (const words of ['先寫的', '後寫的']) {
      await expect.poll(() => lines(id)).toContain(words);
      await expect.poll(() => copyText(id)).toContain(words);
    }
  });
});

describe('a body that was changed outside the editor', () => {
  test('is added to the stored updates by one of two windows, and never by a reader', async () => {
    const { site, lin, rowId, draw, open, openAs, lines, copyText } = await openTable({
      content: bodyOf('舊的'),
    });
    const first = await open();
    first.write('。');
    await first.modal.saves.flushEverything();
    await first.closeWithoutAsking();
    // Changes the body without an editor, after the first window has stored updates for '舊的。'. The
    // stored updates and the content now differ.
    await site.services.customData.rewrite(rowId, ['改寫的']);

    const reader = await open(await openAs('wu'));
    // A reader may not write, so it still shows the stored updates until an editing window has
    // added the new body.
    expect(reader.lines()).toEqual(['舊的。']);
    const [mine, theirs] = [await draw(lin), await draw(await openAs('chen'))];
    for (const box of [mine, theirs, reader]) await expect.poll(box.lines).toEqual(['改寫的']);
    // If both editing windows had added the body, the line would be there twice.
    expect(await lines()).toEqual(['改寫的']);
    await expect.poll(async () => (await site.tables.rowCachedCopies.get(rowId))?.body_written_at).toBeNull();
    expect(await copyText()).toContain('改寫的');
  });
});

describe('when requests fail', () => {
  test('unsaved text is reported, keeps the dialog open once, and is saved once after it was closed', async () => {
    const { site, open, lines, expectError } = await openTable();
    const box = await open();
    // Cuts only the requests below this path, so the rest of the site still answers.
    const end = await site.disturb({ path: '/custom-data/api/rows/*', cut: true });
    box.write('斷線時寫的');
    await expect.poll(() => box.body().bodySaveFailed).toBe(true);
    // The first request to close is turned down because text is unsaved. The second one goes
    // through, so nobody is locked in the dialog.
    await box.modal.close.requestClose();
    expect(box.page.closes).toBe(0);
    await box.modal.close.requestClose();
    expect(box.page.closes).toBe(1);
    await box.closeWithoutAsking();
    expect(box.page.warnings).toEqual([]);
    await end();
    await expect.poll(lines).toEqual(['斷線時寫的']);
    await expectError('Failed to save an update');
  });

  test('text that the site refuses for good can be copied after the dialog was closed', async () => {
    const { site, open, copied, expectError } = await openTable();
    const box = await open();
    await site.disturb({ method: sendUpdate.method, path: sendUpdate.path, answer: { status: 403 } });
    box.write('不能寫的');
    await expect.poll(() => box.body().bodySaveFailed).toBe(true);
    await box.closeWithoutAsking();
    await expect.poll(() => box.toasts.getState().messages.at(-1)?.action?.label).toBe('複製內容');
    box.toasts.getState().messages.at(-1)!.action!.run();
    await expect.poll(() => copied).toEqual(['不能寫的']);
    // Two messages are expected: one from the open dialog, and one from the sending that went on
    // after it was closed.
    await expectError('Failed to save an update');
    await expectError('The site refused a change that was sent later');
  });

  test('an update whose response was lost is applied once', async () => {
    const { site, open, lines } = await openTable();
    const box = await open();
    // The site stores the update but the window does not hear of it, twice, so the same update is
    // sent again.
    await site.disturb({ method: sendUpdate.method, path: sendUpdate.path, loseResponse: true, times: 2 });
    box.write('一次');
    await expect.poll(lines).toEqual(['一次']);
    await expect.poll(box.hint).toBe('saved');
    // Checked again after 'saved', when the repeated sending has ended and a doubled text would be
    // visible.
    expect([await lines(), box.lines()]).toEqual([['一次'], ['一次']]);
  });

  test('a body that could not be read shows that, and is read again', async () => {
    const { site, draw } = await openTable({ content: bodyOf('一') });
    await site.disturb({
      method: readUpdates.method,
      path: readUpdates.path,
      answer: { status: 503 },
      times: 1,
    });
    const box = await draw();
    // `draw` is used above because this state lies before the body is loaded. Only one read fails,
    // so the next one succeeds and must also clear the flag.
    await expect.poll(() => box.body().bodyReadFailed).toBe(true);
    await expect.poll(box.lines).toEqual(['一']);
    expect(box.body().bodyReadFailed).toBe(false);
  });
});

test('a dialog that was opened offline only shows its body, even when the connection returns', async () => {
  const { draw, count, lin } = await openTable({ content: bodyOf('一') });
  // The connection is already off when the dialog is drawn, so its first read fails. After the
  // connection returns, the body is read but stays read-only, and nothing is written.
  const box = await draw(lin, { beforeDraw: () => setOnline(false) });
  await expect.poll(() => box.body().bodyReadFailed).toBe(true);
  setOnline(true);
  await expect.poll(box.lines).toEqual(['一']);
  expect(box.editor().isEditable).toBe(false);
  await box.modal.saves.flushEverything();
  expect([await count(sendUpdate), await count(rowEndpoints.update)]).toEqual([0, 0]);
});

test('if 內容 is hidden and shown again, the same body continues', async () => {
  const { open, draw, lines, copyText } = await openTable();
  const box = await open();
  box.write('一');
  await box.show(false);
  await expect.poll(copyText).toContain('一');
  await box.show(true);
  await expect.poll(box.lines).toEqual(['一']);
  box.write('二');
  // '一二' shows that the second text continued the earlier body instead of starting a new one.
  await expect.poll(lines).toEqual(['一二']);

  // `undefined` selects the default device. The card is hidden from the start here, and even a
  // flush must not build the parts of a live body.
  const hidden = await draw(undefined, { hidden: true });
  await hidden.modal.saves.flushEverything();
  expect(hidden.body().parts).toBeNull();
});

test('a row opens from the device if nobody has changed its table, and otherwise requests only new updates', async () => {
  const { site, lin, rowId, open, count } = await openTable();
  // The copy only counts as current if the change mark of the table is known and equal, so the
  // device connects before the first opening.
  await lin.connect();
  const first = await open();
  first.write('一');
  await first.modal.saves.flushEverything();
  await first.closeWithoutAsking();

  async function readsOfAnOpening(): Promise<number> {
    const before = await count(readUpdates);
    const box = await open();
    // The counter goes on over all openings, so only the difference belongs to this one. Each try
    // opens and closes a window of its own.
    const reads = (await count(readUpdates)) - before;
    expect(box.lines()).toEqual(['一']);
    await box.closeWithoutAsking();
    return reads;
  }
  // The change mark of the text that was just written must sync first.
  await expect.poll(readsOfAnOpening).toBe(0);

  await site.services.customData.append(rowId, ['二']);
  // The copy on the device may first show only '一'. The newer update is then added to it, so the
  // lines are polled.
  await expect.poll((await open()).lines).toEqual(['一', '二']);
});
