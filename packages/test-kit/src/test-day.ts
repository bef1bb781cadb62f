import { beforeEach } from 'vitest';

/** A Wednesday in the middle of a month in Taipei. In the time zone of the tests it is still Tuesday. */
const TESTS_BEGIN = Date.parse('2026-12-16T02:00:00Z');

const RealDate = Date;
/** How far the tests' clock is ahead of the real one. */
export const TEST_CLOCK_SHIFT_MS = TESTS_BEGIN - RealDate.now();

const now = () => RealDate.now() + TEST_CLOCK_SHIFT_MS;
const ShiftedDate = new Proxy(RealDate, {
  apply: () => new RealDate(now()).toString(),
  construct: (_, given: []) => Reflect.construct(RealDate, given.length > 0 ? given : [now()]) as Date,
  get: (date, name) => (name === 'now' ? now : (Reflect.get(date, name) as unknown)),
});

/** Lets all tests run on the same day, whatever the real one is: a calendar looks different at a month's end. */
export function keepTheTestDay(): void {
  // A test that sets a time of its own restores the real clock afterwards, so the shifted one is set before each test.
  beforeEach(() => {
    globalThis.Date = ShiftedDate;
  });
  globalThis.Date = ShiftedDate;
}
