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

test('the settings list the tables that a person holds a word on, each with what its box reads', async () => {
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

  tableRights.lists.set(site, SEEDED_TABLES.publishers, []);
  const seen = await listed(wu);
  expect(seen.map(({ name }) => name)).toEqual(expect.arrayContaining(['書籍', '進貨單']));
  expect(seen.map(({ name }) => name)).not.toContain('出版社');
  expect(seen.find(({ name }) => name === '書籍')!._calls[0]!.values).not.toHaveProperty('permissions');
});

test('a pair of fields is only changed by somebody who may change the fields of both tables', async () => {
  const { site, wu } = await open();
  const editor = [{ kind: MEMBER_KIND, id: 'wu', words: ['edit_fields'] }];
  const reader = [{ kind: MEMBER_KIND, id: 'wu', words: ['view_rows'] }];
  tableRights.lists.set(site, SEEDED_TABLES.books, editor);
  tableRights.lists.set(site, SEEDED_TABLES.publishers, reader);
  const twins = () =>
    site.tables.customTables.get(SEEDED_TABLES.publishers)!.fields.filter(({ type }) => type === 'relation');
  const save = async (change: object) => {
    const { fields } = await readTable(wu, SEEDED_TABLES.books);
    const next = fields.map((field) => (field.name === '出版社' ? { ...field, ...change } : field));
    return call(wu, tableEndpoints.save, {
      params: { id: SEEDED_TABLES.books },
      body: { fields: next as unknown as SentField[] },
    });
  };
  const before = twins();
  for (const change of [
    { relation_pair: false },
    { type: 'string' },
    { relation_table_id: SEEDED_TABLES.orders },
  ])
    await expect(save(change)).rejects.toMatchObject({ status: 422 });
  expect(twins()).toEqual(before);

  tableRights.lists.set(site, SEEDED_TABLES.publishers, editor);
  await save({ type: 'string' });
  expect(twins()).toEqual([]);
});

test('a changed row moves the mark of every table that shows it', async () => {
  const { site } = await open();
  const marks = site.tables.custom_table_change_marks;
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
