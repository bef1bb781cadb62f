/*
 * Checks that a field is read and written in the same place, even if its value is stored under
 * another key or deeper inside one. The table sends each case through `edited`, which applies the
 * writes to a copy of the values, reads the field back and returns the result for comparison. The
 * other cases look at the raw writes, at the values read, and at the results shown for
 * expressions, which have to be found in the same places.
 */
import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import { fieldValuesIn, fieldWrites } from './field-places';
import type { NodeType } from './node-type';
import { shownPreviews } from './shown-previews';

type Values = Readonly<Record<string, unknown>>;

/**
 * Edits one field and returns the values as they would be stored. The field must exist in the node
 * type.
 */
function edited({ fields }: NodeType, values: Values, key: string, next: unknown): Values {
  const field = fields.find((each) => each.key === key)!;
  const writes = fieldWrites(fields, values, field, next);
  // A write replaces the whole value of a top-level key, so changes deeper inside must already
  // carry their neighbours with them.
  const after = { ...values, ...Object.fromEntries(writes) };
  // The written value must also be read back.
  expect(fieldValuesIn(fields, JSON.parse(JSON.stringify(after)) as Values)[key]).toEqual(next);
  // JSON leaves out keys whose value is undefined, which turns such a write into a removed key.
  return JSON.parse(JSON.stringify(after)) as Values;
}

/**
 * `combine` is stored beside the rows only while `conditions` has its wrapper object. With a bare
 * list there is no place for it, so its own key is used.
 */
const condition = nodeTypeWith([
  { key: 'conditions', kind: 'collection', wrapperKey: 'conditions', fields: [{ key: 'left' }] },
  { key: 'combine', inWrapper: { field: 'conditions', key: 'combinator' }, allowsExpression: true },
]);
/**
 * `word` appears only with the choice "other", which makes it the box for typed text. `mark` also
 * appears with ",", so it does not take its value from the picker.
 */
const summary = nodeTypeWith([
  {
    key: 'separator',
    typedWord: { choice: 'other' },
    options: [{ value: 'other', label: '' }],
  },
  { key: 'word', showWhen: { separator: ['other'] } },
  { key: 'mark', showWhen: { separator: [',', 'other'] } },
  { key: 'side', n8nKeys: ['leftValue', 'value1'] },
]);
/**
 * The dots in `optionsKey` separate levels: the status is at options, response, code. The origins
 * are a list of rows, read as one text joined with commas.
 */
const respond = nodeTypeWith([
  { key: 'status', fallsBackToOptions: true, optionsKey: 'response.code' },
  { key: 'origins', fallsBackToOptions: true, optionsList: { rows: 'values', key: 'name' } },
]);
/**
 * A `clash` at the top level of the node takes precedence over the one in the group.
 */
const merge = nodeTypeWith([{ key: 'options', kind: 'group', readsTopFirst: ['clash'] }]);

describe('fields whose value the workflow may read from another key than their own', () => {
  // Each row gives the values before, the edited key, its new value and the values after. For the
  // origins, the text "c" cannot become a list again, so it goes under the field's own key and the
  // list is removed from the options.
  it.each<[string, NodeType, Values, string, unknown, Values]>([
    [
      'beside the rows of a sibling',
      condition,
      { conditions: { conditions: [{}], combinator: 'and', options: { v: 2 } } },
      'combine',
      'or',
      { conditions: { conditions: [{}], combinator: 'or', options: { v: 2 } } },
    ],
    [
      'under its own key',
      condition,
      { conditions: [{}] },
      'combine',
      'or',
      { conditions: [{}], combine: 'or' },
    ],
    ['under the key of a picker', summary, { separator: ';' }, 'word', '|', { separator: '|' }],
    [
      'under its own key beside the picker',
      summary,
      { separator: 'other' },
      'word',
      '|',
      { separator: 'other', word: '|' },
    ],
    [
      "under another program's key",
      summary,
      { leftValue: null, value1: 'a' },
      'side',
      'b',
      { leftValue: null, value1: 'b' },
    ],
    [
      'under the first such key while all are empty',
      summary,
      { leftValue: null },
      'side',
      'b',
      { leftValue: 'b' },
    ],
    [
      'in the options',
      respond,
      { options: { response: { code: 200, x: 1 }, y: 2 } },
      'status',
      404,
      { options: { response: { code: 404, x: 1 }, y: 2 } },
    ],
    [
      'in a list of the options',
      respond,
      { options: { origins: { values: [{ name: 'a' }, { name: 'b' }] }, y: 2 } },
      'origins',
      'c',
      { options: { y: 2 }, origins: 'c' },
    ],
    [
      'at the top of the node',
      merge,
      { clash: 1, options: { other: 2, clash: 0 } },
      'options',
      { other: 2, clash: 3 },
      { clash: 3, options: { other: 2, clash: 0 } },
    ],
    [
      'in the group, for its other settings',
      merge,
      { clash: 1, options: { other: 2, unknown: 5 } },
      'options',
      { other: 3, unknown: 5, clash: 1 },
      { clash: 1, options: { other: 3, unknown: 5 } },
    ],
    [
      'by removing it from the group, if it was only there',
      merge,
      { options: { other: 2, clash: 0 } },
      'options',
      { other: 2 },
      { options: { other: 2 } },
    ],
  ])('saves a field %s', (_, type, values, key, next, after) => {
    // The expected values also hold settings that no field describes, such as `x`, `y` and
    // `unknown`, so losing one during an edit fails the case.
    expect(edited(type, values, key, next)).toEqual(after);
  });

  it('reads a setting from its group again after it was removed from the top level of the node', () => {
    const values = { clash: 1, options: { other: 2, clash: 0 } };
    // Only the top-level 1 is removed. The group keeps its 0 and needs no write, so the next read
    // gives 0. `edited` would fail here, because the value read back differs from the one written.
    expect(fieldWrites(merge.fields, values, merge.fields[0]!, { other: 2 })).toEqual([['clash', undefined]]);
  });

  it('reads the values, and the results of their expressions, from the same place', () => {
    // ";" is not one of the options, so it counts as typed text and is read for both fields.
    // Fields without a value, such as `mark`, get no key.
    expect(fieldValuesIn(summary.fields, { separator: ';' })).toEqual({ separator: ';', word: ';' });
    expect(
      fieldValuesIn(respond.fields, { options: { origins: { values: [{ name: 'a' }, { name: 'b' }] } } }),
    ).toMatchObject({ origins: 'a,b' });

    const held = { conditions: { conditions: [], combinator: '=x' } };
    // The answer has the structure of the held values, but its error is listed under `conditions`,
    // the key that contains the expression. Both are expected under `combine`.
    const answer = {
      values: { conditions: { conditions: [], combinator: 'or' } },
      errors: { conditions: '壞了' },
    };
    expect(shownPreviews(condition.fields, held, answer)).toMatchObject({
      values: { combine: 'or' },
      errors: { combine: '壞了' },
    });
  });

  it('shows no result under a fixed value', () => {
    const fields = nodeTypeWith([
      { key: 'url', allowsExpression: true },
      { key: 'secret', kind: 'password' },
    ]).fields;
    const answer = { values: { url: 'a', secret: 'b' }, errors: { secret: '壞了' } };
    // "a" is fixed, and the password does not allow expressions, so its "=b" is plain text.
    // Neither the values nor the error in the answer may appear.
    expect(shownPreviews(fields, { url: 'a', secret: '=b' }, answer)).toEqual({ values: {}, errors: {} });
    expect(shownPreviews(fields, { url: '=a' }, answer).values).toEqual({ url: 'a' });
  });
});
