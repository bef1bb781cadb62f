/*
 * Checks how saved or typed values of a node form are turned into the values it works with:
 * switches, whole numbers, selected options, JSON and the note of an empty select. A graph may
 * hold the same meaning in several forms, so the cases feed in different spellings next to near
 * misses. The last test first parses a raw declaration with `nodeTypeShape` and then hands the
 * result to `credentialKeysOf`.
 */
import { describe, expect, it } from 'vitest';
import * as v from 'valibot';
import {
  credentialKeysOf,
  dynamicEmptyNote,
  jsonFieldText,
  jsonFieldValue,
  numberFromText,
  pickedChoices,
  switchIsOn,
  toggledChoices,
  wholeNumberIn,
} from './field-values';
import { nodeTypeShape } from './node-type-shape';

describe('saved values are read in the same way as by the workflow', () => {
  it('reads switches', () => {
    expect([' TRUE ', '1', 1, true].map((value) => switchIsOn(value))).toEqual([true, true, true, true]);
    const off = ['yes', 2, 0, 'false', {}, [true], null];
    // The arrow function passes the value alone. Handed over directly, `switchIsOn` would take the
    // index as `whenUnset`, and null at index 6 would return 6 and be kept.
    expect(off.filter((value) => switchIsOn(value))).toEqual([]);
    expect([null, undefined, false].map((value) => switchIsOn(value, true))).toEqual([true, true, false]);
  });

  // Texts must match a decimal pattern before `Number` sees them, so "0x10" is refused although
  // `Number` would read 16. Fractions are cut towards zero, so -3.9 gives -3, not -4.
  it.each([
    [' -3.9 ', -3],
    ['1.', 1],
    ['.5', 0],
    ['-0.5', 0],
    [7.8, 7],
    ['2e3', 2000],
    ['1e400', Number.POSITIVE_INFINITY],
    ['0x10', null],
    ['Infinity', null],
    ['', null],
    ['.', null],
    [true, null],
    [null, null],
  ])('reads the whole number in %j', (value, expected) => {
    // `toBe` tells -0 from 0, so the "-0.5" case fails if the sign of a truncated zero is kept.
    expect(wholeNumberIn(value)).toBe(expected);
  });

  it('reads selected options in any form', () => {
    expect(pickedChoices(['a', 4, null])).toEqual(['a', '4', '']);
    expect(pickedChoices(4, true)).toEqual([4]);
    expect(pickedChoices(null)).toEqual([]);
    expect([toggledChoices(['a', 'b'], 'a'), toggledChoices(['a'], 'c')]).toEqual([['b'], ['a', 'c']]);
  });

  it('reads typed numbers and JSON', () => {
    expect(['', ' ', '0', '-1.5'].map(numberFromText)).toEqual([null, null, 0, -1.5]);
    expect(jsonFieldValue(' \n')).toEqual({ ok: true, value: null });
    expect(jsonFieldValue('[1]')).toEqual({ ok: true, value: [1] });
    // The id is above 2^53, so plain `JSON.parse` would round it.
    const exact = '{\n  "order_id": 4000123412341234567\n}';
    expect(jsonFieldText((jsonFieldValue(exact) as { value: unknown }).value)).toBe(exact);
    expect(jsonFieldValue('[1,')).toEqual({ ok: false, problem: '內容不是合法的 JSON。' });
    expect([null, '[1,', { a: 1 }].map(jsonFieldText)).toEqual(['', '[1,', '{\n  "a": 1\n}']);
  });

  it('says that there are no options only once that is known', () => {
    const [field, done] = [{ emptyNote: '沒有表格' }, { isReading: false, error: '', choiceCount: 0 }];
    expect(dynamicEmptyNote(field, done)).toBe('沒有表格');
    for (const other of [{ isReading: true }, { error: '讀不到' }, { choiceCount: 1 }])
      expect(dynamicEmptyNote(field, { ...done, ...other })).toBe('');
  });
});

it('ignores properties of a declaration that have a wrong type', () => {
  const type = v.parse(nodeTypeShape, {
    name: 'mail',
    label: '寄信',
    fields: [
      {
        kind: 'credential',
        key: 'account',
        showWhen: [],
        choiceKey: 3,
        multiple: 'yes',
        aliases: [],
        typedWord: [],
        rowChoices: [],
      },
      { kind: 'hologram', key: 'shape', fields: [{ kind: 'credential', key: 'inner' }, { kind: 'text' }] },
      'no field',
    ],
    outputs: [{}, {}],
  });
  expect(type).toMatchObject({ typeVersion: 1, runnable: true, inputs: 1, outputs: [{}, {}] });
  expect(type.fields[0]).toMatchObject({ label: '', default: null, required: false, showWhen: [] });
  expect(type.fields[0]).toMatchObject({ choiceKey: undefined, multiple: undefined, aliases: undefined });
  expect(type.fields[0]).toMatchObject({ typedWord: undefined, rowChoices: undefined });
  expect(type.fields[1]?.fields?.map(({ key }) => key)).toEqual(['inner']);
  // "inner" is a credential too, but only top-level fields are searched.
  expect(credentialKeysOf(type)).toEqual(['account']);
  expect(credentialKeysOf(undefined)).toEqual([]);
});
