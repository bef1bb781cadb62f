/*
 * Drives a drag list through dragSteps with fake events and checks the list's state, the calls on
 * the event and the call of `onDrop`. No browser is needed, because the steps use only a few
 * fields of an event and get the row's box from a function. A drag has to begin with `start`;
 * without it, the other steps leave the list and the event alone.
 */
import { expect, test, vi } from 'vitest';
import { createDragList, dropSideOf, isDragging, isDropLast, isDropTarget, movedItems } from './drag-list';
import { DRAG_TYPE, type DragOptions, dragSteps } from './drag-steps';

/**
 * The middle of this row is at y = 120 and x = 100.
 */
const box = { left: 0, top: 100, width: 200, height: 40 };

function dragEvent(clientX = 0, clientY = 0) {
  return {
    clientX,
    clientY,
    dataTransfer: { setData: vi.fn(), effectAllowed: 'all' as const, dropEffect: 'none' as const },
    preventDefault: vi.fn(),
    stopPropagation: vi.fn(),
  };
}

/**
 * `options` is spread last, so a test can replace `onDrop` as well.
 */
function setUp(options: Partial<DragOptions> = {}) {
  const list = createDragList();
  const onDrop = vi.fn();
  return { list, onDrop, steps: dragSteps(list, () => ({ onDrop, ...options })) };
}

test('a row is its own drop target right after the start, and a drop there moves nothing', () => {
  const { list, steps, onDrop } = setUp();
  const start = dragEvent();
  steps.start(start, 2);
  expect(start.dataTransfer.setData).toHaveBeenCalledWith(DRAG_TYPE, '2');
  expect(start.dataTransfer.effectAllowed).toBe('move');
  const state = list.getState();
  expect([isDragging(state, 2), isDropTarget(state, 2)]).toEqual([true, true]);

  const drop = dragEvent();
  steps.drop(drop);
  expect(drop.preventDefault).toHaveBeenCalled();
  // Both numbers are 2 because `start` sets `to` to the dragged row. movedItems turns such a pair
  // into null.
  expect(onDrop).toHaveBeenCalledWith(2, 2);
  expect(list.getState().from).toBeNull();
});

test('a row is dropped on the side of the hovered row on which the pointer is', () => {
  const { list, steps } = setUp();
  steps.start(dragEvent(), 3);
  const landing = (x: number, y: number, axis?: 'x' | 'y') => {
    steps.over(dragEvent(x, y), 1, () => box, axis);
    const state = list.getState();
    return [state.to, dropSideOf(state, 1), dropSideOf(state, 2)];
  };
  // 121 is 21 below the top, more than half of 40, so the drop lands in gap 2, after row 1. Row 2
  // still has no side, because only the hovered row gets one.
  expect(landing(0, 121)).toEqual([2, 'after', null]);
  expect(landing(0, 120)).toEqual([1, 'before', null]);
  // On the y axis this pointer would be above the middle and give "before"; the given axis makes x
  // count.
  expect(landing(101, 0, 'x')).toEqual([2, 'after', null]);
});

test('past the end of the list, only the last row shows where the drop lands', () => {
  const { list, steps } = setUp();
  steps.start(dragEvent(), 0);
  steps.overEnd(dragEvent(), 4);
  const state = list.getState();
  expect([0, 1, 2, 3].map((row) => isDropLast(state, row, 4))).toEqual([false, false, false, true]);
  expect(state.hovered).toBeNull();
  // The event is accepted, but the state stays the same object, so the last drop place remains.
  steps.overGap(dragEvent());
  expect(list.getState()).toBe(state);
});

test('listeners are not called while the pointer rests, nor for an end without a drag', () => {
  const { list, steps } = setUp();
  const heard = vi.fn();
  list.subscribe(heard);
  steps.end();
  expect(heard).not.toHaveBeenCalled();
  steps.start(dragEvent(), 0);
  for (let turn = 0; turn < 5; turn++) steps.over(dragEvent(0, 130), 1, () => box);
  // One call is for the start and one for the first `over`; the four repeats change nothing.
  expect(heard).toHaveBeenCalledTimes(2);
});

test('drag events of another list are ignored, and those of a nested list do not reach the outer one', () => {
  const { list, steps, onDrop } = setUp({ nested: true });
  const idle = list.getState();
  const foreign = dragEvent(0, 130);
  steps.over(foreign, 1, () => box);
  steps.overEnd(foreign, 4);
  steps.drop(foreign);
  expect(foreign.preventDefault).not.toHaveBeenCalled();
  expect(foreign.stopPropagation).not.toHaveBeenCalled();
  expect(onDrop).not.toHaveBeenCalled();
  expect(list.getState()).toBe(idle);
  const start = dragEvent();
  steps.start(start, 0);
  expect(start.stopPropagation).toHaveBeenCalled();
});

// Positions are gaps counted with the dragged row still in place. For 0 to 2, A is taken out and
// the gap becomes 1, which gives BACD. Gaps 1 and 2 both touch row 1, so nothing moves. Gap 4 is
// the end of the list, while row 4 and gap 5 are out of range.
test.each([
  [0, 2, 'BACD'],
  [0, 4, 'BCDA'],
  [3, 0, 'DABC'],
  [1, 2, null],
  [1, 1, null],
  [4, 0, null],
  [0, 5, null],
  [null, 2, null],
])('moves row %s to the position %s', (from, to, moved) => {
  const items = [...'ABCD'];
  expect(movedItems(items, from, to)?.join('') ?? null).toBe(moved);
  expect(items.join('')).toBe('ABCD');
});
