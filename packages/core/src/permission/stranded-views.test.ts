/*
 * Checks which failures become a question about deleting views, and what that question lists. Each
 * body goes through strandedViewsOf first, and its result feeds both strandedViewLines and
 * strandsAnyView, which must agree on whether there is anything to ask.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../http/http-client';
import { strandedViewLines, strandedViewsOf, strandsAnyView } from './stranded-views';

const board = { kind: 'board', kind_label: '看板', name: '訂單' };
const refused = (status: number, stranded_views: unknown) => new HttpError(status, '', { stranded_views });

test.each([
  { named: [board], unseen_count: 0, lines: ['看板「訂單」'] },
  { named: [{ ...board, name: '單\u202E訂' }], unseen_count: 0, lines: ['看板「單[U+202E]訂」'] },
  { named: [], unseen_count: 3, lines: ['另外還有 3 個你看不到的看板、行事曆或資料集會被刪除。'] },
  { named: [], unseen_count: 0, lines: [] },
])('the question lists $lines', ({ lines, ...sent }) => {
  const views = strandedViewsOf(refused(422, sent))!;
  expect([strandedViewLines(views), strandsAnyView(views)]).toEqual([lines, lines.length > 0]);
});

// Each row breaks one condition: the status, a missing kind_label, a count sent as text, no data
// at all, and an error without a response.
test.each([
  refused(403, { named: [board], unseen_count: 0 }),
  refused(422, { named: [{ kind: 'board', name: '訂單' }], unseen_count: 0 }),
  refused(422, { named: [], unseen_count: '3' }),
  refused(422, undefined),
  new TypeError('Failed to fetch'),
])('any other failure does not ask whether views may be deleted (%#)', (failure) =>
  expect(strandedViewsOf(failure)).toBeNull(),
);
