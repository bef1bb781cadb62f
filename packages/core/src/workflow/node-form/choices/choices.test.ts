/*
 * Checks how saved workflow values in various shapes are read for the form and written back. Each
 * case passes raw values to the functions and compares the results, so a lost key or a changed
 * type shows up. Locator and mapper values are first brought into one shape by their readers,
 * conversions to an expression are run in both directions, and answers from the site are given as
 * plain objects.
 */
import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import { credentialChoices, credentialIsMissing } from './credential-choices';
import { locatorPreview, locatorValue, locatorValueOf } from './locator-value';
import { mapperColumnSwitched, mapperValueOf, withMapperColumn, withMapperMode } from './mapper-value';
import { switchedValue } from './switched-value';
import { choicesWaitNote, dependenciesOf, serverFieldReadOf } from './site-choices';

describe('a value that refers to one thing, picked from a list or typed', () => {
  // Without `__rl` the whole saved value counts as an id, while a marked object without a mode is
  // taken as picked from the list. The value ends up as text: 12 becomes '12', and a missing value
  // or null becomes ''.
  it.each([
    [{ __rl: true, mode: 'list', value: 12, cachedName: '甲' }, 'list', '12'],
    [{ __rl: true }, 'list', ''],
    ['abc', 'id', 'abc'],
    [42, 'id', '42'],
    [null, 'id', ''],
  ])('reads %j', (saved, mode, value) => {
    expect(locatorValueOf(saved)).toEqual({ __rl: true, mode, value });
  });

  it('shows the result of an expression in its box', () => {
    const field = nodeField({ key: 'table', kind: 'resourceLocator', allowsExpression: true });
    const saved = locatorValue('id', '={{ $json.id }}');
    // The preview may be a whole locator, of which `value` is taken out, so 7 stays a number. The
    // typed '7' below is no expression and therefore has no preview.
    expect(locatorPreview({ ...saved, value: 7 }, field, saved)).toBe(7);
    expect(locatorPreview(locatorValue('id', '7'), field, locatorValue('id', '7'))).toBeUndefined();
  });
});

describe('the columns of a table that a node fills', () => {
  it('keeps their values when the mode is changed, and keeps unknown keys', () => {
    const held = { schema: [1], mode: 'define', values: { 3: 'a', 4: false } };
    const auto = withMapperMode(held, 'auto');
    expect(auto).toEqual({ ...held, mode: 'auto' });
    // The id 3 is compared as '3', since object keys are text. Only the new value is tested for
    // emptiness, so the false under 4 stays.
    expect(withMapperColumn(auto, { id: 3 }, null)).toEqual({
      schema: [1],
      mode: 'auto',
      values: { 4: false },
    });
    expect(withMapperColumn(null, { id: 3 }, 'b')).toEqual({ mode: 'define', values: { 3: 'b' } });
    expect(mapperValueOf([])).toEqual({ mode: 'define', values: {} });
  });

  it('writes no column whose value is empty again, since the run would empty it, but writes an unticked check box', () => {
    const held = { mode: 'define', values: { 3: 'a' } };
    for (const empty of [null, undefined, '', []])
      expect(withMapperColumn(held, { id: 3 }, empty)).toEqual({ mode: 'define', values: {} });
    expect(withMapperColumn(held, { id: 3 }, false)).toEqual({ mode: 'define', values: { 3: false } });
  });

  it.each([
    ['甲 {{ $json.a }}'],
    [['a', 'b']],
    [{ a: { b: '}}}' } }],
    [5],
    [false],
    ['5'],
    ['{{ $json.a }}'],
  ])('converts %j to an expression and back', (value) => {
    const expression = mapperColumnSwitched(value, true);
    // A `}}` may stand only at the very end, where it closes the expression. The '}}}' inside the
    // data must therefore be broken up.
    expect(expression).toMatch(/^=([^}]|\}(?!\})|\}\}$)*$/);
    // The number 5 and the text '5' must stay different. The value false survives because the
    // fallback to `asPlain` uses `??`, not `||`.
    expect(mapperColumnSwitched(expression, false)).toEqual(value);
  });
});

it.each([
  [{ kind: 'json' }, { a: [1] }],
  [{ kind: 'json' }, '{ "a": {{ $json.a }} }'],
  [{ kind: 'select', multiple: true as const }, ['a', 'b']],
  [{ kind: 'text' }, '甲'],
])('converts a field %j with %j to an expression and back', (declared, value) => {
  const field = nodeField({ key: 'a', ...declared });
  expect(switchedValue(switchedValue(value, field, true), field, false)).toEqual(value);
});

describe('options from the site', () => {
  it('explains that the options are unknown because they depend on a field with an expression', () => {
    const field = { dependsOn: ['base', 'table'] };
    const values = { base: 'a', table: { __rl: true, mode: 'id', value: '=1' }, other: 2 };
    // A dependency without a value is reported as null, and `other` is dropped because it is not
    // listed.
    expect(dependenciesOf({ dependsOn: ['base', 'gone'] }, values)).toEqual({ base: 'a', gone: null });
    expect(choicesWaitNote(field, values, { table: '資料表' })).toBe(
      '「資料表」使用運算式，執行時才知道有哪些選項。',
    );
    expect(choicesWaitNote(field, { base: 'a' }, {})).toBe('');
  });

  it('offers no options after a failure', () => {
    const failed = { data: [1], isFetching: false, isError: true };
    expect(serverFieldReadOf(failed, '壞了')).toEqual({ answer: [], isReading: false, error: '壞了' });
  });

  it('a credential only counts as missing once the list was read', () => {
    const read = [
      { id: '7', name: '公司帳號', type: 'mail' },
      { id: '8', name: '公司帳號', type: 'shop' },
    ];
    expect([credentialIsMissing('9', undefined), credentialIsMissing('9', read)]).toEqual([false, true]);
    // The saved 7 is compared as '7', while null and '' mean that nothing was picked.
    expect([7, '8', null, ''].map((saved) => credentialIsMissing(saved, read))).not.toContain(true);
    expect(credentialChoices(read)).toEqual([
      { value: '7', label: '公司帳號（mail）' },
      { value: '8', label: '公司帳號（shop）' },
    ]);
  });
});
