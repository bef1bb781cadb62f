import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import { isFieldVisible, visibleFields } from './field-visibility';
import { formRuns } from './form-runs';
import type { NodeField } from './node-type';

const shows = (showWhen: NodeField['showWhen'], values: object, outer = {}) =>
  isFieldVisible({ showWhen }, values as Record<string, unknown>, outer);

describe('the visible fields', () => {
  it.each([
    ['no rule', [], {}, true],
    ['every key of a rule', { a: 1, b: 2 }, { a: 1 }, false],
    ['any of several rules', [{ a: 1 }, { b: 2 }], { b: 2 }, true],
    ['a list of values', { a: ['x', 'y'] }, { a: 'y' }, true],
    ['a value of another type', { a: ['1'] }, { a: 1 }, false],
    ['a switch saved as text', { a: true }, { a: ' TRUE' }, true],
    ['a switch that is off', { a: false }, { a: 'false' }, true],
    ['a switch that nobody set', { a: false }, {}, false],
    ['null for a missing key', { a: null }, {}, true],
    ['an empty text is not null', { a: null }, { a: '' }, false],
    ['no inherited name', { constructor: null }, {}, true],
  ])('%s', (_, rule, values, expected) => expect(shows(rule, values)).toBe(expected));

  it('uses the nearest value, even if it is empty', () => {
    expect(shows({ a: 1 }, {}, { a: 1 })).toBe(true);
    expect(shows({ a: 1 }, { a: null }, { a: 1 })).toBe(false);
  });

  it('uses the default of an unset select, and hides fields in private workflows', () => {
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
