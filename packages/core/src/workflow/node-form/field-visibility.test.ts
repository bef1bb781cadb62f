/*
 * Checks which fields of a node form are shown. The table judges one rule at a time through
 * `shows`, with the values of the field's own level and, if given, those of the form around it.
 * The last test runs whole declarations through `visibleFields`, and then groups the same
 * declarations with `formRuns`.
 */
import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import { isFieldVisible, visibleFields } from './field-visibility';
import { formRuns } from './form-runs';
import type { NodeField } from './node-type';

const shows = (showWhen: NodeField['showWhen'], values: object, outer = {}) =>
  isFieldVisible({ showWhen }, values as Record<string, unknown>, outer);

describe('the visible fields', () => {
  // Values are compared strictly, except that a wanted boolean is matched through `switchIsOn`.
  // That step is skipped for null, so an unset switch matches neither true nor false.
  it.each([
    ['a field without a rule is visible', [], {}, true],
    ['all conditions of a rule must be met', { a: 1, b: 2 }, { a: 1 }, false],
    ['one of several rules is enough', [{ a: 1 }, { b: 2 }], { b: 2 }, true],
    ['a condition may list several values', { a: ['x', 'y'] }, { a: 'y' }, true],
    ['the number 1 is not the text "1"', { a: ['1'] }, { a: 1 }, false],
    ['a switch that is on may be saved as a text', { a: true }, { a: ' TRUE' }, true],
    ['a switch that is off may be saved as a text', { a: false }, { a: 'false' }, true],
    ['a switch without a value is not off', { a: false }, {}, false],
    ['a missing key counts as null', { a: null }, {}, true],
    ['an empty text is not null', { a: null }, { a: '' }, false],
    ['inherited properties do not count', { constructor: null }, {}, true],
  ])('%s', (_, rule, values, expected) => expect(shows(rule, values)).toBe(expected));

  it('uses the nearest value, even if it is empty', () => {
    expect(shows({ a: 1 }, {}, { a: 1 })).toBe(true);
    // The key is present with null, so the search stops there and the outer 1 is not used.
    expect(shows({ a: 1 }, { a: null }, { a: 1 })).toBe(false);
  });

  it('uses the default of an unset select, and hides a field that is declared as hidden in private workflows', () => {
    // Nothing is saved in this form, so "body" is visible only because the blank "kind" is read as
    // "json".
    const fields = [
      nodeField({ key: 'kind', default: 'json', blankReadsDefault: true, section: '內容' }),
      nodeField({ key: 'body', showWhen: { kind: 'json' }, section: '內容' }),
      nodeField({ key: 'agent', hiddenOnPrivateWorkflow: true }),
    ];
    const keys = (isPrivate: boolean) => visibleFields(fields, {}, isPrivate).map(({ key }) => key);
    expect([keys(false), keys(true)]).toEqual([
      ['kind', 'body', 'agent'],
      ['kind', 'body'],
    ]);
    expect(formRuns(fields).map((run) => [run.section, run.fields.length])).toEqual([
      ['內容', 2],
      ['', 1],
    ]);
  });
});
