/*
 * Checks the path of a saved option through a select: which option is shown for it, and in which
 * form a newly picked one is saved. Two shared fields cover most cases, one that keeps its option
 * in an object and knows aliases, and one that also accepts typed text. The last case builds
 * options from the rows of another field and reads a saved index against them.
 */
import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import { pickedChoices } from '../field-values';
import { withRowChoices } from './row-choices';
import { asShownExpression, offersClear, shownChoice, shownChoices, withPickedChoice } from './saved-choice';

const options = ['equals', 'smaller', 'larger'].map((value) => ({ value, label: value }));
const operator = nodeField({
  key: 'operator',
  kind: 'select',
  default: 'equals',
  choiceKey: 'operation',
  blankReadsDefault: true,
  aliases: { lt: 'smaller', gt: 'larger' },
  options,
});
/**
 * The option '1' matters for the saved value true, whose text is '1'. Without that option, true
 * would count as typed text and show 'other'.
 */
const typed = nodeField({
  key: 'separator',
  kind: 'select',
  default: ',',
  typedWord: { choice: 'other' },
  options: [',', 'other', '1'].map((value) => ({ value, label: value })),
});

describe('the option that a select shows', () => {
  // A value that no rule matches comes back unchanged, such as 1.5 for a row index. The object
  // with a blank `operation` is also returned whole, before the rule for blanks could turn it into
  // the default.
  it.each([
    ['a blank', operator, ' \t', 'equals'],
    ['nothing', operator, undefined, 'equals'],
    ['a no-break space, which does not count as blank', operator, '\u{a0}', '\u{a0}'],
    ['an object that contains the option', operator, { type: 'string', operation: 'equals' }, 'equals'],
    ['an object without an option', operator, { operation: ' ' }, { operation: ' ' }],
    ["another program's word", operator, { operation: 'lt' }, 'smaller'],
    ['a name that every object inherits', operator, 'constructor', 'constructor'],
    ['a number as text', nodeField({ key: 'count', numeric: true }), '4.7', 4],
    ['no number', nodeField({ key: 'count', numeric: true }), 'abc', 'abc'],
    ['the index of a row', nodeField({ key: 'row', rowChoices: {} }), '1', 1],
    ['a number that is not an index', nodeField({ key: 'row', rowChoices: {} }), 1.5, 1.5],
    [
      'an option in other letter case',
      nodeField({ key: 'method', anyLetterCase: true, options: [{ value: 'GET', label: '' }] }),
      'get',
      'GET',
    ],
    ['a blank that means an option', nodeField({ key: 'kind', blankReads: 'both' }), null, 'both'],
    ['a typed text', typed, ';', 'other'],
    ['a text that is one of the options', typed, ',', ','],
    ['an Expression', typed, '=a', '=a'],
    ['true, which reads as "1"', typed, true, '1'],
    ['null, if the select also accepts a typed text', typed, null, ','],
  ])('reads %s', (_, field, value, drawn) => expect(shownChoice(value, field)).toEqual(drawn));

  it('saves a picked option in the form of the previous value', () => {
    const map = { type: 'number', operation: 'lt', singleValue: true };
    // The old 'lt' is an alias, so 'larger' is saved under its alias 'gt', and the other keys of
    // the object are copied.
    expect(withPickedChoice(map, operator, 'larger')).toEqual({ ...map, operation: 'gt' });
    // No alias leads to 'equals', so the option itself is saved although the old value was an
    // alias.
    expect(withPickedChoice('lt', operator, 'equals')).toBe('equals');
    expect(withPickedChoice('equals', operator, 'larger')).toBe('larger');
    // Alias keys are text, so the '5' found for 'L' is converted to a number, as the old value 4
    // was one.
    expect(withPickedChoice(4, nodeField({ key: 'size', aliases: { 4: 'S', 5: 'L' } }), 'L')).toBe(5);
    expect(asShownExpression(map, operator)).toBe('=smaller');
    expect(asShownExpression(undefined, operator)).toBe('=equals');
    // Typed text is kept instead of becoming '=other', and '=;' gets no second "=".
    expect([';', '=;'].map((value) => asShownExpression(value, typed))).toEqual(['=;', '=;']);
  });

  it('can only be cleared if that changes something', () => {
    expect([null, 'equals', 'lt'].map((value) => offersClear(value, operator))).toEqual([false, false, true]);
    expect(offersClear(null, nodeField({ key: 'table' }))).toBe(true);
  });

  it('does not change saved values by reading them', () => {
    const many = nodeField({ key: 'many', multiple: true, blankReadsDefault: true, default: 'a' });
    // A write to a key of the frozen object would throw. `many` stays null despite its default,
    // because fields with multiple values are skipped.
    const values = Object.freeze({ operator: { operation: 'gt' }, many: null, other: 1 });
    expect(shownChoices([operator, many], values)).toEqual({ operator: 'larger', many: null, other: 1 });
  });

  it('also offers the rows of another field', () => {
    const rules = nodeField({
      key: 'rules',
      kind: 'collection',
      wrapperKey: 'values',
      fields: [{ key: 'name', n8nKeys: ['outputKey'] }],
    });
    const field = nodeField({ key: 'fallback', rowChoices: { rows: 'rules', name: 'name' } });
    const held = { rules: { values: [{ outputKey: '急件' }, {}, { name: '=1' }] } };
    const offered = withRowChoices([rules, field], held, field).options;
    // Values count from 0 and fallback labels from 1. The first name is found under `outputKey`;
    // the third is an expression, so its row gets a numbered label.
    expect(offered).toEqual([
      { value: 0, label: '急件' },
      { value: 1, label: '第 2 列' },
      { value: 2, label: '第 3 列' },
    ]);
    // The saved text '1' must become the number 1 to match the option's value.
    expect(pickedChoices(shownChoice('1', field), true)).toEqual([1]);
  });
});
