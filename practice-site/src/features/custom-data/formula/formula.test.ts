/*
 * Sends formulas through the site's HTTP endpoints and compares what comes back: calculated words,
 * the place and text of a problem, the state of stored formula fields, and what another reader
 * gets. The earlier tests use `check`, which sends a formula together with the fields of the book
 * table and receives a preview. The later ones store formulas as fields, then read them back from
 * tables and rows. Each test opens its own site through `openTables`, because several of them
 * change fields or rights.
 */
import type { FormulaCheckBody } from '@velmora/core/custom-table/formula/formula-endpoints';
import { checkFormula, readFormulaFunctions } from '@velmora/core/custom-table/formula/formula-requests';
import { tableEndpoints, type SentField } from '@velmora/core/custom-table/table/table-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { call } from '@velmora/core/http/endpoint';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { tableRights } from '../../custom-table/table-rights';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

/**
 * The publishers must exist before the books, since the relation field needs their table id and
 * the book's values need their row ids.
 */
async function openTables() {
  const opened = await openSite();
  const { customData } = opened.site.services;
  const publishers = customData.makeTable({
    name: '出版社',
    projectId: SEEDED_PROJECTS.atrium,
    fields: { 聯絡人: { type: 'string' }, 折扣: { type: 'number' } },
    rows: [
      { title: '浪花', values: { 聯絡人: '許小姐', 折扣: 0.7 } },
      { title: '小島', values: { 聯絡人: '王先生', 折扣: 0.6 } },
    ],
  });
  // The only book has a price of 480, two authors, both publishers and no value for 絕版, which the
  // formulas read as not ticked. The paired relation gives publishers a field 書籍 that leads back
  // to the book.
  const books = customData.makeTable({
    name: '書籍',
    projectId: SEEDED_PROJECTS.atrium,
    fields: {
      定價: { type: 'number' },
      上架日: { type: 'datetime', datetime_mode: 'date' },
      作者: { type: 'string', is_multiple: true },
      絕版: { type: 'checkbox' },
      出版社: {
        type: 'relation',
        is_multiple: true,
        relation_table_id: publishers.tableId,
        relation_pair: true,
        relation_pair_name: '書籍',
      },
    },
    rows: [
      {
        title: '潮間帶',
        values: {
          定價: 480,
          上架日: '2026-01-30T16:00:00.000Z',
          作者: ['周海晴', '林一帆'],
          出版社: publishers.rowIds,
        },
      },
    ],
  });
  // The fields are read once, so `check` keeps sending this list even if a test changes the table
  // afterwards.
  const { fields } = await readTable(opened.http, books.tableId);
  // `more` is spread last, so that a test can replace any part of the request.
  const check = (formula: string, more: Partial<FormulaCheckBody> = {}) =>
    checkFormula(opened.http, {
      formula,
      table_id: books.tableId,
      field_id: null,
      fields: fields.map(({ id, name, type, is_multiple }) => ({ id, name, type, is_multiple })),
      ...more,
    });
  const wordsOf = async (formula: string) => {
    // A problem's message comes back in place of the words, so a formula that fails unexpectedly
    // shows its reason in the failed comparison. Null means that the formula was accepted but has
    // no value, as with `1 / 0`.
    const { problem, preview } = await check(formula);
    return problem?.message ?? (preview?.value as { words?: unknown } | null)?.words ?? null;
  };
  return { ...opened, publishers, books, check, wordsOf };
}

test('a formula is worked out over the newest row', async () => {
  const { wordsOf } = await openTables();
  // `2 ^ 3 ^ 2` groups from the right: 2 ^ 9 is 512, whereas grouping from the left would give 64.
  // Inside `map`, `current.prop` reads the linked row and plain `prop` still reads the book, so
  // the sum is 0.7 * 480 + 0.6 * 480 = 624. Forty days are 5 weeks and 5 days, and only whole
  // weeks count. A month after the end of January stops at 28 February.
  const cases: [string, unknown][] = [
    ['1 + 2 * 3 ^ 2 - -1', '20'],
    ['0.1 + 0.2', '0.3'],
    ['1683097123456 + 1', '1683097123457'],
    ['98765432109.1 + 0.15', '98765432109.25'],
    ['2 ^ 3 ^ 2', '512'],
    ['1 / 0', null],
    ['prop("定價") * 0.9', '432'],
    ['"第" + 1 + "本：" + prop("標題")', '第1本：潮間帶'],
    ['"他說\\"好\\"" /* 註解 */', '他說"好"'],
    ['prop("絕版") ? "賣完了" : "還有"', '還有'],
    ['not prop("絕版") and (prop("定價") > 400 or false)', '是'],
    ['if(empty(prop("作者")), "佚名", join(prop("作者"), "與"))', '周海晴與林一帆'],
    ['prop("作者").length()', '2'],
    ['round(2.345, 2)', '2.35'],
    ['max(prop("定價"), 500, 3)', '500'],
    ['dateAdd(prop("上架日"), 1, "months")', '2026-02-28'],
    ['dateBetween(dateAdd(prop("上架日"), 40, "days"), prop("上架日"), "weeks")', '5'],
    ['prop("出版社")', ['浪花', '小島']],
    ['prop("出版社").map(current.prop("聯絡人"))', ['許小姐', '王先生']],
    ['map(prop("出版社").filter(current.prop("折扣") < 0.65), current.prop("標題"))', ['小島']],
    ['sum(prop("出版社").map(current.prop("折扣") * prop("定價")))', '624'],
    ['prop("出版社").first().prop("書籍").first().prop("標題")', '潮間帶'],
    ['replace("二月二日", "二", "三").contains("三日")', '是'],
  ];
  // The formula stands on both sides so that a failure names the case.
  for (const [formula, words] of cases) expect([formula, await wordsOf(formula)]).toEqual([formula, words]);
});

test('the examples in the function list have the results that they state', async () => {
  const { http, wordsOf } = await openTables();
  const { groups, operators } = await readFormulaFunctions(http);
  expect(operators.map(({ symbol }) => symbol)).toEqual(expect.arrayContaining(['+', 'and', 'prop']));
  for (const { name, example, example_result: result } of groups.flatMap(({ functions }) => functions)) {
    // These results depend on the clock or on the row, so only a leading digit, with or without a
    // minus sign, is expected of them.
    if (example.includes('now()') || example.includes('prop')) {
      expect(await wordsOf(example), name).toMatch(/^-?\d/);
      continue;
    }
    // A list is joined with 、 because the function list states its results as one text.
    const words = await wordsOf(example);
    expect(Array.isArray(words) ? words.join('、') : words, name).toBe(result);
  }
});

test('the check of a formula says what is wrong, and where', async () => {
  const { check } = await openTables();
  const cases: [string, [number, number, number], string][] = [
    ['prop("價錢") * 2', [1, 6, 4], '沒有「價錢」'],
    ['1 +\n  2 + prop("作者")', [2, 5, 1], '不能相加'],
    ['round("一")', [1, 7, 3], '這裡要有「數字」'],
    ['dateAdd(now(), 1, "day")', [1, 19, 5], '"days"'],
    ['rund(1)', [1, 1, 4], '沒有「rund」'],
    ['定價 * 2', [1, 1, 2], 'prop("定價")'],
    ['(1 + 2', [1, 6, 1], '少了「)」'],
    ['1 +', [1, 3, 1], '還沒寫完'],
    ['1 2', [1, 3, 1], '多了東西'],
    ['"海', [1, 1, 2], '雙引號'],
    ['current + 1', [1, 1, 7], 'map'],
    ['prop("出版社").prop("聯絡人")', [1, 1, 11], 'map'],
    ['if(true, 1, "一")', [1, 1, 2], '同一種值'],
  ];
  for (const [formula, [line, column, length], words] of cases) {
    const { ok, problem, preview } = await check(formula);
    // The problem is spread into the same object as the reply, so its position and message are
    // compared in one step and an additional property would fail the test.
    expect({ formula, ok, preview, ...problem }).toEqual({
      ...{ formula, ok: false, preview: null, line, column, length },
      message: expect.stringContaining(words),
    });
  }
});

test('a formula that would take too long is stopped at once', async () => {
  const { check } = await openTables();
  // The chains of `2^` and `1+` are complete expressions with 2000 operators each, so their syntax
  // alone gives no reason to refuse them.
  const refused = [
    '('.repeat(2000),
    '-'.repeat(4000),
    '2^'.repeat(2000) + 2,
    '1+'.repeat(2000) + 1,
    'a'.repeat(9000),
  ];
  for (const formula of refused) expect((await check(formula)).ok).toBe(false);

  // Twelve nested maps over ten items would reach the innermost 1 a total of 10 ^ 12 times. The
  // formula itself is valid, so the check still answers `ok`, but without a value.
  const digits = '[1,2,3,4,5,6,7,8,9,10]';
  const nested = (level: number): string => (level === 0 ? '1' : `map(${digits}, ${nested(level - 1)})`);
  expect(await check(`sum(${nested(12)})`)).toMatchObject({ ok: true, preview: { value: null } });
  // Each round replaces every 海 with four, so 20 rounds would make a text of 4 ^ 20 characters,
  // about 1.1 trillion. Here the size of the text is the problem, not the number of steps.
  const doubled = Array.from({ length: 20 }).reduce<string>(
    (text) => `replace(${text}, "海", "海海海海")`,
    '"海"',
  );
  expect(await check(doubled)).toMatchObject({ ok: true, preview: { value: null } });
});

test('a saved formula follows a field that is renamed, and is marked as broken without it', async () => {
  const { http, books, publishers, site } = await openTables();
  const readField = async (name: string, tableId = books.tableId) =>
    (await readTable(http, tableId)).fields.find((field) => field.name === name)!;
  const newField = (name: string, formula: string): SentField => ({ name, type: 'formula', formula });
  // Reads the fields again before each change, because a save sends the whole list and must
  // include what earlier saves added.
  const save = async (change: (fields: SentField[]) => SentField[]) => {
    const { fields } = await readTable(http, books.tableId);
    return call(http, tableEndpoints.save, {
      params: { id: books.tableId },
      body: { fields: change(fields as unknown as SentField[]) },
    });
  };
  // Turns a refusal into its errors by field, and a successful save into null, so that both
  // outcomes can be compared as values.
  const refusalOf = (saved: Promise<unknown>) =>
    saved.then(
      () => null,
      (refused: { data: { errors: Record<string, string[]> } }) => refused.data.errors,
    );

  // Saved before 兩本, which names this field. Together they form a chain: 480 * 0.9 = 432, and 432
  // * 2 = 864, which 書價 then reads from the publishers' side.
  await save((fields) => [...fields, newField('會員價', 'prop("定價") * 0.9')]);
  await save((fields) => [...fields, newField('兩本', 'prop("會員價") * 2')]);
  site.services.customData.addFields(publishers.tableId, {
    書價: { type: 'formula', formula: 'prop("書籍").map(current.prop("兩本"))' },
  });
  expect(await readField('書價', publishers.tableId)).toMatchObject({
    broken: null,
    formula_result_type: 'list',
    formula_list_of: 'number',
  });
  const priceWords = async () => {
    const { id } = await readField('書價', publishers.tableId);
    return (await readRow(http, publishers.rowIds[0]!)).field_values[id];
  };
  expect(await priceWords()).toEqual({ type: 'list', words: ['864'] });

  // A formula that depends on itself is refused, even if the circle leads through another table.
  const circle = newField('一圈', 'prop("出版社").map(current.prop("書價"))');
  // This is accepted because the chain still ends: 一圈 reads 書價, then 兩本, 會員價 and finally 定價. The
  // next save would make 會員價 read 一圈 and so close the circle.
  expect(await refusalOf(save((fields) => [...fields, circle]))).toBeNull();
  const closed = save((fields) =>
    fields.map((field) => (field.name === '會員價' ? { ...field, formula: 'sum(prop("一圈"))' } : field)),
  );
  expect(Object.values((await refusalOf(closed)) ?? {}).flat()).toEqual([
    expect.stringContaining('繞了一圈'),
  ]);

  // The new name contains a double quote, so the formula must carry it escaped. The calculated
  // price stays 864.
  await save((fields) =>
    fields.map((field) => (field.name === '定價' ? { ...field, name: '牌"價' } : field)),
  );
  expect(await readField('會員價')).toMatchObject({ broken: null, formula: 'prop("牌\\"價") * 0.9' });
  expect(await priceWords()).toEqual({ type: 'list', words: ['864'] });

  // The field still exists but a checkbox cannot be multiplied, which is a different mark from the
  // one for a deleted field.
  await save((fields) =>
    fields.map((field) => (field.name === '牌"價' ? { ...field, type: 'checkbox' } : field)),
  );
  expect(await readField('會員價')).toMatchObject({ broken: 'formula_unfit' });
  // The id is taken while the field can still be found by name.
  const { id } = await readField('牌"價');
  await save((fields) => fields.filter((field) => field.id !== id));
  expect(await readField('會員價')).toMatchObject({ broken: 'formula_field_gone' });
  // 書價 depends on the broken field only through 兩本, and it loses its value as well.
  expect(await priceWords()).toBeUndefined();
});

test('a formula reveals nothing about linked rows that its reader may not see', async () => {
  const { site, books, http } = await openTables();
  const { customData } = site.services;
  customData.addFields(books.tableId, {
    聯絡: { type: 'formula', formula: 'prop("出版社").map(current.prop("聯絡人"))' },
  });
  const id = customData.fieldId(books.tableId, '聯絡');
  const [wave] = site.tables.customRows.all().filter(({ title }) => title === '浪花');
  // Without inherited rights, the row 浪花 is closed to the second reader, while the first still
  // sees it. The same stored formula must therefore give two different lists.
  site.tables.customRows.patch(wave!.id, { inherits: false });
  const { http: chen } = await signInOn(site, 'chen');
  const readAs = async (reader: typeof http) => (await readRow(reader, books.rowIds[0]!)).field_values[id];
  expect(await readAs(http)).toEqual({ type: 'list', words: ['許小姐', '王先生'] });
  expect(await readAs(chen)).toEqual({ type: 'list', words: ['王先生'] });

  // A check calculates any formula that it is sent, so it needs the right to change the fields.
  tableRights.lists.set(site, books.tableId, [{ kind: MEMBER_KIND, id: 'chen', words: ['edit_rows'] }]);
  const asked = { formula: 'prop("標題")', table_id: books.tableId, field_id: null, fields: [] };
  await expect(checkFormula(chen, asked)).rejects.toMatchObject({ status: 403 });
});
