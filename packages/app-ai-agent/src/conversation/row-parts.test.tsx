/*
 * Renders a row's time under stopped timers and moves them on by 24 hours, so the label has to
 * change from a clock time to 昨天 by itself.
 */
import { systemTimers } from '@velmora/core/time/timers';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { RowTime } from './row-parts';

test('a chat whose last message is a day old says 昨天, also if the list has stayed open since', async () => {
  stopTime();
  const { container } = await render(<RowTime time={new Date(systemTimers.now()).toISOString()} />);
  expect(container.textContent).toMatch(/^\d\d:\d\d$/);
  await passTime(24 * 3_600_000);
  await expect.poll(() => container.textContent).toBe('昨天');
});
