/*
 * Fixes the rules of the pickers on plain data, without drawing a field. A raw value goes through
 * `pickedValue` before `showsClear`, so an empty text and a missing value both arrive there as
 * null. The functions for an empty row get the raw value instead, because there an empty text can
 * be an option.
 */
import { describe, expect, test } from 'vitest';
import { clearedValue, EMPTY_ROW, rowValueOf, shownOption, toRowValue } from './empty-row';
import { isVirtualList, scrollTopShowing, visibleRowRange } from './long-list';
import { matchingOptions } from './option-search';
import { isPickerOff, pickedOption, pickedValue, showsClear, togglePicked } from './picker-option';

const numbers = [
  { value: 0, label: '零' },
  { value: 1, label: '一' },
];
/**
 * An empty text is a real option here but not in `numbers`, so the same value is tested both ways.
 */
const withEmptyRow = [
  { value: '', label: '跟隨設定' },
  { value: 'a', label: 'A' },
];

describe('what is picked', () => {
  test('0 counts as picked, an empty text or a missing value does not, and a text never equals a number', () => {
    expect(pickedValue(0)).toBe(0);
    expect(showsClear(true, pickedValue(0), false)).toBe(true);
    expect([pickedValue(''), pickedValue(undefined)]).toEqual([null, null]);
    expect(pickedOption(numbers, '1')).toBeUndefined();
  });

  test('a field without options is disabled, unless they are loaded while typing', () => {
    expect([isPickerOff(false, []), isPickerOff(false, [], true)]).toEqual([true, false]);
  });

  test('several values stay in the order in which they were picked', () => {
    // `togglePicked` filters out each equal entry, so a duplicate goes too.
    expect(togglePicked(['A', 'B', 'A'], 'A')).toEqual(['B']);
    expect(togglePicked(['B'], 'A')).toEqual(['B', 'A']);
  });

  test('an option with an empty value can be picked', () => {
    expect(shownOption('', withEmptyRow)?.label).toBe('跟隨設定');
    expect(rowValueOf('', withEmptyRow)).toBe(EMPTY_ROW);
    expect(toRowValue('')).toBe(EMPTY_ROW);
    expect(showsClear(true, pickedValue(''), false)).toBe(false);
    expect(shownOption(null, withEmptyRow)).toBeUndefined();
    expect(clearedValue(withEmptyRow)).toBe('');
    expect([shownOption('', numbers), rowValueOf('', numbers), clearedValue(numbers)]).toEqual([
      undefined,
      null,
      null,
    ]);
  });
});

describe('the search', () => {
  const people = [
    { value: 1, label: 'Zoé Lin', hint: 'zoe@velmora.example' },
    { value: 2, label: '林 雨晴', hint: 'yu@velmora.example' },
    { value: 3, label: 'ＡＢＣ' },
  ];
  const found = (typed: string, searchHints = false) =>
    matchingOptions(people, typed, searchHints).map((person) => person.value);

  test('ignores case, accents and character width, but not spaces', () => {
    expect(found('ZOE')).toEqual([1]);
    expect(found('zoe\u0301 l')).toEqual([1]);
    expect(found('abc')).toEqual([3]);
    expect(found(' 雨')).toEqual([2]);
    expect(found('雨 ')).toEqual([]);
  });

  test('finds a person by an email address with spaces around it, if hints are searched', () => {
    expect(found(' zoe@ ')).toEqual([]);
    expect(found(' zoe@ ', true)).toEqual([1]);
    // The labels of 1 and 2 contain a space. Person 3 has neither a space nor a hint.
    expect(found(' ', true)).toEqual([1, 2]);
  });

  test('returns the same array while nothing is typed', () => {
    expect(matchingOptions(people, '')).toBe(people);
  });
});

test('a long list draws the visible rows and a few around them', () => {
  expect([isVirtualList(100), isVirtualList(101)]).toEqual([false, true]);
  // 256 / 32 = 8 rows fit, and 6 more below them give 14.
  expect(visibleRowRange(0, 256, 32, 1000, 6)).toEqual({ start: 0, end: 14 });
  // The lowest scroll position is 1000 × 32 − 256 = 31,744. Its first row is 992, less 6 is 986,
  // and the end stops at 1000.
  expect(visibleRowRange(31_744, 256, 32, 1000, 6)).toEqual({ start: 986, end: 1000 });
  // Row 1 begins at 32, above the view, so the list scrolls up to it. Row 5 (160 to 192) is
  // already visible between 100 and 356. Row 20 ends at 672, and 672 − 256 = 416.
  expect([1, 5, 20].map((row) => scrollTopShowing(row, 32, 100, 256))).toEqual([32, 100, 416]);
});
