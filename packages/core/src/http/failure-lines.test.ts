import { expect, test } from 'vitest';
import { errorMessage, readFailureLine, serverMessage, sortFieldMessages } from './failure-lines';
import { HttpError } from './http-client';

const both = {
  message: 'The given data was invalid.',
  errors: { email: ['電子郵件已經被使用'], name: ['x'] },
};

test.each([
  ['a build that is too old is told so', 426, { message: '請更新。' }, '請更新。', '請更新。', '請更新。'],
  [
    'the first field says more than the message',
    422,
    both,
    '電子郵件已經被使用',
    both.message,
    both.errors.email[0],
  ],
  [
    'a field without words',
    422,
    { ...both, errors: { email: 'x' } },
    both.message,
    both.message,
    both.message,
  ],
  [
    'an empty field error',
    422,
    { ...both, errors: { email: [''] } },
    both.message,
    both.message,
    both.message,
  ],
  ['no words at all', 422, { message: '', errors: { email: [''] } }, '沒有存好', '沒有存好', '沒有存好'],
  ['an empty refusal', 403, { message: '' }, '沒有存好', '沒有存好', '沒有存好'],
  ['a fault of the site', 500, { message: 'Server Error' }, 'Server Error', 'Server Error', '沒有存好'],
  ['no JSON', 502, null, '沒有存好', '沒有存好', '沒有存好'],
])('%s', (_, status, body, message, own, readLine) => {
  const error = new HttpError(status, 'Request failed', body);
  expect(errorMessage(error, '沒有存好')).toBe(message);
  expect(serverMessage(error, '沒有存好')).toBe(own);
  expect(readFailureLine(error, '沒有存好')).toBe(readLine);
});

test("the caller's own text is shown for any other failure", () => {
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
  expect(sortFieldMessages(errors, fieldOf)).toEqual({
    fields: { access: 'too wide' },
    rest: { owner: ['gone', 'really'] },
  });
  expect(sortFieldMessages(null, fieldOf)).toEqual({ fields: {}, rest: {} });
});
