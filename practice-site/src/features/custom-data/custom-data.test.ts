/*
 * Exercises custom tables from end to end: each test opens its own site, sends the core library's
 * requests over HTTP and compares the answers. Some tests build a small table with one field per
 * type, others open the site with the seeded tables. Where a state is awkward to reach by request,
 * a test writes to the site's tables, rights lists or services directly and then reads the effect
 * back over HTTP. Steps within a test build on each other, so a later expectation often proves
 * that an earlier refused or accepted save left the right data behind.
 */
import { rowHistoryBasePath } from '@velmora/core/custom-data/row-modal/row-history';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { rowBodyEndpoints } from '@velmora/core/custom-data/row/row-body-endpoints';
import { convertRow } from '@velmora/core/custom-data/row/convert-row';
import { createRowMaker } from '@velmora/core/custom-data/row/create-row';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { readRow, saveFieldValues, updateRow } from '@velmora/core/custom-data/row/row-requests';
import {
  rowsListEndpoints,
  type RowsQueryWire,
} from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { searchLinkableRows, searchTablePeople } from '@velmora/core/custom-table/field-input/pick-requests';
import { groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import { readTables } from '@velmora/core/custom-table/table/table-requests';
import {
  type BulkStep,
  type BulkProgressMessage,
} from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { startBulkChange } from '@velmora/core/dataset/bulk-change/start-bulk-change';
import { readHistory, readHistoryRecord, restoreHistory } from '@velmora/core/history/history-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { readPermissions, savePermissions } from '@velmora/core/permission/permission-requests';
import { tableRights } from '../custom-table/table-rights';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { doc, paragraph } from '../../shared/live-body/blocks';
import { SEEDED_PAGES } from '../document/seed/seeded-pages';
import { rowBody } from './row-body';
import { rowRights } from './row-rights';
import { SEEDED_ROWS, SEEDED_TABLES, SEEDED_VIEWS } from './seed/seeded-tables';
import { rowsOfTable } from './stored-row';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * The defaults stand before the spread, so a caller can replace them, as the test of 10,000 rows
 * does with its offset of 9,950.
 */
const rowsOf = (http: HttpClient, query: Partial<RowsQueryWire> & { statistics?: '1'; offset?: number }) =>
  call(http, rowsListEndpoints.rows, { query: { view: 'rows', offset: 0, ...query } });
/**
 * Joins the titles into one string. Comparing it with a single title therefore also proves that no
 * second row came back.
 */
const titlesOf = async (...asked: Parameters<typeof rowsOf>) =>
  (await rowsOf(...asked)).data.map(({ title }) => title).join(' ');
/**
 * Turns a refusal into a short list: a 403 without field errors gives [403], and a 422 that names
 * a field gives [422, 'group_field']. A request that succeeds gives null, so a refusal that fails
 * to happen shows up as a plain mismatch.
 */
const refusalOf = (request: Promise<unknown>) =>
  request.then(
    () => null,
    ({ status, data }: { status: number; data: { errors?: object } }) => [
      status,
      ...Object.keys(data.errors ?? {}),
    ],
  );

/** A table with one field of every type that a person fills, and its dataset. */
async function openTable(rows: Parameters<typeof makeTable>[1] = []) {
  // The site has to be open first, because the table is made through that site's own service. Both
  // results are merged, so a test can take http, site, tableId, fieldIds and dataset from one
  // object.
  const opened = await openSite();
  return { ...opened, ...makeTable(opened.site, rows) };
}

/**
 * The rows are either a list with titles, values and bodies or a plain number, which fills the
 * table with that many generated rows.
 */
function makeTable(
  { services: { customData } }: Awaited<ReturnType<typeof openSite>>['site'],
  rows: NonNullable<Parameters<typeof customData.makeTable>[0]['rows']>,
) {
  // The choices get ids in the order in which they stand here: 甲 is c1 and 乙 is c2. Tests send and
  // expect those ids, so reordering the choices would break them.
  const made = customData.makeTable({
    name: '樣本',
    projectId: SEEDED_PROJECTS.atrium,
    fields: {
      文字: { type: 'string' },
      數字: { type: 'number' },
      網址: { type: 'url' },
      信箱: { type: 'email', is_multiple: true },
      電話: { type: 'phone' },
      時間: { type: 'datetime' },
      期間: { type: 'datetime', datetime_mode: 'range' },
      勾選: { type: 'checkbox' },
      選項: { type: 'select', choices: { 甲: 'blue', 乙: 'pink' } },
      人員: { type: 'user' },
      圖片: { type: 'picture', is_multiple: true },
      編號: { type: 'row_id' },
    },
    rows,
    views: ['dataset', 'board'],
  });
  // The assertion on the id holds because 'dataset' is among the views asked for above. The
  // constant type keeps the kind a literal, as the requests take this object as the view they act
  // through.
  return { ...made, dataset: { kind: 'dataset', id: made.viewIds.dataset! } as const };
}

test('each type takes values of its own form, and refuses the whole save for one of another', async () => {
  const { http, tableId, fieldIds, dataset } = await openTable();
  const { id } = await createRowMaker(http)(tableId, dataset);
  // Swaps field names for the ids that the requests use as keys. A name that the table lacks would
  // end up under the key "undefined", so names must match those in makeTable.
  const named = (values: Record<string, unknown>): FieldValues =>
    Object.fromEntries(Object.entries(values).map(([name, value]) => [fieldIds[name], value]));
  const save = (values: Record<string, unknown>) => saveFieldValues(http, id, named(values), null, dataset);

  // Holds just the values that come back exactly as sent. 數字, 人員 and 編號 are left out because the
  // answer gives them in another form.
  const good = {
    文字: '第一行\n第二行',
    網址: 'https://a.example/路徑',
    信箱: ['a@a.example', 'b@b.example'],
    電話: '+886 2 1234 5678',
    時間: '2026-07-15T02:00:00.000Z',
    期間: { start: '2026-07-15T02:00:00.000Z', end: '2026-07-16T02:00:00.000Z' },
    勾選: true,
    選項: 'c2',
    圖片: [{ url: 'https://a.example/a.png', name: 'a' }],
  };
  // The text '3.5' returns as the number 3.5, the name sent with the person gives way to the
  // stored one, and 編號 holds the row's id although nobody sent it.
  expect((await save({ ...good, 數字: '3.5', 人員: { id: 'wu', name: '別的名字' } })).field_values).toEqual({
    ...named({ ...good, 數字: 3.5, 編號: id }),
    [fieldIds.人員!]: { id: 'wu', name: '吳思穎', avatarUrl: null },
  });

  // One bad value for every field of the table. Some are wrong only in part: the list of addresses
  // has one good entry, and the range has two valid times but ends before it starts.
  const wrong = {
    文字: 'x'.repeat(1001),
    數字: 'three',
    網址: 'javascript:alert(1)',
    信箱: ['a@a.example', 'b'],
    電話: 'abc',
    時間: 'tomorrow',
    期間: { start: '2026-07-16T02:00:00.000Z', end: '2026-07-15T02:00:00.000Z' },
    勾選: 'yes',
    選項: 'c9',
    人員: 'nobody',
    圖片: [{ url: 'data:image/png;base64,' }],
    編號: 'mine',
  };
  // Second cases for names that the object above already uses as keys. One is a list for a field
  // that takes a single value, the other a 19-digit number, which is beyond what a JavaScript
  // number holds exactly.
  const more = [
    ['文字', ['a', 'b']],
    ['數字', '4000123412341234567'],
  ] as const;
  for (const [name, value] of [...Object.entries(wrong), ...more]) {
    // A valid change travels with each bad one, to show that it is refused along with it. 電話 needs
    // a different companion, since the same key would be overwritten by the value under test.
    const other = name === '電話' ? { 數字: 1 } : { 電話: '110' };
    // The name is part of the comparison so that a failure tells which type it concerns.
    expect([name, await refusalOf(save({ ...other, [name]: value }))]).toEqual([
      name,
      [422, `values.${fieldIds[name]}`],
    ]);
  }
  // A blank text, an unticked box, an empty list and null all count as emptying the cell, so their
  // keys vanish from the answer.
  const emptied = await save({ 文字: ' ', 勾選: false, 信箱: [], 圖片: null });
  // The first save left 12 values: the 9 of good plus 數字, 人員 and 編號. Four are now emptied, which
  // leaves 8, or 9 - 1.
  expect(Object.keys(emptied.field_values)).toHaveLength(Object.keys(good).length - 1);
  // The refused saves carried '110' for this field. Finding the first number still here proves
  // that none of them was written in part.
  expect(emptied.field_values[fieldIds.電話!]).toBe(good.電話);
});

test('10,000 rows are listed in batches, filtered, searched and sorted', async () => {
  const { http, fieldIds, dataset } = await openTable(10_000);
  const all = { dataset_view: dataset.id };
  const first = await rowsOf(http, all);
  // Without an order the newest row comes first, and a batch holds 100 rows while row_count covers
  // the whole table.
  expect([first.row_count, first.data.length, first.data[0]!.title]).toEqual([10_000, 100, '第 10000 筆']);
  expect((await rowsOf(http, { ...all, offset: 9_950 })).data.map(({ title }) => title).at(-1)).toBe(
    '第 1 筆',
  );
  // The space before 77 matters: a title such as 第 177 筆 does not contain the searched text, so
  // exactly one row matches.
  expect(await titlesOf(http, { ...all, search: '第 77 筆' })).toBe('第 77 筆');

  const { 數字: number, 選項: choice } = fieldIds;
  const { data } = await rowsOf(http, {
    ...all,
    filters: { [number!]: { min: '10', max: '20' }, [choice!]: { any: ['c2'] }, title: { contains: '1' } },
    orders: [{ key: String(number), direction: 'desc' }],
  });
  const numbers = data.map(({ field_values: values }) => Number(values[number!]));
  // An empty answer would pass the next comparison without testing anything.
  expect(numbers.length).toBeGreaterThan(3);
  // The filter makes a copy before sorting. Sorting the array itself would reorder both sides of
  // the comparison and hide a wrong order.
  expect(numbers).toEqual(
    numbers.filter((each) => each >= 10 && each <= 20).sort((one, other) => other - one),
  );
  // A number is filtered by min and max, so a text condition is refused under the key of its
  // filter instead of being ignored.
  expect(await refusalOf(rowsOf(http, { ...all, filters: { [number!]: { contains: '1' } } }))).toEqual([
    422,
    `filters.${number}`,
  ]);
});

test('a table that the person may only view comes without its hidden field, and refuses changes', async () => {
  const { http, site } = await openSite({ seeds: ['customData'] });
  const { data: tables } = await readTables(http);
  expect(new Set(tables.flatMap(({ fields }) => fields.map(({ type }) => type))).size).toBe(17);

  const view = { kind: 'dataset', id: SEEDED_VIEWS.orders } as const;
  const [order] = (await rowsOf(http, { dataset_view: view.id })).data;
  // The id comes from the site's service, as the row's answer leaves this field out.
  const cost = site.services.customData.fieldId(SEEDED_TABLES.orders, '成本');
  expect(Object.keys(order!.field_values)).toHaveLength(3);
  expect(order!.field_values).not.toHaveProperty(String(cost));
  expect(await refusalOf(updateRow(http, order!.id, { title: '改' }, null, view))).toEqual([403]);
  expect(await refusalOf(createRowMaker(http)(SEEDED_TABLES.orders, null))).toEqual([403]);
  // Filtering by the hidden field must fail as well, because the rows that match would give its
  // values away.
  expect(await refusalOf(rowsOf(http, { dataset_view: view.id, filters: { [cost]: { min: '1' } } }))).toEqual(
    [422, `filters.${cost}`],
  );

  // The right to a view gives nothing without one on its table.
  tableRights.lists.set(site, SEEDED_TABLES.orders, []);
  // With the table's list emptied the answer is 404 and no longer 403, so it does not tell whether
  // the view exists.
  expect(await refusalOf(rowsOf(http, { dataset_view: view.id }))).toEqual([404]);
  expect(await refusalOf(readRow(http, order!.id))).toEqual([404]);

  const { http: chen } = await signInOn(site, 'chen');
  expect(await refusalOf(readRow(chen, SEEDED_ROWS.tidalZone))).toEqual([404]);
  expect(await refusalOf(readRow(http, SEEDED_ROWS.trashed))).toEqual([404]);
});

test('both sides of a relation change together, and links that the person does not see stay', async () => {
  const { http, site } = await openSite({ seeds: ['customData'] });
  const { customData } = site.services;
  const published = customData.fieldId(SEEDED_TABLES.publishers, '書籍');
  const publisher = customData.fieldId(SEEDED_TABLES.books, '出版社');
  const book = await readRow(http, SEEDED_ROWS.tidalZone);
  // Reads the row again on every call, so each check sees what is stored now. Links that the
  // reader may not see are not listed but counted in unseen.
  const linksOf = async (rowId: string, fieldId: number) =>
    (await readRow(http, rowId)).field_values[fieldId] as {
      rows: { id: string; title: string }[];
      unseen: number;
    };
  // Kept from before the change, since the book no longer leads to this publisher afterwards.
  const [wave] = (await linksOf(book.id, publisher)).rows;
  const islet = site.tables.customRows.find({ title: '小島書房' })!;

  // A book has one publisher, so the new one takes it from the other.
  await saveFieldValues(http, islet.id, {
    [published]: [...(await linksOf(islet.id, published)).rows.map(({ id }) => id), book.id],
  });
  expect((await linksOf(book.id, publisher)).rows).toEqual([{ id: islet.id, title: '小島書房' }]);
  // This row was not saved itself. The book left its list because the other side of the relation
  // was changed.
  expect((await linksOf(wave!.id, published)).rows.map(({ title }) => title)).toEqual(['漁港的早晨']);

  // The row stops taking rights from its table, which hides it from this reader.
  site.tables.customRows.patch(SEEDED_ROWS.maps, { inherits: false });
  expect((await linksOf(islet.id, published)).unseen).toBe(1);
  // An empty list removes the links that the reader can see. The hidden one must survive, or
  // people would delete links that they were never shown.
  await saveFieldValues(http, islet.id, { [published]: [] });
  expect(await linksOf(islet.id, published)).toEqual({ rows: [], unseen: 1 });

  // A link to a row in the trash leaves its cell empty, also for a filter.
  const linked = {
    dataset_view: SEEDED_VIEWS.allBooks,
    filters: { [publisher]: { presence: 'notEmpty' } },
  } as const;
  expect(await titlesOf(http, linked)).toContain('漁港的早晨');
  site.tables.customRows.patch(wave!.id, { trashedAt: site.time() });
  expect(await titlesOf(http, linked)).not.toContain('漁港的早晨');
});

test('a window can read all updates of a body or only those that it lacks, and only one window may write a changed Cached Copy into the log', async () => {
  const { http, site } = await openSite({ seeds: ['customData'] });
  const params = { id: SEEDED_ROWS.tidalZone };
  const read = (query = {}) => call(http, rowBodyEndpoints.readUpdates, { params, query });
  const whole = await read();
  expect(whole).toMatchObject({ after: null, bodyWrittenOutside: false, last_id: expect.any(Number) });
  // Sends the first update a second time, so the log grows by one entry with a known payload.
  await call(http, rowBodyEndpoints.sendUpdate, { params, body: { payload: whole.data[0]! } });
  const held = { after: String(whole.last_id) };
  // The window tells the last id it has and how many updates it holds. A count of 1 fits the log
  // up to that id, so just the later update comes; a count of 2 does not fit, and the whole log of
  // two is sent.
  expect(await read({ ...held, held: '1' })).toMatchObject({ data: whole.data, after: whole.last_id });
  expect((await read({ ...held, held: '2' })).data).toHaveLength(2);

  rowBody.storeCopy(site, params.id, doc(paragraph('由工作流寫的')), true);
  const claim = () => call(http, rowBodyEndpoints.claimSeed, { params, body: {} });
  // The two claims run one after the other, as the second await starts after the first has ended.
  // The first one wins and the second learns that the copy is already marked.
  expect([await claim(), await claim()]).toMatchObject([{ claimed: true }, { claimed: false, marked: true }]);
});

test('rows are grouped by a choice, each group with its own batches and figures', async () => {
  const { http, fieldIds, dataset, site } = await openTable(200);
  site.tables.tableViews.patch(dataset.id, { settings: { column_statistics: { title: 'count_all' } } });
  const query = {
    view: 'rows',
    dataset_view: dataset.id,
    group_field: String(fieldIds.選項),
    group_order: 'desc',
    statistics: '1',
  } as const;
  // Skipping c1 in both lists leaves out its rows and its statistics, but the group itself and its
  // count still come.
  const { groups, row_count } = await call(http, rowsListEndpoints.groups, {
    query: { ...query, skip: [groupTokenOf('c1')], skip_figures: [groupTokenOf('c1')] },
  });
  expect(groups.map(({ key, rows }) => [key, rows.length])).toEqual([
    ['c2', 25],
    ['c1', 0],
    [null, 25],
  ]);
  // The counts include the skipped group and the group without a choice, so together they must
  // cover every row once.
  expect(groups.map(({ count }) => count!).reduce((sum, each) => sum + each)).toBe(row_count);
  // The title's statistic counts all rows and so equals the group's count. For c1 it is absent,
  // which makes the comparison false.
  expect(groups.map(({ count, statistics }) => statistics?.title?.value === count)).toEqual([
    true,
    false,
    true,
  ]);

  // Continues c2 after the 25 rows that came with the groups.
  const next = await call(http, rowsListEndpoints.group, {
    query: { ...query, group: groupTokenOf('c2'), offset: 25 },
  });
  expect(next.rows[0]!.id).not.toBe(groups[0]!.rows[0]!.id);
  expect(
    await refusalOf(call(http, rowsListEndpoints.groups, { query: { ...query, group_field: 'title' } })),
  ).toEqual([422, 'group_field']);
});

test('a 關聯 input lists the rows that its reader may link, and a 人員 input the people with access to the table', async () => {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const publisher = site.services.customData.fieldId(SEEDED_TABLES.books, '出版社');
  const titles = async (search: string, row: string | null) =>
    (await searchLinkableRows(http, publisher, { search, row })).map(({ title }) => title);
  expect(await titles('', null)).toEqual(['浪花文化', '小島書房', '山與海']);
  const islet = site.tables.customRows.find({ title: '小島書房' })!.id;
  // The search takes a part of the title or the id of the row.
  for (const words of ['小島', islet]) expect(await titles(words, null)).toEqual(['小島書房']);
  expect(await titles('', SEEDED_ROWS.tidalZone)).toEqual(['小島書房', '山與海', '浪花文化']);

  // A link is written into both rows, and 吳思穎 may only view this one.
  const { http: wu } = await signInOn(site, 'wu');
  // Both steps are needed: the first cuts off the rights that come from the table, the second
  // gives 吳思穎 the right to view and nothing more.
  site.tables.customRows.patch(islet, { inherits: false });
  rowRights.lists.set(site, islet, [{ kind: MEMBER_KIND, id: 'wu', words: ['view'] }]);
  // The row is still listed, but marked as disabled, and saving the link anyway is refused below.
  expect(await searchLinkableRows(wu, publisher, { search: '小島', row: null })).toMatchObject([
    { id: islet, disabled: true },
  ]);
  const link = saveFieldValues(wu, SEEDED_ROWS.tidalZone, { [publisher]: [islet] });
  expect(await refusalOf(link)).toEqual([422, `values.${publisher}`]);

  const people = await searchTablePeople(http, SEEDED_TABLES.books, '');
  expect(people.map(({ id }) => id)).toEqual(['lin', 'wu', 'mail']);
  expect(await searchTablePeople(http, SEEDED_TABLES.books, '思穎')).toHaveLength(1);
});

test('a Bulk Change changes the rows that match, skips those that the person may not change, and reports its end', async () => {
  const { http, site, fieldIds, dataset, tableId } = await openTable(300);
  const told: BulkProgressMessage[] = [];
  const broadcast = site.live.broadcast;
  // Progress messages are recorded here instead of being sent on, while other events still reach
  // the original function.
  site.live.broadcast = (channel, event, data) =>
    event === 'bulk-change.progress'
      ? void told.push(data as BulkProgressMessage)
      : broadcast(channel, event, data);
  const send = (step: BulkStep, selection: object, settings = {}) =>
    startBulkChange(http, dataset.id, step, selection, settings, async () => null);
  // Clears the messages first, or the report of an earlier change would end the wait at once. The
  // wait is needed because the report arrives as a broadcast, apart from the answer to the
  // request.
  const start = async (step: BulkStep, selection: object, settings = {}) => {
    told.length = 0;
    await send(step, selection, settings);
    await expect.poll(() => told.at(-1)?.report?.body).toBeTruthy();
    return told.at(-1)!.report!.body;
  };
  const [others, excepted] = rowsOfTable(site.tables, tableId);
  // The signed-in person must lose ownership and the table's rights, and then gets only the right
  // to view this row.
  site.tables.customRows.patch(others!.id, { inherits: false, ownerId: 'wu' });
  rowRights.lists.set(site, others!.id, [{ kind: MEMBER_KIND, id: 'lin', words: ['view'] }]);

  const choice = fieldIds.選項!;
  const edit = { field_id: choice, mode: 'replace', value: 'c2' };
  const matching = { matching: true, view: 'rows', except: [excepted!.id] };
  // Of 300 rows one is excepted, which leaves 299: 298 are changed and one is skipped for lack of
  // rights.
  expect(await start('edit_field', matching, edit)).toBe('已處理 298 列，略過 1 列。');
  // Progress moves in steps of 50 and counts skipped rows too, so it ends at 299 and not at 298.
  expect(told.map(({ done }) => done)).toEqual([0, 50, 100, 150, 200, 250, 299]);
  // Generated rows may hold c2 from the start, so the check is that rows without it are among
  // these two, not that both lack it.
  const left = rowsOfTable(site.tables, tableId).filter(({ values }) => values[choice]?.[0] !== 'c2');
  expect([others, excepted].map((row) => site.tables.customRows.get(row!.id))).toEqual(
    expect.arrayContaining(left),
  );

  expect(await start('trash', { rows: [others!.id] })).toBe('已處理 0 列，略過 1 列。');
  expect(told.at(-1)?.report?.title).not.toContain('完成');
  expect(await start('trash', { rows: [excepted!.id] })).toBe('已處理 1 列。');
  // The trash holds just the row from the step before, so this relies on that order.
  expect(await start('force_delete', { matching: true, view: 'trash' })).toBe('已處理 1 列。');
  expect(site.tables.customRows.get(excepted!.id)).toBeUndefined();

  await expect(send('edit_field', matching, { ...edit, mode: 'add' })).rejects.toThrow(
    '沒有可以一次修改的欄位',
  );
  // 5,001 ids are one more than the limit that the message names.
  await expect(send('trash', { rows: Array.from({ length: 5001 }, String) })).rejects.toThrow('5000');
});

test('a row is shared by its owner alone, and becomes a page with its title and body', async () => {
  const { http, site } = await openSite({ seeds: ['customData', 'document'] });
  const { http: wu } = await signInOn(site, 'wu');
  const params = { id: SEEDED_ROWS.tidalZone };
  const setPublic = (by: HttpClient) =>
    call(by, rowEndpoints.setPublic, { params, body: { is_public: true } });
  // The other member is refused for lack of rights, the owner with 422. The owner's same call
  // succeeds further down, once the row has a slug and the view is public.
  expect([await refusalOf(setPublic(wu)), await refusalOf(setPublic(http))]).toEqual([[403], [422]]);

  const { permissions } = await readRow(http, params.id);
  const followed = await readPermissions(http, permissions!);
  expect([followed.may_manage, followed['follows']]).toEqual([true, true]);
  expect((await readRow(http, params.id)).is_shared).toBe(true);
  const ownAgents = { kind: 'private_agents', id: 'private', words: ['view'] };
  // The row stops following its table and keeps a single grant for private agents. The other
  // member loses it, and it no longer counts as shared.
  await savePermissions(http, permissions!, { follows: false, grants: [ownAgents] });
  expect(await refusalOf(readRow(wu, params.id))).toEqual([404]);
  expect((await readRow(http, params.id)).is_shared).toBe(false);
  await call(http, rowEndpoints.setSlug, { params, body: { slug: 'tidal-zone' } });
  const page = () => fetch(`${site.address}/board-share/${SEEDED_VIEWS.picks}/data/tidal-zone`);
  // The slug alone opens nothing while the view is not public.
  expect((await page()).status).toBe(404);
  site.tables.tableViews.patch(SEEDED_VIEWS.picks, { isPublic: true });
  const sharedView = async () => (await fetch(`${site.address}/board-share/${SEEDED_VIEWS.picks}`)).text();
  expect(await sharedView()).toContain('燈塔管理員');
  // Making the view public does not publish this row: it appears only after its own setting is
  // turned on.
  expect(await sharedView()).not.toContain('潮間帶');
  await setPublic(http);
  expect(await sharedView()).toContain('潮間帶');
  expect(await (await page()).text()).toContain('退潮之後的兩個小時');

  const made = await convertRow(
    http,
    params.id,
    { parentId: SEEDED_PAGES.handbook, deleteRow: true, title: '潮間帶', pages: () => [] },
    null,
  );
  expect(site.services.pages.lines(made.id)[0]).toContain('退潮之後的兩個小時');
  expect(site.tables.document_pages.get(made.id)).toMatchObject({
    title: '潮間帶',
    parent_id: SEEDED_PAGES.handbook,
  });
  // The conversion was asked to delete the row, so its old id must lead nowhere.
  expect(await refusalOf(readRow(http, params.id))).toEqual([404]);
});

test('a restore puts back the title, the values and the body of a record', async () => {
  const { http, fieldIds, tableId, dataset } = await openTable([
    { title: '原本', values: { 選項: '甲', 文字: '一' }, body: doc(paragraph('第一版')) },
  ]);
  const id = (await rowsOf(http, { dataset_view: dataset.id })).data[0]!.id;
  await updateRow(http, id, { title: '後來' });
  await saveFieldValues(http, id, { [fieldIds.選項!]: null, [fieldIds.文字!]: '二' });
  await updateRow(http, id, { content: doc(paragraph('第二版')) });

  const base = rowHistoryBasePath(id);
  const records = await readHistory(http, base);
  // Records come newest first. The three saves above share one record, and the other holds the
  // starting state.
  expect(records.map(({ starting }) => starting)).toEqual([false, true]);
  const first = await readHistoryRecord(http, base, records[1]!.id, dataset);
  expect(first).toMatchObject({ content: { title: '原本' }, gone_fields: 0 });
  // The choice was given as 甲 when the table was made and is kept under its id, c1.
  expect(first['readable_values']).toMatchObject({ [fieldIds.選項!]: 'c1' });
  const restored = await restoreHistory(http, base, first.id, dataset);
  expect(restored['row']).toMatchObject({
    title: '原本',
    field_values: { [fieldIds.文字!]: '一' },
    custom_table_id: tableId,
  });
  expect(restored['body']).toEqual(doc(paragraph('第一版')));
  // The restore is itself recorded as the newest entry and points to the record that it came from.
  expect((await readHistory(http, base))[0]!.restored_from).toBe(first.id);
});
