/*
 * Tests export and import from the client's request functions down to the stored rows. Each test
 * opens its own site through `openTable`, which fills a table with values that are hard to carry
 * through CSV. Its `importText` performs the whole sequence of check, start and waiting for the
 * end, and `rows` then reads the result. That list starts with the newest row, and an import adds
 * the last line of a file first, so expected rows stand in the order of the file, while warnings
 * about cells come from its last line upwards.
 */
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import type { ImportSettings } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import {
  checkImport,
  exportTable,
  readImportRuns,
  readTransferInfo,
  startImport,
} from '@velmora/core/custom-table/transfer/transfer-requests';
import { call } from '@velmora/core/http/endpoint';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { parse } from 'csv-parse/sync';
import { expect, test } from 'vitest';
import { doc, heading, paragraph, tasks } from '../../../shared/live-body/blocks';
import { tableRights } from '../../custom-table/table-rights';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

const ADD: ImportSettings = { options: 'add', people: ['email', 'name'] };

async function openTable() {
  const opened = await openSite();
  const { customData } = opened.site.services;
  const publishers = customData.makeTable({
    name: '出版社',
    projectId: SEEDED_PROJECTS.atrium,
    rows: [{ title: '浪花' }],
  });
  // Commas, quotes, line breaks, outer spaces and leading signs each need their own treatment in a
  // cell. The text `一\n二` has no comma or quote, so `quoted_match` alone puts it in quotes.
  const table = customData.makeTable({
    name: '書籍',
    projectId: SEEDED_PROJECTS.atrium,
    fields: {
      簡介: { type: 'string' },
      作者: { type: 'string', is_multiple: true },
      定價: { type: 'number' },
      上架: { type: 'datetime' },
      檔期: { type: 'datetime', datetime_mode: 'range' },
      在架上: { type: 'checkbox', checkbox_true_text: '在架上', checkbox_false_text: '在倉庫' },
      信箱: { type: 'email' },
      電話: { type: 'phone' },
      書區: { type: 'select', choices: { '海, 洋': 'blue', '=旅行': 'green' } },
      標籤: { type: 'select', is_multiple: true, choices: { 推薦: 'pink', 'a"b': 'orange' } },
      選書人: { type: 'user', is_multiple: true },
      出版社: { type: 'relation', relation_table_id: publishers.tableId },
      書號: { type: 'row_id' },
      登錄時間: { type: 'created_at' },
    },
    rows: [
      {
        title: '=1+1',
        values: {
          簡介: ' 第一行\n"第二行", 逗號 ',
          作者: ['周海晴, 林', ' 一帆', '"沈默"'],
          定價: -4.5,
          上架: '2026-07-15T02:03:04.567Z',
          檔期: { start: '2026-07-14T16:00:00.000Z', end: '2026-07-20T02:30:00.000Z' },
          在架上: true,
          信箱: 'a@b.example',
          電話: '+886 2 2345 6789',
          書區: '海, 洋',
          標籤: ['a"b', '推薦'],
          選書人: ['lin', 'chen'],
          出版社: [publishers.rowIds[0]],
        },
        body: doc(heading(2, '上架前'), tasks({ 貼標籤: true }), paragraph('- 不是清單')),
      },
      {
        title: "'=SUM(A1)",
        values: {
          檔期: { start: '2026-07-14T16:00:00.000Z', end: null },
          簡介: '-',
          作者: ['-1', '@lin'],
          書區: '=旅行',
        },
      },
      {
        title: '',
        values: {
          簡介: '一\n二',
          檔期: { start: '2026-07-14T16:00:00.000Z', end: '2026-07-14T16:00:00.000Z' },
        },
      },
    ],
    views: ['dataset'],
  });
  const view = { kind: 'dataset', id: table.viewIds.dataset! } as const;
  const importText = async (text: string | Uint8Array<ArrayBuffer>, settings = ADD) => {
    const facts = await checkImport(opened.http, table.tableId, view, new Blob([text]));
    await startImport(opened.http, table.tableId, facts.import_id, settings);
    // The start answers before the rows are added, so the newest run is polled. A failed run ends
    // the wait too, so callers look at `run` to tell the outcomes apart.
    await expect
      .poll(async () => (await readImportRuns(opened.http, table.tableId))[0]?.status)
      .toMatch(/finished|failed/);
    return { facts, run: (await readImportRuns(opened.http, table.tableId))[0]! };
  };
  const rows = async () =>
    (
      await call(opened.http, rowsListEndpoints.rows, {
        query: { view: 'rows', offset: 0, dataset_view: view.id, with_content: '1' },
      })
    ).data;
  return { ...opened, ...table, view, importText, rows };
}

test('an import of an export adds the same rows again', async () => {
  const { http, site, tableId, view, fieldIds, importText, rows } = await openTable();
  expect(await readTransferInfo(http, tableId, view)).toMatchObject({ count: 3 });
  // Read as bytes, because decoding to text drops the UTF-8 mark that the next line looks for.
  const csv = await (await fetch(await exportTable(http, tableId, view, 'email'))).arrayBuffer();
  expect([...new Uint8Array(csv).slice(0, 3)]).toEqual([0xef, 0xbb, 0xbf]);
  const text = new TextDecoder().decode(csv);
  // Except for numbers, no cell begins with a sign that makes a spreadsheet run it as a formula.
  expect(text).toContain("'=1+1");
  expect(text).toContain(',-4.5,');
  // The dates are written in the time of Taipei, without a time zone.
  expect(text.match(/,\d{4}-\d\d-\d\d(?: [\d:]+)?\r\n/g)).toHaveLength(3);
  // Without the quotes, other programs would begin a new row at the line break.
  expect(text).toContain('"一\n二"');
  // The minus sign is missing from this pattern because the plain number -4.5 keeps it without an
  // apostrophe. The phone number `+886 2 2345 6789` contains spaces, is therefore no plain number,
  // and must come out with one.
  expect((parse(text, { bom: true }) as string[][]).flat().filter((cell) => /^[=+@]/.test(cell))).toEqual([]);

  const { facts, run } = await importText(new Uint8Array(csv));
  expect(facts).toMatchObject({
    row_count: 3,
    unknown_fields: [],
    skipped_fields: [
      { name: '出版社', type: 'relation' },
      { name: '書號', type: 'row_id' },
      { name: '登錄時間', type: 'created_at' },
    ],
    unknown_options: {},
    people: { 'lin@velmora.example': 'email', 'chen@velmora.example': 'email' },
  });
  expect(run).toMatchObject({ status: 'finished', counts: { rows: 3, options: 0 }, warnings: [] });

  const all = await rows();
  expect(all).toHaveLength(6);
  const importedPartOf = (row: (typeof all)[number]) => {
    const values = { ...row.field_values };
    // An import skips these three, so they can differ between a row and its copy.
    for (const name of ['出版社', '書號', '登錄時間']) delete values[fieldIds[name]!];
    return { title: row.title, values, content: row.content };
  };
  // The three new rows come first and keep the order of the exported ones, which holds because the
  // import goes through the file backwards.
  expect(all.slice(0, 3).map(importedPartOf)).toEqual(all.slice(3).map(importedPartOf));
  expect(site.tables.notifications.where({ personId: 'lin', title: '匯入完成' })).toHaveLength(1);
});

test('values of a file that do not fit the table are reported before the import, and counted after it', async () => {
  const { http, site, tableId, importText, rows } = await openTable();
  const heard: unknown[] = [];
  const { broadcast } = site.live;
  site.live.broadcast = (...said) => {
    if (said[1] === 'import.finished') heard.push(said[2]);
    broadcast(...said);
  };
  const text = [
    '標題,定價,書區,上架,選書人,顏色',
    '"甲\r\n新版",480,新區,2026/7/5 9:30,林怡君,紅',
    '乙,很貴,新區,2026-02-30,沒有這個人,藍',
    '丙,1,2,3,4,5,6',
    '丁,500',
  ].join('\r\n');
  const { facts, run } = await importText(text);
  expect(facts).toMatchObject({
    known_fields: ['標題', '定價', '書區', '上架', '選書人'],
    unknown_fields: ['顏色'],
    unknown_options: { 書區: ['新區'] },
    people: { 林怡君: 'name', 沒有這個人: 'none' },
  });
  // `新區` stands in two rows but is added once, because the second one finds the option that the
  // first one made.
  expect(run.counts).toEqual({ rows: 3, options: 1 });
  // The wrong line is noted before the rows are added. After it come the cells of `乙` in the order
  // of the columns; the unknown column `顏色` gives no warning.
  expect(run.warnings.map(({ field, detail, count }) => [field, detail, count])).toEqual([
    [null, '第 5 行', 1],
    ['定價', '很貴', 1],
    ['上架', '2026-02-30', 1],
    ['選書人', '沒有這個人', 1],
  ]);
  expect((await rows()).map(({ title }) => title).slice(0, 3)).toEqual(['甲\n新版', '乙', '丁']);
  expect(heard).toEqual([{ succeeded: true }]);

  // The response to the start was lost, and it is sent again.
  await startImport(http, tableId, facts.import_id, ADD);
  // Three rows from the start and three from the file: the repeated start found the import no
  // longer `checked` and did nothing.
  expect(await rows()).toHaveLength(6);
  site.live.broadcast = broadcast;
});

test('cells are separated by commas, semicolons or tabs', async () => {
  const { importText, rows } = await openTable();
  // In the last heading, the semicolons inside the quotes would suggest four columns against three
  // by commas. `separatorOf` leaves out quoted text, and so the comma wins.
  const files = [
    '標題;定價;"簡,介"\r\n"山;海";12.5;c\r\n',
    'sep=;\r\n標題;定價\r\n"山;海";12.5\r\n',
    '標題\t定價\n山;海\t12.5\n',
    '標題,定價,"a;b;c;d"\n山;海,12.5,\n',
  ];
  for (const file of files) expect((await importText(file)).facts.known_fields).toEqual(['標題', '定價']);
  expect((await rows()).slice(0, 4).map(({ title }) => title)).toEqual(files.map(() => '山;海'));
});

test('numbers, ticks and times are read as spreadsheets write them', async () => {
  const { importText, rows, fieldIds } = await openTable();
  // The dates written `7/5/2026` give no sign of a day in front, so they are read as 5 July. The
  // last line has only commas and is cut off, not added.
  const { run } = await importText(
    [
      '標題,定價,在架上,上架',
      '甲,"1,234.5",TRUE,2026/7/5 上午 12:05',
      '乙,"-1,234,567",FALSE,2026/7/5 下午 12:05:09',
      '丙,"12,5",在倉庫,2026/7/5 下午 02:30',
      '丁,"NT$1,250",是,民國115年7月5日',
      '戊,３,否,115/7/5 下午 02:30',
      '己,４,否,２０２６年7月5日 星期日 下午2:30',
      '庚,5,否,2026.7.5（日）',
      '辛,"(1,234)",否,7/5/2026',
      '壬,($5),否,7/5/2026 2:30 PM',
      '癸,12.5%,否,7/5/2026 12:05 am',
      '子," NT$ -   ",,',
      '丑,"￥1,234",,',
      '寅,"−1,234元",,',
      '卯,4000123412341234567,,',
      '辰,"0,125",,26/3/8',
      ',,,',
    ].join('\n'),
  );
  // The order is that of adding, from `辰` up to `丙`. `4000123412341234567` is larger than the
  // whole numbers that JavaScript can hold without rounding.
  expect(run.warnings.map(({ detail }) => detail)).toEqual([
    '0,125',
    '26/3/8',
    '4000123412341234567',
    '12,5',
  ]);
  const read = (await rows())
    .slice(0, 13)
    .map(({ field_values: values }) => ['定價', '在架上', '上架'].map((name) => values[fieldIds[name]!]));
  // Taipei is eight hours ahead of UTC, so 上午 12:05 on 5 July is 16:05 on 4 July. The year 民國 115
  // is 2026, since 1911 is added. An unticked box is `undefined` here, not false.
  expect(read).toEqual([
    [1234.5, true, '2026-07-04T16:05:00.000Z'],
    [-1234567, undefined, '2026-07-05T04:05:09.000Z'],
    [undefined, undefined, '2026-07-05T06:30:00.000Z'],
    [1250, true, '2026-07-04T16:00:00.000Z'],
    [3, undefined, '2026-07-05T06:30:00.000Z'],
    [4, undefined, '2026-07-05T06:30:00.000Z'],
    [5, undefined, '2026-07-04T16:00:00.000Z'],
    [-1234, undefined, '2026-07-04T16:00:00.000Z'],
    [-5, undefined, '2026-07-05T06:30:00.000Z'],
    [0.125, undefined, '2026-07-04T16:05:00.000Z'],
    [0, undefined, undefined],
    [1234, undefined, undefined],
    [-1234, undefined, undefined],
  ]);

  // One date whose first number can only be a day shows how the whole column is written.
  await importText('標題,上架\n甲,5/7/2026\n乙,25/7/2026');
  // Midnight of 5 July in Taipei. Month first, `5/7/2026` would have been 7 May.
  expect((await rows())[0]!.field_values[fieldIds.上架!]).toBe('2026-07-04T16:00:00.000Z');
});

test('a file that cannot be read is refused with an explanation', async () => {
  const { http, tableId } = await openTable();
  const refusalOf = (content: BlobPart) =>
    checkImport(http, tableId, null, new Blob([content])).then(
      () => null,
      ({ status, data }: { status: number; data: { message: string } }) => `${status} ${data.message}`,
    );
  // The long line of `甲` takes 6,000,000 bytes at three each, over the limit of 5,242,880. The
  // 10,001 rows take about 40 KB and so reach the limit on rows instead. The byte 0xbc cannot
  // begin a UTF-8 character, which makes the strict decoding fail.
  const cases: [BlobPart, string][] = [
    ['', '空的'],
    [new Uint8Array([0xef, 0xbb, 0xbf, 0x0a]), '空的'],
    ['標題\n"甲\n乙\n', '雙引號'],
    [new Uint8Array([0xbc, 0xd0, 0xc3, 0x44]), 'UTF-8'],
    ['標題\0\n甲', '不是 CSV'],
    [`標題\n${'甲'.repeat(2_000_000)}`, '太大'],
    [`標題\n${'甲\n'.repeat(10_001)}`, '最多匯入'],
  ];
  for (const [content, words] of cases)
    expect(await refusalOf(content)).toMatch(new RegExp(`^422 .*${words}`));
  expect(await readImportRuns(http, tableId)).toEqual([]);
});

test('nobody imports what they may not change', async () => {
  const { http, site, tableId, view } = await openTable();
  const { http: chen } = await signInOn(site, 'chen');
  const { import_id: id } = await checkImport(http, tableId, view, new Blob(['標題\n甲']));
  // The id is valid but belongs to another person's check, so it is answered as not found.
  await expect(startImport(chen, tableId, id, ADD)).rejects.toMatchObject({ status: 404 });
  tableRights.lists.set(site, tableId, [{ kind: MEMBER_KIND, id: 'chen', words: ['view_rows'] }]);
  await expect(checkImport(chen, tableId, null, new Blob(['標題\n甲']))).rejects.toMatchObject({
    status: 403,
  });
  // Reading still works, so the 403 came from the missing right to add rows and not from losing
  // the table.
  expect((await readTable(chen, tableId)).can_create_row).toBe(false);
  expect(await readRow(chen, site.tables.customRows.all()[0]!.id)).toBeTruthy();
});
