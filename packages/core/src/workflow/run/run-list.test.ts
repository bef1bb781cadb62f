import { workflowRun } from '@velmora/test-kit/workflow/run-records';
import { expect, it } from 'vitest';
import { NO_FILTERS, rememberRun, shownRunListPage, type RunListFilters } from './run-list';

const at = (id: string, status: string, day: number) =>
  workflowRun(status, { id, mode: 'manual', created_at: `2026-07-${day}T08:00:00+08:00` });

it.each<[string, ReturnType<typeof at>, Partial<RunListFilters>, string[]]>([
  ['puts a new run first', at('new', 'running', 20), {}, ['new running', 'b running', 'a success']],
  ['puts it on the first page alone', at('new', 'running', 20), { page: 2 }, ['b running', 'a success']],
  ['writes a listed run over itself', at('b', 'failed', 15), { page: 2 }, ['b failed', 'a success']],
  ['never takes back an end', at('a', 'running', 12), {}, ['b running', 'a success']],
  ['takes out what the filter leaves out', at('b', 'failed', 15), { status: 'running' }, ['a success']],
  ['lists no run of another mode', at('new', 'running', 20), { mode: 'node' }, ['b running', 'a success']],
  ['leaves a run to its later page', at('old', 'failed', 10), {}, ['b running', 'a success']],
])('%s', (_, fresh, filters, expected) => {
  const runs = [at('b', 'running', 15), at('a', 'success', 12)];
  const listed = rememberRun(runs, fresh, { ...NO_FILTERS, ...filters });
  expect(listed.map(({ id, status }) => `${id} ${status}`)).toEqual(expected);
});

it('keeps the last page of a workflow if reading it again fails, but not for another workflow', () => {
  const page = { runs: [], currentPage: 1, lastPage: 1, total: 0 };
  const first = shownRunListPage(null, 'a', page);
  expect(shownRunListPage(first.kept, 'a', undefined)).toEqual({ shown: page, kept: first.kept });
  expect(shownRunListPage(first.kept, 'a', page).kept).toBe(first.kept);
  expect(shownRunListPage(first.kept, 'b', undefined)).toEqual({ shown: undefined, kept: null });
});
