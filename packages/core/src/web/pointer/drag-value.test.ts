/*
 * Drags a number from a starting value of 100 on a bare `EventTarget`, without a browser page.
 * `setUp` builds a new drag for each test, and `press` and `pointer` send it presses and events.
 * Events are handled during the dispatch, so `dragging()` and the calls of `commit` can be checked
 * right after.
 */
import { expect, test, vi } from 'vitest';
import { createDragValue } from './drag-value';

function setUp() {
  const target = new EventTarget();
  const commit = vi.fn();
  const drag = createDragValue<number>({ from: () => 100, move: (from, { x }) => from + x, commit }, target);
  return {
    drag,
    commit,
    press: (clientX: number, button = 0) =>
      drag.start({ pointerId: 1, button, clientX, clientY: 0, preventDefault: () => {} }),
    // `buttons` has to be 1 by default, because a movement with 0 counts as a release and would
    // end the drag.
    pointer: (type: string, clientX = 0, other: Partial<PointerEvent> = {}) =>
      target.dispatchEvent(
        Object.assign(new Event(type), { pointerId: 1, buttons: 1, clientX, clientY: 0, ...other }),
      ),
    dragging: () => drag.store.getState().dragging,
  };
}

test('each movement is measured from the start of the drag, and the value is saved once at the end', () => {
  const { press, pointer, dragging, commit } = setUp();
  press(10);
  pointer('pointermove', 40);
  // 100 + (30 - 10) gives 120. Adding this offset to the 130 of the previous movement would give
  // 150.
  pointer('pointermove', 30);
  expect([dragging(), commit.mock.calls]).toEqual([120, []]);
  pointer('pointerup');
  pointer('pointermove', 90);
  pointer('pointerup');
  expect([dragging(), commit.mock.calls]).toEqual([null, [[120]]]);
});

test('another mouse button, a click without movement and a cancelled drag save nothing', () => {
  const { press, pointer, dragging, commit, drag } = setUp();
  press(10, 2);
  pointer('pointermove', 40);
  expect(dragging()).toBeNull();
  // Without a movement `dragging` is still null at the release, so there is nothing to commit.
  press(10);
  pointer('pointerup');
  press(10);
  pointer('pointermove', 40);
  drag.dispose();
  expect(dragging()).toBeNull();
  pointer('pointerup');
  expect(commit).not.toHaveBeenCalled();
});

test('a second finger has no effect, and if the release was not reported, the next movement ends the drag', () => {
  const { press, pointer, dragging, commit } = setUp();
  press(10);
  pointer('pointermove', 40);
  pointer('pointermove', 300, { pointerId: 2 });
  pointer('pointerup', 300, { pointerId: 2 });
  expect(dragging()).toBe(130);
  // This ends the drag before its position is used, so 130 is saved and not 590.
  pointer('pointermove', 500, { buttons: 0 });
  pointer('pointermove', 600, { buttons: 0 });
  expect([dragging(), commit.mock.calls]).toEqual([null, [[130]]]);
});

test.each(['mouse', 'pen'])(
  'a drag that began with a `mousedown` follows a %s, and no finger',
  (pointerType) => {
    const { drag, pointer, dragging } = setUp();
    // Without a `pointerId`, events are told apart by their `pointerType`.
    drag.start({ button: 0, clientX: 10, clientY: 0, preventDefault: () => {} });
    pointer('pointermove', 40, { pointerType });
    pointer('pointermove', 300, { pointerType: 'touch', pointerId: 2 });
    expect(dragging()).toBe(130);
  },
);
