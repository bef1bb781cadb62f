/*
 * Checks when a computer counts as online, which folders belong to this computer, and how a save
 * of permissions travels. The first two tests are tables of plain calls. The last starts a save,
 * takes its request from the hand-driven site, and answers it before awaiting the result.
 */
import { createHandSite } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test } from 'vitest';
import { isComputerOnline, isLocalEnvironmentOfThisComputer } from './environment';
import { saveEnvironmentAllowances } from './allowance-requests';

// The limit of 150,000 ms is inclusive: 01:57:30.000 is exactly that old at 02:00, and one
// millisecond more is offline. A later time gives a negative age, so it is online.
test.each([
  ['2026-07-15T01:57:30.000Z', true],
  ['2026-07-15T01:57:29.999Z', false],
  ['2026-07-15T02:01:00Z', true],
  // Synced rows have Taipei time without a time zone.
  ['2026-07-15T09:59:00.000000', true],
  ['2026-07-15T02:00:00.000000', false],
  ['soon', false],
  [null, false],
])('a computer that last reported at %s is online at 02:00 UTC: %s', (reportedAt, online) => {
  // Months count from 0 in `Date.UTC`, so 6 is July.
  expect(isComputerOnline(reportedAt, Date.UTC(2026, 6, 15, 2))).toBe(online);
});

// Two null ids are equal, yet must not match.
test.each([
  ['local', 'pc', 'pc', true],
  ['local', 'other', 'pc', false],
  ['local', null, null, false],
  ['cloud', 'pc', 'pc', false],
] as const)(
  'a %s folder of the computer %s belongs to the computer %s: %s',
  (kind, computer_id, thisId, expected) => {
    expect(isLocalEnvironmentOfThisComputer({ kind, computer_id }, thisId)).toBe(expected);
  },
);

test("a save of the permissions sends only the given ones, and returns the site's sentence if it is refused", async () => {
  const site = createHandSite();
  const saving = saveEnvironmentAllowances(site.http, 'f1', { allowCommands: false });
  const request = await site.next();
  expect([request.line, request.json]).toEqual([
    'PATCH /ai-agent/api/work-folders/f1',
    { allow_commands: false },
  ]);
  // `allow_recordings` is absent here, but the result must still hold it as false.
  request.answer({ data: { id: 'f1', allow_writes: true, allow_commands: false } });
  expect(await saving).toMatchObject({ ok: true, value: { allow_writes: true, allow_recordings: false } });

  const refused = saveEnvironmentAllowances(site.http, 'f1', { allowRecordings: true });
  (await site.next()).answer({ message: '雲端環境不能錄影。' }, 422);
  expect(await refused).toEqual({ ok: false, refusal: '雲端環境不能錄影。' });
});
