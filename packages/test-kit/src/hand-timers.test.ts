import { expect, test } from 'vitest';
import { createHandTimers } from './hand-timers';

test('callbacks run in the order in which they are due, and cancelled ones never run', async () => {
  const timers = createHandTimers(0);
  const ran: string[] = [];
  timers.after(30, () => ran.push(`late ${timers.now()}`));
  const stop = timers.every(10, () => ran.push(`every ${timers.now()}`));
  timers.after(5, () => timers.after(1, () => ran.push(`nested ${timers.now()}`)));
  timers.after(7, () => ran.push('never'))();

  await timers.pass(25);
  stop();
  await timers.pass(100);

  expect(ran).toEqual(['nested 6', 'every 10', 'every 20', 'late 30']);
  expect(timers.now()).toBe(125);
});
