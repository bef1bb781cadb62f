import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useTypingPause } from './use-typing-pause';

test('after a pause in the typing, the newest function is called, but not if the input was unmounted', async () => {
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
  result.current.flush();
  expect(heard).toEqual(['2 a']);
});
