import { expect, onTestFinished, test } from 'vitest';
import type { LeavesOut } from '../practice-site/src/kit/least-reply';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { runProgram } from './program/running-program';
import { EXPECTED_COMPLAINTS, randomWalk } from './random-walk/random-walk';
import type { SiteMood } from './random-walk/site-moods';
import { WALKER } from './random-walk/true-sayings';

const APPS = [
  'ai-agent',
  'conversation',
  'board',
  'calendar',
  'dataset',
  'document',
  'media-editor',
  'workflow',
  'coding',
  'settings',
];

/**
 * `npm test` takes a short walk, always of the same seed. To look for faults, build the program and walk further. Each
 * step is printed, so that it can be repeated by hand:
 *
 *   WALK_SEED=7 WALK_VISITS=100 npx vitest run --project e2e e2e/random-walk.test.ts
 *
 * `WALK_SEED=1-30` takes thirty walks, one after the other.
 */
const { WALK_SEED, WALK_VISITS = APPS.length, WALK_APPS, WALK_MOODS, WALK_LEAVES_OUT } = process.env;
const [first, last = first] = (WALK_SEED ?? '1').split('-').map(Number) as [number, number?];
const SEEDS = Array.from({ length: last - first + 1 }, (_, at) => first + at);
/** A walk with a given seed reports what it finds at once, without a second try. */
const OPTIONS = { timeout: 10_000_000, ...(WALK_SEED && { retry: 0 }) };

test.each(SEEDS)('no app fails under random presses and keys (seed %i)', OPTIONS, async (seed) => {
  const site = await startPracticeSite({ seeds: 'all', leavesOut: WALK_LEAVES_OUT as LeavesOut });
  const program = await runProgram({
    siteAddress: site.address,
    expects: EXPECTED_COMPLAINTS,
    withMotion: true,
  });
  onTestFinished(async () => {
    await program.remove();
    await site.close();
  });
  await program.signIn(WALKER);
  await program.firstPage.getByTestId('workspace-route-content').waitFor();
  const faults = await randomWalk({
    site,
    program,
    seed,
    apps: WALK_APPS?.split(',') ?? APPS,
    moods: WALK_MOODS?.split(',') as SiteMood[] | undefined,
    visits: Number(WALK_VISITS),
    stepsOfVisit: WALK_SEED ? 25 : 6,
    hurries: WALK_SEED !== undefined,
    tell: console.log,
  });
  expect(faults).toEqual([]);
});
