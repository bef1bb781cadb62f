/*
 * Checks which unsaved edits survive when the site refuses a save.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../../http/http-client';
import { withoutRefused } from './without-refused';

test('a refused value is only dropped if it was not changed after it was sent', () => {
  const sent = { 1: 'a', 2: ['b'], 3: 'c' };
  const pending = { 1: 'a', 2: ['b'], 3: 'changed', 4: 'new' };
  const refusal = (status: number, errors: unknown) =>
    withoutRefused(new HttpError(status, '', { errors }), sent, pending);

  // An error on one item, `values.2.0`, drops the whole of field 2. Field 3 stays because its
  // pending value differs from the sent one, and the title's error is ignored.
  expect(refusal(422, { 'values.2.0': ['不是電子郵件。'], 'values.3': ['太長。'], title: ['x'] })).toEqual({
    kept: { 1: 'a', 3: 'changed', 4: 'new' },
    refused: [{ fieldId: '2', reason: '不是電子郵件。', value: ['b'] }],
  });
  expect(refusal(422, { 'values.3': ['太長。'] })).toBeNull();
  expect(refusal(403, { 'values.1': ['x'] })).toBeNull();
  expect(withoutRefused(new TypeError('Failed to fetch'), sent, pending)).toBeNull();
});
