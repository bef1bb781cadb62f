/*
 * Checks the form for variables from its opening to its errors: the rules for names and values,
 * the data taken from a row, and the place where a failure is shown. The rule tests go through the
 * draft functions as well, so the save button and the messages must agree with the rules.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../../http/http-client';
import { canSaveVariable, variableDialogOf, variableDraftMessages } from './variable-draft';
import { variableErrorsOf } from './variable-failures';
import { nameIsAllowed, variableExpressionOf } from './variable-rules';

/**
 * A draft that can be saved, since an empty value is allowed. Each test replaces one field of it.
 */
const draft = { place: 'private', name: 'baseUrl', value: '' };

// 50 characters is the longest name. Spaces and line breaks at the ends are trimmed before the
// pattern is tested, so ` _rate2 ` and `a\n` pass.
test.each([
  ['a'.repeat(50), true],
  ['a'.repeat(51), false],
  [' _rate2 ', true],
  ['2rate', false],
  ['店名', false],
  ['__proto__', false],
  ['a\n', true],
  ['', false],
])('the name %j is allowed: %s', (name, isAllowed) => {
  expect(nameIsAllowed(name)).toBe(isAllowed);
  expect(canSaveVariable({ ...draft, name })).toBe(isAllowed);
  // An empty name cannot be saved but gets no message, so an untouched form shows no error.
  expect('name' in variableDraftMessages({ ...draft, name })).toBe(!isAllowed && name !== '');
});

test('the length of a value is counted in characters, without spaces at its ends', () => {
  // 1000 emoji are 2000 code units, which is just within the early length check, and are then
  // counted as 1000 characters.
  expect(canSaveVariable({ ...draft, value: ` ${'😀'.repeat(1000)} ` })).toBe(true);
  expect(variableDraftMessages({ ...draft, value: 'a'.repeat(1001) }).value).toBe('值最多 1,000 個字元。');
  expect(canSaveVariable({ ...draft, value: 'a'.repeat(1001) })).toBe(false);
});

test('the form opens with the values of the row', () => {
  const call = { key: 'edit', url: '/v/1', method: null, confirm: null };
  // The number 5 must arrive in the form as the text `5`.
  const row = variableDialogOf({ ...call, values: { name: 'rate', value: 5, place: '私人', version: '3' } });
  expect(row).toEqual({ address: '/v/1', name: 'rate', value: '5', placeLabel: '私人', version: '3' });
  expect(variableDialogOf({ ...call, key: 'copy', values: {} })).toBeNull();
  // A name of spaces is trimmed to nothing, so the example name takes its place.
  expect(variableExpressionOf(' ')).toBe('{{ $vars.baseUrl }}');
});

test('an error is shown at its field, or else below the form', () => {
  const editing = { address: '/v/1', name: 'rate', value: '5', placeLabel: '私人', version: null };
  const refused = (status: number, body: object) => new HttpError(status, 'refused', body);
  // Null stands for creating. It must be passed explicitly, because leaving the argument out means
  // editing.
  const lineOf = (status: number, body: object, edited: typeof editing | null = editing) =>
    variableErrorsOf(refused(status, body), edited).failure;

  // `name.0` counts for the field `name`. As one field has a message, the text for the unknown key
  // `foo` is not shown below the form.
  expect(variableErrorsOf(refused(422, { errors: { 'name.0': ['同名'], foo: ['別的'] } }), null)).toEqual({
    fields: { name: '同名' },
    failure: '',
  });
  expect(lineOf(422, { errors: { foo: ['別的'] } })).toBe('別的');
  expect(lineOf(404, { message: 'x' })).toBe('這個變數已經不存在，可能已被刪除。');
  // While creating, no variable can have been deleted, so the site's own message is shown.
  expect(lineOf(404, { message: '找不到' }, null)).toBe('找不到');
  expect(lineOf(403, { message: 'x' })).toBe('你不能修改這個變數。');
  expect(lineOf(403, { message: 'x' }, null)).toBe('你不能在這個位置新增變數。');
  expect(lineOf(403, { message: '方案已到期', code: 'plan' })).toBe('方案已到期');
  expect(variableErrorsOf(new TypeError('Failed to fetch'), null).failure).toBe('儲存失敗');
});
