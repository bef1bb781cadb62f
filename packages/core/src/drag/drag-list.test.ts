import { expect, test, vi } from 'vitest';
import {
  createDragList,
  dropSideOf,
  holdsDrag,
  isDragging,
  isDropLast,
  isDropTarget,
  movedItems,
} from './drag-list';
import { DRAG_TYPE, type DragOptions, dragSteps } from './drag-steps';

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

function setUp(options: Partial<DragOptions> = {}) {
  const list = createDragList();
  const onDrop = vi.fn();
  return { list, onDrop, steps: dragSteps(list, () => ({ onDrop, ...options })) };
}

test('a row is its own drop target right after the start, and a drop there moves nothing', () => {
  const { list, steps, onDrop } = setUp();
  const start = dragEvent();
  steps.start(start, null, 2);
  expect(start.dataTransfer.setData).toHaveBeenCalledWith(DRAG_TYPE, '2');
  expect(start.dataTransfer.effectAllowed).toBe('move');
  const state = list.getState();
  expect([isDragging(state, null, 2), isDropTarget(state, null, 2)]).toEqual([true, true]);

  const drop = dragEvent();
  steps.drop(drop, null);
  expect(drop.preventDefault).toHaveBeenCalled();
  expect(onDrop).toHaveBeenCalledWith(null, 2, 2);
  expect(holdsDrag(list.getState(), null)).toBe(false);
});

test('a row is dropped on the side of the hovered row on which the pointer is', () => {
  const { list, steps } = setUp();
  steps.start(dragEvent(), null, 3);
  const landing = (x: number, y: number, axis?: 'x' | 'y') => {
    steps.over(dragEvent(x, y), null, 1, () => box, axis);
    const state = list.getState();
    return [state.to, dropSideOf(state, null, 1), dropSideOf(state, null, 2)];
  };
  expect(landing(0, 121)).toEqual([2, 'after', null]);
  expect(landing(0, 120)).toEqual([1, 'before', null]);
  expect(landing(101, 0, 'x')).toEqual([2, 'after', null]);
});

test('past the end of the list, only the last row shows where the drop lands', () => {
  const { list, steps } = setUp();
  steps.start(dragEvent(), null, 0);
  steps.overEnd(dragEvent(), null, 4);
  const state = list.getState();
  expect([0, 1, 2, 3].map((row) => isDropLast(state, null, row, 4))).toEqual([false, false, false, true]);
  expect(state.hovered).toBeNull();
  steps.overGap(dragEvent(), null);
  expect(list.getState()).toBe(state);
});

test('listeners are not called while the pointer rests, nor for an end without a drag', () => {
  const { list, steps } = setUp();
  const heard = vi.fn();
  list.subscribe(heard);
  steps.end();
  expect(heard).not.toHaveBeenCalled();
  steps.start(dragEvent(), null, 0);
  for (let turn = 0; turn < 5; turn++) steps.over(dragEvent(0, 130), null, 1, () => box);
  expect(heard).toHaveBeenCalledTimes(2);
});

test('drag events of another list are ignored, and those of a nested list do not reach the outer one', () => {
  const { list, steps, onDrop } = setUp({ nested: true });
  const foreign = dragEvent(0, 130);
  steps.over(foreign, null, 1, () => box);
  steps.drop(foreign, null);
  const start = dragEvent();
  steps.start(start, 'fields', 0);
  expect(start.stopPropagation).toHaveBeenCalled();
  const state = list.getState();
  steps.over(foreign, 'cards', 1, () => box);
  steps.overEnd(foreign, 'cards', 4);
  steps.drop(foreign, 'cards');
  expect(foreign.preventDefault).not.toHaveBeenCalled();
  expect(foreign.stopPropagation).not.toHaveBeenCalled();
  expect(onDrop).not.toHaveBeenCalled();
  expect(list.getState()).toBe(state);
});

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
