import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { usePresence } from './use-presence';

afterEach(() => vi.useRealTimers());

test('an element stays for its leave motion, and for good when it opens again meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const afterLeave = vi.fn();
  const seen: boolean[] = [];
  const { result, rerender } = await renderHook(
    ({ open }: { open: boolean } = { open: false }) => {
      const present = usePresence(open, 40, afterLeave);
      seen.push(present);
      return present;
    },
    { initialProps: { open: false } },
  );
  expect(result.current).toBe(false);

  await rerender({ open: true });
  expect(seen.slice(1)).not.toContain(false);

  await rerender({ open: false });
  expect(result.current).toBe(true);
  vi.advanceTimersByTime(39);
  await rerender({ open: true });
  vi.advanceTimersByTime(80);
  expect(result.current).toBe(true);
  expect(afterLeave).not.toHaveBeenCalled();

  await rerender({ open: false });
  vi.advanceTimersByTime(40);
  await expect.poll(() => result.current).toBe(false);
  expect(afterLeave).toHaveBeenCalledTimes(1);
});
