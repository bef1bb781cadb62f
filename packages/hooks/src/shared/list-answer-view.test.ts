/*
 * Checks which parts of a list's view come from the new response and which from the last one, for
 * a page and for a refusal.
 */
import { LIST_LOAD_FAILED } from '@velmora/core/list-table/list-words';
import { expect, test } from 'vitest';
import { listAnswerView, NOTHING_REFUSED } from './list-answer-view';

const page = { outcome: 'page', table: 'plan', data: [1] } as const;
const refusal = { outcome: 'refusal', table: 'plan', errors: { page: ['太大'] } } as const;
const error = new Error('no answer');

test('the last result stays visible during a read and after a failed one', () => {
  // The error is still set here, but it stays hidden while a new read runs.
  expect(listAnswerView({ error, isFetching: true }, page)).toEqual({
    plan: 'plan',
    page,
    reasons: NOTHING_REFUSED,
    loading: true,
    loadError: '',
  });
  expect(listAnswerView({ error, isFetching: false }, refusal)).toEqual({
    plan: 'plan',
    page: null,
    reasons: refusal.errors,
    loading: false,
    loadError: LIST_LOAD_FAILED,
  });
  // A new response wins over the last one, even over a refusal.
  expect(listAnswerView({ data: page, error: null, isFetching: false }, refusal).page).toBe(page);
});
