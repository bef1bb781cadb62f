/*
 * Checks the table settings from the outside: a test changes a table through the endpoints or
 * services and then reads the site's stored rows, fields or marks to see what came of it. Each
 * test opens its own seeded site, so the rights and fields that one test rewrites do not reach the
 * next. The conversion tests also hold the stored result against the warning that the form would
 * have shown for the same change.
 */
import { draftFromField } from '@velmora/core/custom-table/field-editor/field-draft';
import { fieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { tableEndpoints, type SentField } from '@velmora/core/custom-table/table/table-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readList } from '@velmora/core/list-table/list-requests';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { TABLE_LIST_ADDRESS } from '@velmora/core/settings/table-list-address';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_TABLES } from '../custom-data/seed/seeded-tables';
import { tableRights } from './table-rights';

async function open() {
  const opened = await openSite({ seeds: ['customData'] });
  const { http: wu } = await signInOn(opened.site, 'wu');
  return { ...opened, wu };
}

test('the settings list the tables on which a person has a right, each with what its dialog needs', async () => {
  const { http, wu, site } = await open();
  const listed = async (reader: HttpClient) => {
    const answer = await readList(reader, TABLE_LIST_ADDRESS, {
      filters: {},
      search: '',
      sort: null,
      page: 1,
    });
    return answer.outcome === 'page' ? answer.data : [];
  };
  const own = (await listed(http)).find(({ id }) => id === SEEDED_TABLES.books)!._calls[0]!;
  expect(own).toMatchObject({ key: 'edit', method: null, values: { name: '書籍' } });
  expect(own.values.permissions).toBeTruthy();
  expect(own.url).toBe(own.values.table);

  // An empty list takes from wu the rights on this one table, while the seeded rights on the
  // others stay as they are.
  tableRights.lists.set(site, SEEDED_TABLES.publishers, []);
  const seen = await listed(wu);
  expect(seen.map(({ name }) => name)).toEqual(expect.arrayContaining(['書籍', '進貨單']));
  expect(seen.map(({ name }) => name)).not.toContain('出版社');
  expect(seen.find(({ name }) => name === '書籍')!._calls[0]!.values).not.toHaveProperty('permissions');
});

test('a pair of fields is only changed by somebody who may change the fields of both tables', async () => {
  const { site, wu } = await open();
  // wu may change the fields of 書籍 but only view the rows of 出版社, so the refusals below can only
  // come from the far side of the pair.
  const editor = [{ kind: MEMBER_KIND, id: 'wu', words: ['edit_fields'] }];
  const reader = [{ kind: MEMBER_KIND, id: 'wu', words: ['view_rows'] }];
  tableRights.lists.set(site, SEEDED_TABLES.books, editor);
  tableRights.lists.set(site, SEEDED_TABLES.publishers, reader);
  // A function, so that the paired fields are read afresh after each save.
  const twins = () =>
    site.tables.customTables.get(SEEDED_TABLES.publishers)!.fields.filter(({ type }) => type === 'relation');
  // A save sends the whole list of fields, so the other fields go along unchanged and only 出版社
  // differs.
  const save = async (change: object) => {
    const { fields } = await readTable(wu, SEEDED_TABLES.books);
    const next = fields.map((field) => (field.name === '出版社' ? { ...field, ...change } : field));
    return call(wu, tableEndpoints.save, {
      params: { id: SEEDED_TABLES.books },
      body: { fields: next as unknown as SentField[] },
    });
  };
  const before = twins();
  // Three ways to break the pair: unpairing it, giving the field another type, and pointing it at
  // another table.
  for (const change of [
    { relation_pair: false },
    { type: 'string' },
    { relation_table_id: SEEDED_TABLES.orders },
  ])
    await expect(save(change)).rejects.toMatchObject({ status: 422 });
  expect(twins()).toEqual(before);

  // The same change of type that was refused above now passes, and it removes the paired field
  // from the other table too.
  tableRights.lists.set(site, SEEDED_TABLES.publishers, editor);
  await save({ type: 'string' });
  expect(twins()).toEqual([]);
});

/**
 * Option names that read as numbers, dates, addresses and the like, so that a select has something
 * to offer to the other types.
 */
const NAMES = [
  '12',
  '2026-07-15',
  'https://a.tw/b',
  'a@b.tw',
  '02-12345',
  '是',
  'lin@velmora.example',
  '1234',
];
const CHOICES = Object.fromEntries(NAMES.map((name) => [name, 'blue']));

/** Values of each type. Some of them can be converted into another type, and some cannot. */
const valuesOf = (address: string): Partial<Record<CustomTableFieldType, unknown[]>> => ({
  string: [...NAMES, `${address}/media/a.png`, '甲'],
  number: [1, 1234],
  datetime: ['2026-07-14T16:00:00.000Z', '2026-07-15T02:03:00.000Z'],
  checkbox: [true],
  url: ['https://a.tw/b', `${address}/media/a.png`],
  email: ['a@b.tw', 'lin@velmora.example'],
  phone: ['1234', '02-12345'],
  select: NAMES,
  user: ['lin', 'wu'],
  picture: [{ url: '/media/a.png' }],
});

test('when a field gets another type, its values are kept or cleared as the form has warned', async () => {
  const { site, http } = await open();
  const { customData } = site.services;
  const samples = Object.entries(valuesOf(site.address)) as [CustomTableFieldType, unknown[]][];
  // `created_at` is only a target. With ten sampled types, that makes eleven targets for each and
  // 110 conversions in all.
  const targets = [...samples.map(([type]) => type), 'created_at'] as const;
  for (const [from, values] of samples) {
    // One table for each source type, with one field for each target, named after that target.
    // Every row repeats its value in all the fields, so a single save tries all the targets at
    // once.
    const { tableId, rowIds } = customData.makeTable({
      name: from,
      fields: Object.fromEntries(targets.map((to) => [to, { type: from, choices: CHOICES }])),
      rows: values.map((value) => ({ values: Object.fromEntries(targets.map((to) => [to, value])) })),
    });
    const { fields: before } = await readTable(http, tableId);
    const options = NAMES.map((name, at) => ({ id: `c${at + 1}`, name }));
    // The field's name is its target type. The options go to every field, since text that becomes
    // a select item is matched against option names.
    const next = before.map((field) => ({ ...field, type: field.name, options }));
    await call(http, tableEndpoints.save, { params: { id: tableId }, body: { fields: next } });

    for (const [at, field] of before.entries()) {
      // A row counts as kept while its key holds anything, even an empty list, so this relies on
      // emptied values losing their key, as `setItems` does.
      const kept = rowIds.filter((id) => site.tables.customRows.get(id)!.values[field.id]).length;
      const cost = fieldChangeWarning(field, draftFromField(next[at]!))?.level ?? null;
      // A wipe must leave nothing, a risky change at least one value, and any milder level or none
      // must leave them all: both rows for number, which has two samples.
      const told = cost === 'wipe' ? kept === 0 : cost === 'risky' ? kept > 0 : kept === values.length;
      // Comparing the whole list makes a failure show the source, target, level and count. Only
      // the last entry can differ.
      expect([from, field.name, cost, kept, told]).toEqual([from, field.name, cost, kept, true]);
    }
  }
});

test('a 日期時間 keeps its moments when the field becomes a range, a text or a single moment', async () => {
  const { site, http } = await open();
  const start = '2026-07-15T02:03:00.000Z';
  const range = { start, end: '2026-07-15T04:00:00.000Z' };
  const { tableId, rowIds, fieldIds } = site.services.customData.makeTable({
    name: '行程',
    fields: { 時間: { type: 'datetime' }, 檔期: { type: 'datetime', datetime_mode: 'range' } },
    rows: [{ values: { 時間: start, 檔期: range } }],
  });
  // Each call builds on the fields and values that the previous one left, so the order of the
  // expectations below matters.
  const change = async (settings: object) => {
    const { fields } = await readTable(http, tableId);
    const next = fields.map((field) => ({ ...field, ...settings }));
    await call(http, tableEndpoints.save, { params: { id: tableId }, body: { fields: next } });
    const { values } = site.tables.customRows.get(rowIds[0]!)!;
    return [fieldIds.時間!, fieldIds.檔期!].map((id) => values[id]?.[0]);
  };
  expect(await change({ datetime_mode: 'range' })).toEqual([{ start, end: null }, range]);
  // The text is eight hours ahead of UTC: 02:03Z becomes 10:03. It stops at the minute, which
  // loses nothing here because the samples have no seconds.
  expect(await change({ type: 'string' })).toEqual([
    '2026-07-15 10:03',
    '2026-07-15 10:03 ~ 2026-07-15 12:00',
  ]);
  // The fields still carry the range mode from the first change, so the lone moment comes back
  // with an open end.
  expect(await change({ type: 'datetime' })).toEqual([{ start, end: null }, range]);
  // Leaving the range mode keeps only the start, so the end at 04:00Z is dropped.
  expect(await change({ datetime_mode: 'datetime' })).toEqual([start, start]);
});

test('a changed row renews the change mark of every table that shows it', async () => {
  const { site } = await open();
  const marks = site.tables.custom_table_change_marks;
  // A table without a mark gives undefined, so getting its first mark counts as a change too. The
  // names come in the order of `SEEDED_TABLES`, which the expected list has to follow.
  const marksOf = () =>
    Object.fromEntries(
      Object.entries(SEEDED_TABLES).map(([name, id]) => [name, marks.get(id)?.rows_changed_at]),
    );
  const before = marksOf();
  const [publisher] = site.tables.customRows.where({ tableId: SEEDED_TABLES.publishers });
  site.services.customData.edit(publisher!.id, { title: '新的名字' });
  const after = marksOf();
  // 書籍 shows it as a linked row, and 活動 and 進貨單 show 書籍, in which a 彙總 may have changed.
  expect(Object.keys(after).filter((name) => after[name] !== before[name])).toEqual([
    'books',
    'publishers',
    'events',
    'orders',
  ]);
});
