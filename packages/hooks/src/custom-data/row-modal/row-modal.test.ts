/*
 * Runs the dialog of a row against a simulated site and compares what was typed with the site's
 * tables, the hint, the warnings and the words handed back for copying. Each test makes its own
 * table through `openTable`, opens the stored row or a new one, and then types, flushes, closes or
 * sends the last changes. Requests are held, cut or answered with an error to fix the order of
 * events. Waiting time inside the dialog is passed by hand with `timers.pass`, while `expect.poll`
 * waits for requests to finish.
 */
import { rowEndpoints, ROWS_PATH } from '@velmora/core/custom-data/row/row-endpoints';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { rowHistoryBasePath } from '@velmora/core/custom-data/row-modal/row-history';
import { readRow, saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import { readHistory, readHistoryRecord } from '@velmora/core/history/history-requests';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { createPage } from '@velmora/core/document/page-requests';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import { openRowBox, type RowBoxOptions } from '@velmora/test-kit/custom-data/open-row-box';
import { openSite } from '@velmora/test-kit/site/open-site';
import { loseFromPost } from '@velmora/test-kit/site/lose-from-post';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { createUnsavedRows } from '../unsaved-rows/unsaved-rows';
import { saveAgainWhileFailed } from './save-again-while-failed';

/**
 * Keyed by the name of the card, with 標題 for the title, and not by field id. `openTable` turns the
 * names into layout entries.
 */
type CardSettings = Record<string, { required?: true; default_value?: unknown }>;

/** 林怡君's table of books, and a view with the given settings for its cards. */
async function openTable(cards: CardSettings = {}) {
  const { site, http } = await openSite();
  const { customData } = site.services;
  const { tableId, fieldIds, rowIds } = customData.makeTable({
    name: '書籍',
    fields: { 備註: { type: 'string' }, 網址: { type: 'url' } },
    rows: [{ title: '潮間帶', values: { 備註: '舊' } }],
    grants: [{ kind: MEMBER_KIND, id: 'chen', words: ['edit_rows'] }],
  });
  // An entry is `title` or `field:` with the field's id, the same form in which the dialog reports
  // flagged cards. Spreading the settings of a card that has none adds nothing.
  const viewId = customData.makeView({
    kind: 'board',
    tableId,
    name: '書',
    field_layout: ['標題', '備註', '網址'].map((name) => ({
      entry: name === '標題' ? 'title' : `field:${fieldIds[name]!}`,
      width: 'third',
      hidden: false,
      ...cards[name],
    })),
  });
  const rowId = rowIds[0]!;
  return {
    site,
    http,
    viewId,
    tableId,
    rowId,
    note: fieldIds.備註!,
    link: fieldIds.網址!,
    /** The title and values that the site has stored for a row. */
    stored(id = rowId) {
      // Joins the title and the first value of each field, and drops what is empty. The untouched
      // row has no 網址, so it gives `潮間帶 舊`.
      const { title, values } = site.tables.customRows.get(id)!;
      return [title, ...Object.values(fieldIds).map((field) => values[field]?.[0])].filter(Boolean).join(' ');
    },
    // Starts at 1 for the row made above, so 2 means that exactly one row was added.
    rows: () => site.tables.customRows.all().filter((row) => row.tableId === tableId).length,
    // The given options come last, so a test can replace the client, the row or the table.
    // `openNew` differs only in passing no `rowId`, which makes it the dialog of a new row.
    open: (options: Partial<RowBoxOptions> = {}) => openRowBox({ http, tableId, viewId, rowId, ...options }),
    openNew: (options: Partial<RowBoxOptions> = {}) => openRowBox({ http, tableId, viewId, ...options }),
  };
}

/**
 * Matches the requests that save changes to a row. Reads and the POST that creates a row still get
 * through.
 */
const SAVES = { method: 'PATCH', path: `${ROWS_PATH}/*` };

test('a new row is created once for everything that is typed, even if the site responds late', async () => {
  const { site, openNew, note, stored } = await openTable({ 網址: { default_value: 'https://a.example' } });
  const creating = site.hold(rowEndpoints.create);
  const { modal, page, timers, hint } = await openNew();
  modal.saves.title.type('燈塔');
  modal.fields.change(note, '第一');
  // This needs the id of a row that does not exist yet. It has to share the one creation that the
  // typing causes, which the count of 1 below checks.
  const upload = modal.creation.withRow((id) => id);
  await timers.pass(800);
  await creating.arrived();
  // The creation has already reached the site, so 第二 has to follow in a save of its own once the
  // row has an id.
  modal.fields.change(note, '第二');
  expect(hint()).toBe('saving');
  creating.release();

  const id = await upload;
  await expect.poll(hint).toBe('saved');
  expect(stored(id)).toBe('燈塔 第二 https://a.example');
  expect(site.askedFor(rowEndpoints.create)).toHaveLength(1);
  expect(page.row.id).toBe(id);
});

test('a new row is not created twice if the response was lost', async () => {
  const { site, openNew, rows } = await openTable();
  const { modal, hint, page } = await openNew();
  const bringBack = loseFromPost(site);
  modal.saves.title.type('燈塔');
  await modal.close.requestClose();
  // The site already has the second row, but its response never came. The dialog can only show an
  // error and stay open.
  expect([hint(), page.closes, rows()]).toEqual(['error', 0, 2]);

  bringBack();
  modal.saves.title.type('燈塔管理員');
  await modal.close.requestClose();
  // The count is still 2: the second attempt went on with the row that the first one had made, and
  // gave it the longer title.
  expect([page.closes, rows(), page.row.title]).toEqual([1, 2, '燈塔管理員']);
});

test('a new row whose dialog is closed at once is saved completely, even if creating it failed at first', async () => {
  const { site, openNew, note, stored } = await openTable();
  // Only the first POST is cut. `sendLastChanges` has to try again by itself, since no dialog is
  // left in which the person could do so.
  site.disturb({ method: 'POST', path: ROWS_PATH, cut: true, times: 1 });
  const { modal, page } = await openNew();
  modal.saves.title.type('燈塔');
  modal.fields.change(note, '新');
  await modal.sendLastChanges();
  expect([page.warnings, stored(page.row.id!)]).toEqual([[], '燈塔 新']);
});

test.each([0, 1])(
  'a new row is saved completely when the connection is back long after its dialog was closed (%i earlier saves failed)',
  async (failedSaves) => {
    const { site, openNew, note, stored } = await openTable();
    const { modal, page } = await openNew();
    let tries = 0;
    // `++tries > 0` is true for each request, so this cuts all of them and counts them on the way.
    const bringBack = site.disturb({ cut: true, picks: () => ++tries > 0 });
    modal.saves.title.type('燈塔');
    modal.fields.change(note, '新');
    for (let save = 0; save < failedSaves; save++) await modal.saves.flushEverything();
    const sent = modal.sendLastChanges();
    // The requests of an open dialog end after fewer tries.
    const before = tries;
    // Passing 15 tries shows that the last changes are sent with more patience than the saves of
    // an open dialog. Only then does the connection return, so a late try has to create the row.
    await expect.poll(() => tries - before).toBeGreaterThan(15);
    bringBack();
    await sent;
    expect([page.warnings, stored(page.row.id!)]).toEqual([[], '燈塔 新']);
  },
);

test('a new row that only has Default Values is neither created nor shown as saved', async () => {
  const { site, openNew } = await openTable({
    標題: { default_value: '未命名' },
    備註: { default_value: '待補' },
  });
  const { modal, page, hint } = await openNew();
  // The Default Value is in the draft, yet it does not count as an edit. That is why the flush,
  // the close and the last sending below cause no creation, and the hint stays `idle`.
  expect(modal.saves.title.store.getState().draft).toBe('未命名');
  await modal.saves.flushEverything();
  await modal.close.requestClose();
  await modal.sendLastChanges();
  expect([hint(), page.closes, page.warnings]).toEqual(['idle', 1, []]);
  expect(site.askedFor(rowEndpoints.create)).toEqual([]);
});

test('a new row of which only a field was filled in closes at once, with its default title saved', async () => {
  const { openNew, note, stored } = await openTable({ 標題: { default_value: '未命名' } });
  const { modal, page } = await openNew();
  modal.fields.change(note, '新');
  // One request is enough to close. The title was never typed, but its Default Value goes along
  // with the row that the note causes to be created.
  await modal.close.requestClose();
  expect([page.closes, stored(page.row.id!)]).toEqual([1, '未命名 新']);
});

test('a field that was left empty on purpose stays empty, whatever its Default Value is', async () => {
  const { openNew, note, stored } = await openTable({
    備註: { default_value: '待補' },
    網址: { default_value: 'https://a.example' },
  });
  // An override of null means empty on purpose and wins over 待補. 網址 has no override, so its
  // Default Value is still stored.
  const { modal, page } = await openNew({ overrides: () => [{ fieldId: note, value: null }] });
  modal.saves.title.type('燈塔');
  await modal.close.requestClose();
  expect(stored(page.row.id!)).toBe('燈塔 https://a.example');
});

test('a value that the site refuses is named, and the others are saved', async () => {
  const { open, note, link, stored } = await openTable();
  const { modal, page, timers, hint } = await open();
  modal.fields.change(link, 'abc');
  modal.fields.change(note, '新');
  await timers.pass(800);
  // The refused 網址 does not hold back the note. The hint can say `saved` because the refusal is
  // reported by the warning, and `abc` is handed back as lost words.
  await expect.poll(hint).toBe('saved');
  expect(stored()).toBe('潮間帶 新');
  expect([page.warnings, page.lostWords]).toEqual([['「網址」沒有儲存：請輸入完整的網址。'], ['abc']]);

  modal.fields.change(link, 'abc');
  await modal.saves.flushEverything();
  // A refused value leaves `pending`, so it is not sent again and again. Nothing else was changed
  // this time, so the hint returns to `idle` instead of `saved`.
  expect([hint(), modal.fields.store.getState().pending]).toEqual(['idle', {}]);
});

test('text typed into a field that a colleague has removed meanwhile can be copied', async () => {
  const { site, tableId, note, open } = await openTable();
  let { fields } = site.tables.customTables.get(tableId)!;
  // `table` reads the variable each time it is asked. After the reassignment below, the dialog
  // sees the same shorter list of fields as the site.
  const { modal, page } = await open({ table: () => ({ id: tableId, fields }) as CustomTable });
  modal.fields.change(note, '打了很久的字');
  fields = fields.filter(({ id }) => id !== note);
  site.tables.customTables.patch(tableId, { fields });
  await modal.saves.flushEverything();
  expect(page.warnings).toEqual(['「備註」沒有儲存：這個欄位不能修改，或是已經停用。']);
  expect(page.lostWords).toEqual(['打了很久的字']);
});

test('if two people change one list of values, both changes are kept', async () => {
  const { site, tableId, rowId, note, open } = await openTable();
  const fields = site.tables.customTables
    .get(tableId)!
    .fields.map((field) => (field.id === note ? { ...field, is_multiple: true } : field));
  site.tables.customTables.patch(tableId, { fields });
  const store = (...tags: string[]) => site.tables.customRows.patch(rowId, { values: { [note]: tags } });
  const stored = () => site.tables.customRows.get(rowId)!.values[note];
  store('海', '舊');
  const { modal } = await open({ table: () => ({ id: tableId, fields }) as CustomTable });
  // The dialog started from 海 and 舊, so this change means: add 我的. The colleague's list below
  // means: remove 海 and add 同事的. Sending the whole list as typed would undo the colleague's part.
  modal.fields.change(note, ['海', '舊', '我的']);
  store('舊', '同事的');
  const saving = site.hold(rowEndpoints.saveValues);
  const flushed = modal.saves.flushEverything();
  await saving.arrived();
  // Typed while the first save is held. Compared with the list before, it removes 舊 and adds 後來的.
  // 海 is still in it, but the colleague's removal stands, which leaves 我的, 後來的 and 同事的.
  modal.fields.change(note, ['海', '我的', '後來的']);
  saving.release();
  await flushed;
  await modal.saves.flushEverything();
  expect(stored()).toEqual(['我的', '後來的', '同事的']);
});

test('`flush` waits for what was typed during a save', async () => {
  const { site, open, note, stored } = await openTable();
  const { modal, page } = await open();
  const saving = site.hold(rowEndpoints.saveValues);
  modal.fields.change(note, '一');
  void modal.fields.flush();
  await saving.arrived();
  modal.fields.change(note, '二');
  // Begins while 一 is still held at the site and 二 is not yet sent. The conversion has to wait for
  // both, because it moves the row to the trash and 二 would otherwise miss it.
  const converted = modal.convert.getState().convert({ parentId: null, deleteRow: true, pages: () => [] });
  saving.release();
  await converted;
  expect(stored()).toBe('潮間帶 二');
  expect(page.openedPages).toHaveLength(1);
});

test('a row moves to the trash together with what was typed last, or not at all', async () => {
  const { site, open, note, stored } = await openTable();
  const { modal, page } = await open();
  modal.fields.change(note, '剛打的字');
  // This only saves the edits and tells whether the caller may go on; it does not move the row
  // itself. The given words become part of the warning if the saving fails, as below.
  expect(await modal.sendEditsBefore('丟到垃圾桶')).toBe(true);
  expect(stored()).toBe('潮間帶 剛打的字');

  site.disturb({ ...SAVES, answer: { status: 503 } });
  modal.fields.change(note, '斷線時打的字');
  expect(await modal.sendEditsBefore('丟到垃圾桶')).toBe(false);
  expect(page.warnings).toEqual(['剛才的修改還沒存起來，所以沒有丟到垃圾桶。請確認連線之後再試一次。']);
});

test('a dialog that is opened again saves after the previous one, even if that is slower', async () => {
  const { site, open, note, stored } = await openTable();
  const first = await open();
  const saving = site.hold(rowEndpoints.saveValues);
  first.modal.fields.change(note, '一');
  const gone = first.modal.sendLastChanges();
  await saving.arrived();

  const second = await open();
  second.modal.fields.change(note, '二');
  const sent = second.modal.saves.flushEverything();
  // 一 is released only after the second dialog has begun to save. If that dialog had not waited, 一
  // could be written last and replace 二.
  saving.release();
  await Promise.all([gone, sent]);
  expect(stored()).toBe('潮間帶 二');
});

test('a dialog saves after a change that was made in a list before it was opened, even if that waits for the connection', async () => {
  const { site, http, rowId, open, note, stored } = await openTable();
  const unsaved = createUnsavedRows();
  const saving = site.hold(rowEndpoints.saveValues);
  const values = { [note]: '一' };
  // The save of the list is entered in the same record of unsaved changes that the dialog is given
  // below. That shared record is what connects the two.
  const inList = unsaved.save(rowId, { field_values: values }, () =>
    saveFieldValues(http, rowId, values, null, null, {}, { isPatient: true }),
  );
  await saving.arrived();

  const { modal } = await open({ unsaved });
  modal.fields.change(note, '二');
  const sent = modal.saves.flushEverything();
  // If the dialog did not wait, its save would reach the site during these reads.
  for (let read = 0; read < 5; read++) await readRow(http, rowId);
  saving.release();
  await Promise.all([inList, sent]);
  expect(stored()).toBe('潮間帶 二');
});

test('what is typed into a new row that is opened again is saved after what its first dialog is still saving', async () => {
  const { site, http, open, openNew, stored } = await openTable();
  const unsaved = createUnsavedRows();
  const first = await openNew({ unsaved });
  first.modal.saves.title.type('一');
  // Only the update is held, so the creation gets through. The row then has an id and can be
  // opened again while the first dialog is still saving its title.
  const saving = site.hold(rowEndpoints.update);
  const gone = first.modal.sendLastChanges();
  await saving.arrived();

  const id = first.page.row.id!;
  const second = await open({ unsaved, rowId: id });
  second.modal.saves.title.type('二');
  const sent = second.modal.saves.flushEverything();
  // If the dialog did not wait, its save would reach the site during these reads.
  for (let read = 0; read < 5; read++) await readRow(http, id);
  saving.release();
  await Promise.all([gone, sent]);
  expect(stored(id)).toBe('二');
});

test('typed text stays if a colleague changes the row, and a title that was not edited is updated', async () => {
  const { site, open, rowId, note, stored } = await openTable();
  const { modal, page, timers } = await open();
  const draft = () => modal.saves.title.store.getState().draft;

  site.services.customData.edit(rowId, { title: '吳的標題' });
  modal.fields.change(note, '新');
  await modal.saves.flushEverything();
  // The title was not typed in, so the draft follows the row that the save brought back.
  expect(draft()).toBe('吳的標題');

  modal.saves.title.type('吳的標題二');
  site.services.customData.edit(rowId, { title: '又改了', values: { 網址: 'https://b.example' } });
  await modal.saves.readAgain();
  // Now the draft holds typed text. The read updates the row of the page to 又改了 but must leave the
  // draft alone.
  expect([draft(), page.row.title]).toEqual(['吳的標題二', '又改了']);
  await timers.pass(600);
  // The three parts come from different saves: the title typed last, the note saved earlier and
  // the colleague's 網址. Sending the title must not write old values over the other two.
  await expect.poll(stored).toBe('吳的標題二 新 https://b.example');
});

test('if two people type in one card at the same time, the later save wins, and the 版本紀錄 has the other text', async () => {
  const { http, site, rowId, open, note, stored } = await openTable();
  // The second dialog uses the login of a colleague, who may edit because `openTable` grants
  // `edit_rows`. Both dialogs are open before either of them types.
  const [mine, theirs] = [await open(), await open({ http: (await signInOn(site, 'chen')).http })];
  for (const { modal } of [mine, theirs]) {
    const words = modal === mine.modal ? '我的' : '他的';
    modal.saves.title.type(words);
    modal.fields.change(note, words);
  }
  await mine.modal.saves.flushEverything();
  await theirs.modal.saves.flushEverything();
  // Everything in this dialog has been saved, so its draft no longer counts as typed text and
  // takes over 他的.
  await mine.modal.saves.readAgain();
  expect([stored(), mine.modal.saves.title.store.getState().draft]).toEqual(['他的 他的', '他的']);
  expect([...mine.page.warnings, ...theirs.page.warnings]).toEqual([]);

  const path = rowHistoryBasePath(rowId);
  const records = await readHistory(http, path);
  const contents = await Promise.all(records.map(({ id }) => readHistoryRecord(http, path, id)));
  // Looks for one record that has both the title and the note of the earlier save, so the replaced
  // text can still be found as a whole.
  expect(
    contents.map(({ content }) => [content.title, (content.values as FieldValues)[note]]),
  ).toContainEqual(['我的', '我的']);
});

test('what is typed is saved even if a colleague has deleted the view', async () => {
  const { site, viewId, open, openNew, note, stored } = await openTable();
  const [{ modal, hint, page, timers }, fresh] = [await open(), await openNew()];
  // Both dialogs were opened with this view. Saving to the stored row and creating the new one
  // must each work without it, and `isGone` must stay false because the row still exists.
  site.tables.tableViews.remove(viewId);
  modal.saves.title.type('退潮');
  modal.fields.change(note, '新');
  await timers.pass(800);
  await expect.poll(hint).toBe('saved');
  expect([stored(), modal.gone.getState().isGone, page.warnings]).toEqual(['退潮 新', false, []]);

  fresh.modal.saves.title.type('燈塔');
  await fresh.modal.close.requestClose();
  expect(stored(fresh.page.row.id!)).toBe('燈塔');
});

test('a dialog shows that a colleague has deleted its row, until the row is restored', async () => {
  const { site, open, rowId, stored } = await openTable();
  const { modal } = await open();
  const isGone = () => modal.gone.getState().isGone;
  site.tables.customRows.patch(rowId, { trashedAt: site.time() });
  await modal.saves.readAgain();
  expect(isGone()).toBe(true);

  site.tables.customRows.patch(rowId, { trashedAt: null });
  // Typing is still accepted while the row counts as gone. The successful save after the restoring
  // also clears `isGone`, without another read.
  modal.saves.title.type('又回來了');
  await modal.saves.flushEverything();
  expect([isGone(), stored()]).toEqual([false, '又回來了 舊']);

  // This time the view was deleted, not the row.
  site.tables.tableViews.all().forEach(({ id }) => site.tables.tableViews.remove(id));
  await modal.saves.readAgain();
  expect(isGone()).toBe(false);
});

test('a read that began before a save does not restore the old row', async () => {
  const { site, open, note } = await openTable();
  const { modal, page } = await open();
  // Held at the response, the read has already taken the old row from the site. It arrives after
  // the saves, although what it says is older.
  const reading = site.hold(rowEndpoints.read, { at: 'response' });
  const read = modal.saves.readAgain();
  await reading.arrived();
  modal.saves.title.type('新的');
  modal.fields.change(note, '新');
  await modal.saves.flushEverything();
  reading.release();
  await read;
  // The late response must change neither the title nor the note. Taking whichever response
  // arrives last would bring back 潮間帶 and 舊.
  expect([page.row.title, page.row.field_values[note]]).toEqual(['新的', '新']);
  expect(modal.saves.title.store.getState().draft).toBe('新的');
});

test('if saves and reads are from the same second, no old row is shown, whatever the order of the responses', async () => {
  const { site, http, open, note } = await openTable();
  // Gives each row that comes back the same `updated_at`. The dialog then cannot tell from the
  // time which of two responses is newer.
  const inSeconds: HttpClient = {
    ...http,
    async json(...asked) {
      const answer = await http.json(...asked);
      return isPlainRecord(answer) ? { ...answer, updated_at: '2026-07-15T02:00:00Z' } : answer;
    },
  };
  const { modal, page } = await open({ http: inSeconds });
  // The answer to the read was made before the title was saved, and the answer to the title before
  // the note was. Each lacks a later change, and both are let go together.
  const held = [rowEndpoints.read, rowEndpoints.update].map((each) => site.hold(each, { at: 'response' }));
  const read = modal.saves.readAgain();
  await held[0]!.arrived();
  modal.saves.title.type('新的');
  const titleSaved = modal.saves.flushTitle();
  await held[1]!.arrived();
  modal.fields.change(note, '新');
  const noteSaved = modal.fields.flush();

  for (const each of held) each.release();
  await Promise.all([read, titleSaved, noteSaved]);
  expect([page.row.title, page.row.field_values[note]]).toEqual(['新的', '新']);
  expect(modal.saves.title.store.getState().draft).toBe('新的');
});

test('without a connection, the first attempt to close keeps the dialog open, and after the second the edits wait for it', async () => {
  const { site, open, note, stored } = await openTable();
  const { modal, page, hint } = await open();
  const endTrouble = site.disturb({ ...SAVES, cut: true });
  modal.saves.title.type('新的');
  modal.fields.change(note, '新');
  await modal.close.requestClose();
  // The first request to close waits for the save, sees it fail and keeps the dialog open. From
  // here, leaving could lose the edits, which `leaveMayLose` reports.
  expect([page.closes, hint(), modal.leaveMayLose(false)]).toEqual([0, 'error', true]);
  await modal.convert.getState().convert({ parentId: null, deleteRow: true, pages: () => [] });
  expect(modal.convert.getState().error).toBe('剛才的修改還沒存起來，所以沒有轉換。請確認連線之後再試一次。');
  // Converting and restoring both work on the row as the site has it. They stop with a message for
  // as long as edits are unsaved.
  await expect(modal.history.getState().beforeRestore()).rejects.toThrow('所以沒有還原');

  await modal.close.requestClose();
  expect(page.closes).toBe(1);
  const sent = modal.sendLastChanges();
  // Checked while the connection is still cut: the dialog has closed, but nothing has been stored
  // yet.
  expect(stored()).toBe('潮間帶 舊');
  endTrouble();
  await sent;
  expect([stored(), page.warnings]).toEqual(['新的 新', []]);
});

test('edits that waited long for the connection replace what a colleague has typed since', async () => {
  const { site, open, rowId, note, stored } = await openTable();
  const { modal, page } = await open();
  // The first save is delayed and then cut, so the colleague's edit reaches the site before the
  // next try. That try replaces 同事的 with 新: a field with a single value is not merged as a list
  // is.
  site.disturb({ ...SAVES, lateMs: 30, cut: true, times: 1 });
  modal.fields.change(note, '新');
  const sent = modal.sendLastChanges();
  site.services.customData.edit(rowId, { values: { 備註: '同事的' } });
  await sent;
  expect([stored(), page.warnings]).toEqual(['潮間帶 新', []]);
});

test('after the close, edits are only called lost if the site does not have them', async () => {
  const { site, open, note, stored } = await openTable();
  const { modal, page } = await open();
  modal.fields.change(note, '新');
  // The site saves the value, but is restarting when it is sent again.
  site.disturb({ ...SAVES, loseResponse: true, times: 1 });
  // Only saves get this answer; reads still work. The dialog can find 新 in the stored row and has
  // no reason to warn.
  const restarted = site.disturb({ ...SAVES, answer: { status: 503 } });
  await modal.sendLastChanges();
  expect([stored(), page.warnings]).toEqual(['潮間帶 新', []]);
  restarted();

  // The save fails again, but a read can show that the site still has 新 and not 更新. The warning
  // can therefore say 沒有 with certainty.
  site.disturb({ ...SAVES, answer: { status: 500 } });
  modal.fields.change(note, '更新');
  await modal.sendLastChanges();
  modal.fields.change(note, '又更新');
  // With reads cut as well, nobody can tell whether the save arrived. The second warning says
  // 可能沒有, and the text is handed back in both cases.
  site.disturb({ method: 'GET', cut: true });
  await modal.sendLastChanges();
  expect(page.warnings).toEqual(['沒有', '可能沒有'].map((words) => `「潮間帶」有修改${words}存起來：備註`));
  expect(page.lostWords).toEqual(['更新', '又更新']);
});

test('a dialog can be closed even if the site does not respond', async () => {
  const { site, open, note } = await openTable();
  const { modal, page, timers } = await open();
  const saving = site.hold(rowEndpoints.saveValues);
  modal.fields.change(note, '新');
  const first = modal.close.requestClose();
  await saving.arrived();
  // Ten seconds are enough for the first request to stop waiting, and the dialog stays open. The
  // second request closes after 2 more seconds, even with the save still held.
  await timers.pass(10_000);
  await first;
  expect(page.closes).toBe(0);
  const second = modal.close.requestClose();
  await timers.pass(2000);
  await second;
  expect(page.closes).toBe(1);
  saving.release();
  await modal.sendLastChanges();
  // Closing did not give up the held save. It succeeds once released, so there is nothing to warn
  // about.
  expect(page.warnings).toEqual([]);

  const impatient = await open();
  const savingAgain = site.hold(rowEndpoints.saveValues);
  impatient.modal.fields.change(note, '更新');
  const both = [impatient.modal.close.requestClose()];
  await savingAgain.arrived();
  // The second request comes while the first is still waiting. It closes 2 seconds later, after 5
  // seconds in all and not 10, and the two requests lead to one close.
  await impatient.timers.pass(3000);
  both.push(impatient.modal.close.requestClose());
  await impatient.timers.pass(2000);
  await Promise.all(both);
  expect(impatient.page.closes).toBe(1);
  // The second attempt to close did not wait until the request without a response was sent again.
  expect(site.askedFor(rowEndpoints.saveValues)).toHaveLength(1);
  savingAgain.release();
  await impatient.modal.sendLastChanges();
  expect(impatient.page.warnings).toEqual([]);
});

test('a dialog that had to stay open for a slow site closes as soon as everything is saved', async () => {
  const { site, open, note, stored } = await openTable();
  const { modal, page, timers } = await open();
  const saving = site.hold(rowEndpoints.saveValues);
  modal.fields.change(note, '新');
  const closing = modal.close.requestClose();
  await saving.arrived();
  await timers.pass(10_000);
  await closing;
  expect(page.closes).toBe(0);
  saving.release();
  // Nobody asks to close again here. The earlier request is remembered, and the dialog closes once
  // the save is through.
  await expect.poll(() => page.closes).toBe(1);
  expect(stored()).toContain('新');
});

test('a row is not saved until its empty required card is filled', async () => {
  const { open, note, stored } = await openTable({ 備註: { required: true } });
  const { modal, page, timers } = await open();
  const { hold, fields } = modal;
  fields.change(note, '');
  modal.saves.title.type('新的');
  await timers.pass(800);
  // One empty required card holds back the whole row, the new title included. `focusAsks` stays 0
  // because a save by timer must not pull the person away from typing.
  expect(hold.store.getState()).toMatchObject({ held: true, flagged: [`field:${note}`], focusAsks: 0 });
  fields.change(note, '有了');
  // Filling the card lets the held title go too, and no more time has to be passed for it.
  await expect.poll(stored).toBe('新的 有了');

  fields.change(note, '');
  modal.saves.title.type('更新的');
  await modal.close.requestClose();
  // A request to close, unlike the timer, does lead the person to the empty card, so `focusAsks`
  // goes from 0 to 1. A second request closes without saving.
  expect([page.closes, hold.store.getState().focusAsks]).toEqual([0, 1]);
  await modal.close.requestClose();
  await modal.sendLastChanges();
  expect([page.closes, stored()]).toEqual([1, '新的 有了']);
  // The warning names both cards, but only the title can be copied, because the note was emptied
  // and has no text to give back.
  expect([page.warnings, page.lostWords]).toEqual([['「更新的」有修改沒有存起來：標題、備註'], ['更新的']]);
});

test('a row closes at once if only somebody else can fill its required card, and what was typed can be copied', async () => {
  const { open, link } = await openTable({ 網址: { required: true } });
  // This first dialog is only opened to get a complete row, which the next one reuses with other
  // access rights.
  const { row } = (await open()).page;
  const { modal, page } = await open({
    // 網址 is required and empty, but this person may only view it. Keeping the dialog open would
    // not help, so the first request closes it and hands back the title.
    row: () => ({ ...row, field_access: { title: 'edit', [fieldTokenOf(link)]: 'view' } }),
  });
  modal.saves.title.type('新的');
  await modal.close.requestClose();
  await modal.sendLastChanges();
  expect([page.closes, page.lostWords]).toEqual([1, ['新的']]);
});

test('the person is asked before a new row is discarded that could not be saved', async () => {
  const { openNew, rows } = await openTable({ 備註: { required: true } });
  const { modal, page } = await openNew();
  const { close, hold } = modal;
  await close.requestClose();
  // Nothing has been typed, so the person is led to the empty card and no question is asked.
  expect([page.closes, hold.store.getState().focusAsks]).toEqual([0, 1]);

  modal.saves.title.type('燈塔');
  await close.requestClose();
  // With a title typed, the question comes instead, and the focus is left alone. `keepFilling`
  // takes the question away and raises `focusAsks` to 2.
  expect([close.store.getState().asking, hold.store.getState().focusAsks]).toEqual([true, 1]);
  close.keepFilling();
  expect([close.store.getState().asking, hold.store.getState().focusAsks]).toEqual([false, 2]);
  await close.requestClose();
  // Discarding is a choice, so there is no warning afterwards, and the count of rows stays at 1.
  close.discard();
  await modal.sendLastChanges();
  expect({ closes: page.closes, warnings: page.warnings, rows: rows() }).toEqual({
    closes: 1,
    warnings: [],
    rows: 1,
  });
});

test('unsaved changes are saved when the site can be reached again, without typing', async () => {
  const { site, open, stored } = await openTable();
  const { modal, timers, hint } = await open();
  // Takes the dialog's own timers, so the 5000 passed below can bring the next try without any
  // typing. The returned function ends the repeating.
  const stop = saveAgainWhileFailed(modal, ALWAYS_ONLINE, timers);
  const bringBack = site.disturb({ cut: true });
  modal.saves.title.type('燈塔');
  await timers.pass(600);
  await expect.poll(hint).toBe('error');
  bringBack();
  await timers.pass(5000);
  await expect.poll(hint).toBe('saved');
  expect(stored()).toBe('燈塔 舊');
  stop();
});

test('if the response to a conversion was lost, nobody is told that it has failed, and the pages show the new one', async () => {
  const { site, http, rowId, open } = await openTable();
  const { modal } = await open();
  const { convert } = modal.convert.getState();
  const pages = () => site.tables.document_pages.where({ title: '潮間帶' });
  const { id: parentId } = await createPage(http, async () => null);
  const all = () =>
    site.tables.document_pages
      .all()
      // The site may not keep a space at the end of a title.
      .map(({ id, parent_id = null, title }) => ({ id, parent_id, title: title?.trim() ?? '', slug: null }));

  const bringBack = loseFromPost(site);
  // The new page has not synced, so it cannot be found among the pages either.
  const before = all();
  // The list was taken before the conversion and lacks the new page. With the response lost too,
  // the result stays unknown, so the message says 不確定 although the page exists.
  await convert({ parentId: null, deleteRow: false, pages: () => before });
  bringBack();
  expect(modal.convert.getState().error).toContain('不確定');
  expect(pages()).toHaveLength(1);

  modal.saves.title.type('潮間帶 ');
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  // `all` is read when it is asked, so it includes the page whose response was lost. That page has
  // to be recognised even though the typed title ends in a space and the listed one does not.
  await convert({ parentId, deleteRow: true, pages: all });
  expect(modal.convert.getState().error).toBeNull();
  // The first match is the page of the earlier conversion. The second lies under the parent, which
  // shows that this conversion made exactly one page.
  expect(all().filter(({ title }) => title === '潮間帶')).toMatchObject([{}, { parent_id: parentId }]);
  expect(site.tables.customRows.get(rowId)?.trashedAt).toBeTruthy();
});

test('if a row is moved to another table, its title is kept, and what was typed on the way can be copied', async () => {
  const { site, open, note, link, stored } = await openTable();
  const { tableId } = site.services.customData.makeTable({ name: '別的' });
  const { modal, page } = await open();
  modal.fields.change(note, '新');
  modal.fields.change(link, 'https://a.example');
  modal.saves.title.type('帶著走');
  await modal.saves.flushEverything();
  const moving = site.hold(rowEndpoints.update);
  const moved = modal.tableChange.change(tableId);
  await moving.arrived();
  // Typed after the move has reached the site. The field belongs to the old table, so the text
  // cannot be saved in the row any more and is handed back.
  modal.fields.change(note, '途中打的字');
  moving.release();
  await moved;
  await modal.saves.flushEverything();
  expect([page.row.custom_table_id, page.lostWords, stored()]).toEqual([tableId, ['途中打的字'], '帶著走']);
  // The other table does not have this field.
  expect(site.askedFor(rowEndpoints.saveValues)).toHaveLength(1);
});
