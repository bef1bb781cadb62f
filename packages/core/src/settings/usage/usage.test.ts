/*
 * Checks the finished texts of the usage settings: the bars, the price lines and the totals.
 * Amounts go in as the site sends them, in thousandths of a point, and come out as words, so 1500
 * must read 1.5 點.
 */
import { expect, test } from 'vitest';
import { priceLines } from './price-words';
import { aiSpendFigures, researchLookupFigures } from './usage-figures';
import { barsOf } from './usage-words';

test('a bar shows how much was used, and the site decides whether the limit is reached', () => {
  const again = { starts_again_words: '8 月 4 日' };
  // 120 * 100 / 100 gives 120, which is cut to 100 percent, yet `full` stays false because it
  // copies `used_up`.
  const week = { used: 120, limit: 100, used_up: false, ...again };
  // A limit of 0 gives 100 percent without the division 0 / 0.
  const month = { used: 0, limit: 0, used_up: true, ...again };
  expect(barsOf({ week, month })).toEqual([
    {
      key: 'week',
      title: '本週',
      numbers: '0.12 / 0.1 點',
      again: '8 月 4 日 重新計算',
      percent: 100,
      full: false,
    },
    {
      key: 'month',
      title: '本月',
      numbers: '0 / 0 點',
      again: '8 月 4 日 重新計算',
      percent: 100,
      full: true,
    },
  ]);
});

test('a price contains only the parts that the site sends', () => {
  const parts = [
    { label: '輸入', points: 1500 },
    { label: '輸出', points: 6000 },
  ];
  // A null `higher`, no pictures and an empty note must each add no line, so one line remains.
  const row = { key: 'm', label: '模型', unit: '每百萬字', parts, higher: null, per_picture: [], note: '' };
  expect(priceLines(row)).toEqual(['輸入 1.5 點・輸出 6 點']);
  // The first line was checked above and is cut off. The others must come in the order higher
  // price, pictures, note.
  expect(
    priceLines({
      ...row,
      higher: { line: 200_000, parts: [{ label: '輸入', points: 3000 }] },
      per_picture: [
        { quality: '1K', points: 1479 },
        { quality: '2K', points: 2000 },
      ],
      note: '含思考',
    }).slice(1),
  ).toEqual(['提問超過 200,000 tokens 時：輸入 3 點', '一張圖片約：1K 1.479 點・2K 2 點', '含思考']);
});

test('the totals tell for how many rounds a count is missing', () => {
  // Only the completion count has a gap, so the prompt count must come without a note.
  const ai = { rounds: 2, prompt_tokens: 1234, prompt_gap: 0, completion_tokens: 9, completion_gap: 1 };
  const notes = (point_open: number) =>
    aiSpendFigures({ ...ai, point_charge: 1_234_567, point_open }).map(({ value, note }) => [value, note]);
  expect(notes(0)).toEqual([
    ['2', undefined],
    ['1,234', undefined],
    ['9', '有 1 回合沒有數字'],
    ['1,234.567', '每一回合都算進去了'],
  ]);
  // The charge is the last figure. One open round changes its note, but not its value.
  expect(notes(1).at(-1)).toEqual(['1,234.567', '有 1 回合還沒算完']);
  expect(researchLookupFigures({ lookups: 3, point_charge: 500, open: 2 })).toEqual([
    { label: '查詢次數', value: '3' },
    { label: '消耗點數合計', value: '0.5', note: '有 2 筆還沒算完' },
  ]);
});
