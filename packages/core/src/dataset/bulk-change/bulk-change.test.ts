/*
 * Checks the parts of a bulk change: the modes that a field offers, the value that is sent and
 * when it is ready, the fields and steps on offer, the questions asked first, and how a refusal
 * reaches the caller. Fields are built through the real field shape. The request goes to a test
 * client whose answers the test gives by hand.
 */
import { handHttp } from '@velmora/test-kit/hand-http';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableFieldShape } from '../../custom-table/field/custom-table-field';
import { HttpError } from '../../http/http-client';
import type { GridColumn } from '../columns/grid-column';
import type { BulkMode } from './bulk-change-endpoint';
import { bulkFields, bulkModes, bulkSentValue, bulkStartingValue, bulkValueIsReady } from './bulk-field';
import { bulkQuestionOf, bulkStepsFor } from './bulk-steps';
import { BulkChangeRefused, startBulkChange } from './start-bulk-change';

const fieldOf = (type: string, is_multiple = false) =>
  v.parse(customTableFieldShape, { id: 1, name: type, type, is_multiple });

// Being required takes `clear` away. Several values alone do not bring `add` and `remove`: the
// text field with `is_multiple` still offers only `replace` and `clear`. Pictures and unknown
// types offer nothing.
test.each([
  [fieldOf('select', true), false, 'replace add remove clear'],
  [fieldOf('select', true), true, 'replace add remove'],
  [fieldOf('string', true), false, 'replace clear'],
  [fieldOf('checkbox'), false, 'replace'],
  [fieldOf('picture'), false, ''],
  [fieldOf('later'), false, ''],
])('%j (required: %s) offers "%s"', (field, required, modes) => {
  expect(bulkModes(field, required).join(' ')).toBe(modes);
});

const LINKED = { rows: [{ id: 'r', title: '茶' }], unseen: 2 };

// `add` and `remove` send a list, so the single `lin` becomes `['lin']` and linked rows are
// reduced to their ids. `replace` sends the value as it is.
test.each<[string, BulkMode, unknown, unknown]>([
  ['select', 'add', ['a'], ['a']],
  ['user', 'remove', 'lin', ['lin']],
  ['relation', 'add', LINKED, ['r']],
  ['relation', 'replace', LINKED, LINKED],
  ['string', 'replace', '茶', '茶'],
  ['checkbox', 'replace', false, false],
])('%s, %s %j, sends %j', (type, mode, value, sent) => {
  const field = fieldOf(type);
  expect(bulkSentValue(field, mode, value)).toEqual({ value: sent });
  expect(bulkValueIsReady(field, mode, value)).toBe(true);
});

test('an empty value is only sent by 清空, while an unticked box is a value', () => {
  const isReady = (type: string, mode: BulkMode, value: unknown) =>
    bulkValueIsReady(fieldOf(type), mode, value);
  // A text of spaces counts as empty too. For a checkbox null is not ready, whereas false in the
  // table above is.
  expect([
    isReady('select', 'add', []),
    isReady('select', 'remove', null),
    isReady('string', 'replace', ' '),
    isReady('relation', 'replace', { rows: [], unseen: 0 }),
    isReady('checkbox', 'replace', null),
  ]).toEqual([false, false, false, false, false]);
  expect(isReady('string', 'clear', null)).toBe(true);
  // A value left over from another mode is not sent along with `clear`.
  expect(bulkSentValue(fieldOf('string'), 'clear', '茶')).toEqual({});
  // The starting value of a checkbox can be sent without the person touching it.
  expect(isReady('checkbox', 'replace', bulkStartingValue(fieldOf('checkbox')))).toBe(true);
});

test('offers the shown fields that the person may change', () => {
  // The index serves as the id of the field, so the key `field:1` belongs to the number field.
  const columns = ['string', 'number', 'formula'].map((type, id): GridColumn => ({
    id: String(id),
    kind: 'field',
    label: type,
    field: { ...fieldOf(type), id },
  }));
  // The text field may only be viewed, and the formula is left out even though its word is `edit`.
  // That leaves the number field.
  expect(
    bulkFields(columns, { field_words: { 'field:0': 'view', 'field:1': 'edit', 'field:2': 'edit' } }),
  ).toEqual([{ field: columns[1]!.field, label: 'number', required: false }]);
});

test('asks before each action', () => {
  // The exclamation mark stands for `danger`, so the expected list also shows that only deleting
  // forever is marked.
  const asked = (['archive', 'trash'] as const).flatMap((state) =>
    bulkStepsFor(state).map(({ step, danger }) => `${bulkQuestionOf(step, 12).title}${danger ? '!' : ''}`),
  );
  expect(asked).toEqual(['編輯 12 列', '將 12 列丟到垃圾桶？', '還原 12 列？', '永久刪除 12 列？!']);
  // Without a known count, the question speaks of the selected data instead of a number.
  expect(bulkQuestionOf('force_delete', null).title).toBe('永久刪除選取的資料？');
});

test('only a 422 has a message for the person, and any other failure is passed on unchanged', async () => {
  const { http, requests } = handHttp();
  const start = () => startBulkChange(http, 'v', 'trash', { rows: ['1'] }, {}, async () => null);
  // The catch is attached before the request fails, so the rejection is handled and the thrown
  // error becomes a value to compare.
  const failed = async (error: Error) => {
    const started = start().catch((thrown: unknown) => thrown);
    await requests.at(-1).fail(error);
    return started;
  };
  expect(await failed(new HttpError(422, '', { message: '列數太多。' }))).toEqual(
    new BulkChangeRefused('列數太多。'),
  );
  const fault = new HttpError(500, '', { message: 'Server Error' });
  // `toBe` demands the very same error object, so wrapping or copying it would fail here.
  expect(await failed(fault)).toBe(fault);
});
