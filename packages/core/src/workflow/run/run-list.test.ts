/*
 * Checks how a freshly received run is merged into one page of the run list, and which page stays
 * visible when a read fails. The table sends each case through `rememberRun` with the same two
 * listed runs and compares ids and statuses in order. The second test passes the `kept` value of
 * one `shownRunListPage` call into the next, as a caller has to.
 */
import { workflowRun } from '@velmora/test-kit/workflow/run-records';
import { expect, it } from 'vitest';
import { NO_FILTERS, rememberRun, shownRunListPage, type RunListFilters } from './run-list';

/**
 * The day is inserted without padding, so it needs two digits to form a valid ISO date.
 */
const at = (id: string, status: string, day: number) =>
  workflowRun(status, { id, mode: 'manual', created_at: `2026-07-${day}T08:00:00+08:00` });

it.each<[string, ReturnType<typeof at>, Partial<RunListFilters>, string[]]>([
  ['puts a new run first', at('new', 'running', 20), {}, ['new running', 'b running', 'a success']],
  [
    'adds a new run to no other page than the first',
    at('new', 'running', 20),
    { page: 2 },
    ['b running', 'a success'],
  ],
  ['updates a run that is already listed', at('b', 'failed', 15), { page: 2 }, ['b failed', 'a success']],
  ['does not change an ended run back to running', at('a', 'running', 12), {}, ['b running', 'a success']],
  [
    'removes a run that no longer matches the filter',
    at('b', 'failed', 15),
    { status: 'running' },
    ['a success'],
  ],
  [
    'does not add a run that does not match the filter',
    at('new', 'running', 20),
    { mode: 'node' },
    ['b running', 'a success'],
  ],
  [
    'does not add a run that is older than all on the page',
    at('old', 'failed', 10),
    {},
    ['b running', 'a success'],
  ],
])('%s', (_, fresh, filters, expected) => {
  // Newest first, as `rememberRun` requires: it inserts before the first run that is not newer, so
  // day 20 lands at index 0, while day 10 finds no index and is left out.
  const runs = [at('b', 'running', 15), at('a', 'success', 12)];
  const listed = rememberRun(runs, fresh, { ...NO_FILTERS, ...filters });
  expect(listed.map(({ id, status }) => `${id} ${status}`)).toEqual(expected);
});

it('keeps the last page of a workflow if reading it again fails, but not for another workflow', () => {
  const page = { runs: [], currentPage: 1, lastPage: 1, total: 0 };
  const first = shownRunListPage(null, 'a', page);
  expect(shownRunListPage(first.kept, 'a', undefined)).toEqual({ shown: page, kept: first.kept });
  // `toBe` compares identity: the same page object must give back the same `kept` object, not an
  // equal copy.
  expect(shownRunListPage(first.kept, 'a', page).kept).toBe(first.kept);
  expect(shownRunListPage(first.kept, 'b', undefined)).toEqual({ shown: undefined, kept: null });
});
