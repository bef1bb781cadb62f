/*
 * Checks which words a person gets for a failed request, and how errors of fields are assigned to
 * a form. The table passes each response to three functions with the same fallback, so a row shows
 * where they differ. The other tests cover failures without a response, where a lost outcome must
 * be told apart from a plain failure.
 */
import { expect, test } from 'vitest';
import { lateFailureLine } from '../ai-agent/settings/lists/list-words';
import { handOverFailureText } from '../settings/project/members/hand-over';
import {
  errorMessage,
  messageForPerson,
  NO_RESPONSE_WORDS,
  serverMessage,
  sortFieldMessages,
} from './failure-lines';
import { HttpError } from './http-client';
import { markOutcomeUnknown } from './request-failures';

/**
 * Errors of two fields show that only the first one is used. The cases below replace `errors` but
 * keep `message`.
 */
const both = {
  message: 'The given data was invalid.',
  errors: { email: ['電子郵件已經被使用'], name: ['x'] },
};

/** Each case: a response, and the texts that `errorMessage`, `serverMessage` and `messageForPerson` return for it. */
test.each([
  ['426 for an outdated build', 426, { message: '請更新。' }, '請更新。', '請更新。', '請更新。'],
  [
    '422 with a message and errors of two fields',
    422,
    both,
    '電子郵件已經被使用',
    both.message,
    both.errors.email[0],
  ],
  [
    '422 whose field has no list of errors',
    422,
    { ...both, errors: { email: 'x' } },
    both.message,
    both.message,
    both.message,
  ],
  [
    '422 with an empty error of a field',
    422,
    { ...both, errors: { email: [''] } },
    both.message,
    both.message,
    both.message,
  ],
  ['422 without any text', 422, { message: '', errors: { email: [''] } }, '沒有存好', '沒有存好', '沒有存好'],
  ['403 with an empty message', 403, { message: '' }, '沒有存好', '沒有存好', '沒有存好'],
  ['404 without words for people', 404, { message: 'Not Found' }, '沒有存好', '沒有存好', '沒有存好'],
  ['404 with words', 404, { message: '已經刪除了。' }, '已經刪除了。', '已經刪除了。', '沒有存好'],
  ['502 without JSON', 502, null, '沒有存好', '沒有存好', '沒有存好'],
])('the error messages for a %s', (_, status, body, detailed, general, forPerson) => {
  const error = new HttpError(status, 'Request failed', body);
  // The sources are joined with `||`, so an empty text counts as missing and the next one is
  // tried. A field whose errors are not a list is passed over too.
  expect(errorMessage(error, '沒有存好')).toBe(detailed);
  expect(serverMessage(error, '沒有存好')).toBe(general);
  // Only 422 and 426 count as having words for the person, so the 404 with words gives the
  // fallback here.
  expect(messageForPerson(error, '沒有存好')).toBe(forPerson);
});

test('if nobody knows the outcome of a request, no message says that it has failed', () => {
  // Without this mark, the same `TypeError` would give the fallback, as in the next test.
  const lost = markOutcomeUnknown(new TypeError('Failed to fetch'));
  expect(handOverFailureText(lost)).toBe(NO_RESPONSE_WORDS);
  expect(lateFailureLine('小幫手', '建立失敗', errorMessage(lost, '建立失敗'))).toBe(
    `「小幫手」${NO_RESPONSE_WORDS}`,
  );
});

test("the caller's own text is shown for a failure without a message from the site", () => {
  expect(errorMessage(new TypeError('Failed to fetch'), '沒有存好')).toBe('沒有存好');
});

test('error messages are assigned to the fields of the form, and the rest is returned unchanged', () => {
  const errors = {
    'scopes.0': [''],
    'scopes.1': ['too wide'],
    'scopes.2': ['late'],
    owner: ['gone', 'really'],
  };
  const fieldOf = (bodyField: string) => (bodyField === 'scopes' ? 'access' : null);
  // "scopes.0" and its siblings all reach `fieldOf` as "scopes". The empty text is skipped, "too
  // wide" is kept, and "late" cannot replace it. `owner` has no field, so its whole list stays in
  // `rest`.
  expect(sortFieldMessages(errors, fieldOf)).toEqual({
    fields: { access: 'too wide' },
    rest: { owner: ['gone', 'really'] },
  });
  expect(sortFieldMessages(null, fieldOf)).toEqual({ fields: {}, rest: {} });
});
