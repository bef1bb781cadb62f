/*
 * Checks how the two delaying hooks act when their component is drawn again or leaves: a waiting
 * save is still sent, while a waiting typing pause is dropped. Both must use the newest callback.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useDebouncedSave } from './use-debounced-save';
import { useTypingPause } from './use-typing-pause';

test('what waits is sent by the newest draw as the component leaves', async () => {
  const sends = [vi.fn(async () => {}), vi.fn(async () => {})] as const;
  const { result, rerender, unmount } = await renderHook((turn: number = 0) =>
    useDebouncedSave<{ name: string }>(sends[turn as 0 | 1]),
  );
  // The wait of 60,000 ms is far longer than the test, so only the flush on unmount can send this.
  result.current.queue({ name: 'A' }, 60_000);
  await rerender(1);
  await unmount();
  // The hook does not wait for that flush, so the call is polled for.
  await expect.poll(() => sends[1]).toHaveBeenCalledExactlyOnceWith({ name: 'A' });
  expect(sends[0]).not.toHaveBeenCalled();
});

test('the state of a save is drawn', async () => {
  const { result, act } = await renderHook(() =>
    useDebouncedSave<{ name: string }>(() => Promise.reject(new Error('refused'))),
  );
  expect(result.current.state).toBe('idle');
  result.current.queue({ name: 'A' }, 60_000);
  await act(() => result.current.flush());
  expect(result.current.state).toBe('error');
});

test('a typing pause calls the newest act, and none once its box has left', async () => {
  const heard: string[] = [];
  const { result, rerender, unmount } = await renderHook((draw: number = 1) =>
    useTypingPause((words: string) => heard.push(`${draw} ${words}`), 60_000),
  );
  result.current.typed('a');
  await rerender(2);
  result.current.flush();
  expect(heard).toEqual(['2 a']);
  result.current.typed('b');
  await unmount();
  // With 'b' dropped on unmount, this flush must find nothing to pass on.
  result.current.flush();
  expect(heard).toEqual(['2 a']);
});
