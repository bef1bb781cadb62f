/*
 * Drags with pointer events sent to the window, and renders the hook again between the steps to
 * prove that it reads the newest options.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useDragValue } from './use-drag-value';

test('a drag uses the newest options, and saves nothing after its owner was unmounted', async () => {
  const commit = vi.fn();
  const { result, rerender, unmount, act } = await renderHook((width: number = 100) =>
    useDragValue({
      from: () => width,
      move: (from, { x }) => from + x,
      commit: (wanted) => commit(width, wanted),
    }),
  );
  const press = () => result.current.start(new PointerEvent('pointerdown', { clientX: 10 }));
  const pointer = (type: string, clientX: number) =>
    act(() => void window.dispatchEvent(new PointerEvent(type, { clientX, buttons: 1 })));

  await rerender(200);
  press();
  await pointer('pointermove', 40);
  // The drag starts from the rendered 200, not the initial 100, and the pointer moved 40 - 10 =
  // 30, which gives 230.
  expect(result.current.dragging).toBe(230);
  await rerender(230);
  await pointer('pointerup', 40);
  expect(result.current.dragging).toBeNull();
  expect(commit).toHaveBeenCalledExactlyOnceWith(230, 230);

  press();
  await pointer('pointermove', 90);
  await unmount();
  window.dispatchEvent(new PointerEvent('pointerup'));
  // The one call is from the first drag. The release after unmounting added none.
  expect(commit).toHaveBeenCalledOnce();
});
