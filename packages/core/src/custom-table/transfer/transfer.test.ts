/*
 * Checks the lines shown around an export or import: the summary of a checked file, the matching
 * of people, the row count, the drop hint and the warnings of a run. The facts pass through the
 * answer shape of the check endpoint, so each test names only what it is about and the shape fills
 * in the rest.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { importRunCountsLine, importWarningLine } from './import-run';
import { importSummary } from './import-summary';
import { transferEndpoints, type ImportSettings } from './transfer-endpoints';
import { exportCountLine, fileIsTooBig, importDropHint } from './transfer-words';

/**
 * Parsing turns missing lists into empty ones. The given facts are spread last, so they can also
 * replace the basic ones.
 */
const factsOf = (facts: object) =>
  v.parse(transferEndpoints.check.answer, { import_id: 1, known_fields: ['標題'], row_count: 2, ...facts });
const BOTH: ImportSettings = { options: 'ignore', people: ['email', 'name'] };

test('the result of a check is described according to the settings', () => {
  const shown = (facts: object, settings = BOTH) =>
    importSummary(factsOf(facts), settings).map(({ kind, tone, text }) => [kind, tone, text]);
  // Without a matching column the summary is a single line: neither the 500 rows nor the unknown
  // column is mentioned.
  expect(shown({ known_fields: [], row_count: 500, unknown_fields: ['A'] })).toEqual([
    ['nothing', 'warn', '這個檔案的欄位名稱和這個資料表對不起來，沒有東西可以匯入。'],
  ]);

  // The two pictures are apart in the file but share one line, which stands where their type first
  // occurs.
  const skipped_fields = [
    { name: '封面', type: 'picture' },
    { name: '編號', type: 'row_id' },
    { name: '照片', type: 'picture' },
  ];
  expect(shown({ skipped_fields, unknown_options: { 狀態: ['急', '緩'] } })).toEqual([
    ['rows', 'plain', '會新增 2 筆資料，本來就有的資料不會變動。'],
    ['skipped_fields', 'warn', '「圖片」欄位不會匯入，會略過：封面、照片。'],
    ['skipped_fields', 'warn', '「資料 ID」欄位不會匯入，會略過：編號。'],
    ['options', 'warn', '「狀態」沒有這些選項，這些格子會留空：急、緩。'],
  ]);
  // Index 1 is the first line after the row count.
  expect(shown({ unknown_options: { 狀態: ['急'] } }, { ...BOTH, options: 'add' })[1]).toEqual([
    'options',
    'plain',
    '「狀態」會新增這些選項：急。',
  ]);
  // Only the first 50 of the 500 names are listed, each cut to about 60 characters. That makes
  // some 3,000 characters plus the sentence, which stays below 4,000.
  const [, line] = shown({ unknown_fields: Array(500).fill('長'.repeat(100_000)) });
  expect(line![2]!.length).toBeLessThan(4000);
});

test.each<[people: ImportSettings['people'], kinds: string[]]>([
  [
    ['email', 'name'],
    ['people_email', 'people_name', 'people_shared', 'people_none', 'people_unreadable'],
  ],
  [['email'], ['people_email', 'people_shared', 'people_none', 'people_unreadable']],
  [['name'], ['people_email_off', 'people_name', 'people_shared', 'people_none', 'people_unreadable']],
])('matching people by %j gives the lines %j', (people, kinds) => {
  // `later` stands for a match result that this build does not know.
  const facts = factsOf({
    people: { a: 'email', b: 'name', c: 'name_many', d: 'none', e: 'later' },
  });
  // Drops the row count, which comes first.
  const lines = importSummary(facts, { ...BOTH, people }).slice(1);
  // The kinds follow the order of `PEOPLE_LINES`, not that of the people in the file.
  expect(lines.map(({ kind }) => kind)).toEqual(kinds);
  // With matching by name switched off, b was found by a way that is not allowed, so it joins d
  // among the people without a match.
  if (!people.includes('name'))
    expect(lines.find(({ kind }) => kind === 'people_none')?.text).toContain('b、d');
});

test('the panels for exporting and importing tell the number of rows, the expected columns, the size limit and the result', () => {
  const names = { title: '書名', content: '內容' };
  const info = { count: 0, import_max_kb: null };
  // The first case has a count of 0 as well, which shows that a failure takes precedence.
  expect([exportCountLine(info, true), exportCountLine(null, false), exportCountLine(info, false)]).toEqual([
    '現在讀不到資料筆數，還是可以匯出。',
    '計算資料筆數中…',
    '這個資料表還沒有資料，沒有東西可以匯出。',
  ]);
  // The site may leave out the number.
  expect(exportCountLine({ ...info, count: null }, false)).toBe('這個資料表的資料會匯出。');
  expect(importDropHint(false, '', 2560, names)).toBe(
    '第一行是欄位名稱，「書名」那一欄是每一列的標題，「內容」那一欄是每一列的內文 · 最多 2.5 MB',
  );
  // The limit is inclusive: 1 KB allows 1024 bytes, and one byte more is too big.
  expect([1024, 1025].map((size) => fileIsTooBig({ size }, 1))).toEqual([false, true]);
  // An unknown kind with neither field nor detail leaves just the count.
  const warning = { kind: 'later', field: null, detail: null, count: 3 };
  expect(importWarningLine(warning)).toBe(' 3 次');
  expect(importWarningLine({ ...warning, kind: 'option_not_editable', detail: '急' })).toBe(
    '你不能使用「急」選項，那些格子會留空。 3 次',
  );
  // U+202E reverses the direction of the text after it, so it must not reach the line. The long
  // cell must be cut as well.
  const longCell = {
    ...warning,
    kind: 'value_not_taken',
    field: '價格',
    detail: `\u202e${'長'.repeat(100_000)}`,
  };
  expect(importWarningLine(longCell)).toMatch(/^「價格」不能放「[^\u202e]{1,70}」，那些格子會留空。 3 次$/);
  expect(importRunCountsLine({ counts: { rows: 6, options: 0 } })).toBe('新增了 6 筆資料。');
});
