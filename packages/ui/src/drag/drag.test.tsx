/*
 * Drives the drag hooks with drags in a browser and checks what their callbacks receive. The first
 * two tests put a payload into a `DragState` and look at it, or at the attributes drawn from it,
 * while the drag is still going on. The last two use `Rows`, where each list has its own store and
 * reports a drop as the index of the row and the gap it was dropped in.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { pickUp } from '@velmora/test-kit/mouse';
import { render } from 'vitest-browser-react';
import { DragGrip } from './drag-grip';
import { createDragState } from './drag-state';
import { useDragList } from './use-drag-list';
import { useDragSource } from './use-drag-source';
import { useDropZone } from './use-drop-zone';

function Board({ onDrop }: { onDrop: (zone: string, card: string) => void }) {
  // Made once in the state, so that the cards and both areas keep sharing one store when the board
  // is rendered again.
  const [dragState] = useState(() => createDragState<string>());
  const card = useDragSource({ dragState, payload: '出貨' });
  const locked = useDragSource({ dragState, payload: '鎖住', disabled: true });
  const zones = {
    open: useDropZone({ dragState, accepts: () => true, onDrop: (payload) => onDrop('open', payload) }),
    closed: useDropZone({ dragState, accepts: () => false, onDrop: (payload) => onDrop('closed', payload) }),
  };
  return (
    <>
      <p {...card}>出貨</p>
      <p {...locked}>鎖住</p>
      {Object.entries(zones).map(([name, { isOver, refused, handlers }]) => (
        <div key={name} {...handlers} data-test={name} data-over={isOver} data-refused={refused}>
          <p>{name}</p>
        </div>
      ))}
    </>
  );
}

test('an area accepts certain drags, and is highlighted during them', async () => {
  const dropped = vi.fn();
  const screen = await render(<Board onDrop={dropped} />);
  const seen = new Set<string>();
  // The highlight is gone once the drop is done, so the attributes are collected as they change
  // and not read afterwards.
  const watch = new MutationObserver((changes) => {
    for (const { target } of changes) {
      const { test: name, over, refused } = (target as HTMLElement).dataset;
      seen.add(`${name} ${over} ${refused}`);
    }
  });
  watch.observe(screen.container, { attributes: true, subtree: true });
  await userEvent.dragAndDrop(screen.getByText('出貨'), screen.getByText('closed'));
  await userEvent.dragAndDrop(screen.getByText('出貨'), screen.getByText('open'));
  watch.disconnect();
  expect(dropped.mock.calls).toEqual([['open', '出貨']]);
  // Each area shows its reaction and then returns to `false false`. Only `closed` is ever refused
  // and only `open` is ever over. A set is enough, because the number of changes does not matter.
  expect(seen).toEqual(
    new Set(['closed false true', 'closed false false', 'open true false', 'open false false']),
  );
  await expect.element(screen.getByText('鎖住')).toHaveAttribute('draggable', 'false');
});

test('a drag also ends if its card is removed during it', async () => {
  const dragState = createDragState<string>();
  const during = vi.fn();
  function Leaving() {
    const [isHere, setIsHere] = useState(true);
    const card = useDragSource({ dragState, payload: '出貨' });
    // The keys stay the same when the card goes, so the list itself does not end the drag. Only
    // the `dragend` listener can clear `from`.
    const list = useDragList({ onDrop: vi.fn() }, ['出貨', '別處']);
    const dragStart = () => [dragState.store.getState().payload, list.store.getState().from];
    return (
      <>
        {isHere && (
          <p
            {...card}
            onDragStart={(event) => {
              // This prop replaces the `onDragStart` spread from `card`, so that one must be
              // called by hand. It is optional because a disabled source has none.
              card.onDragStart?.(event);
              list.start(event, 1);
            }}
          >
            出貨
          </p>
        )}
        <p
          onDragOver={() => {
            // Recorded before the card is removed. Later `dragover` events record the state again
            // without the card.
            during(dragStart());
            setIsHere(false);
          }}
          onPointerMove={() => during(dragStart())}
        >
          別處
        </p>
      </>
    );
  }
  const screen = await render(<Leaving />);
  await userEvent.dragAndDrop(screen.getByText('出貨'), screen.getByText('別處'));
  expect(during).toHaveBeenLastCalledWith(['出貨', 1]);
  expect(screen.getByText('出貨').query()).toBeNull();
  // Browsers send no pointer moves during a drag, so this move reads the state after it.
  // `lastCall` is a list of arguments with one pair in it, hence the nested array.
  await userEvent.hover(screen.getByText('別處'), { position: { x: 3, y: 3 } });
  await expect.poll(() => during.mock.lastCall).toEqual([[null, null]]);
});

/**
 * Draws one row per character. The characters are also the keys, so they must differ within a
 * list.
 */
function Rows({ names, onDrop }: { names: string; onDrop: (from: number, to: number) => void }) {
  const list = useDragList({ onDrop: (from, to) => onDrop(from, to) }, [...names]);
  return (
    <ul>
      {[...names].map((name, index) => (
        <li
          key={name}
          style={{ height: 40 }}
          onDragOver={(event) => list.over(event, index)}
          onDrop={list.drop}
        >
          <DragGrip
            label={`拖曳 ${name}`}
            disabled={index === 0}
            onDragStart={(event) => list.start(event, index)}
          />
          {name}
        </li>
      ))}
    </ul>
  );
}

test('a row is dragged by its grip, and only within its own list', async () => {
  const first = vi.fn();
  const second = vi.fn();
  const screen = await render(
    <>
      <Rows names="甲乙丙丁戊" onDrop={first} />
      <Rows names="子丑" onDrop={second} />
    </>,
  );
  const grip = screen.getByLabelText('拖曳 乙');
  // Rows are 40 high, so a `y` of 30 is in the lower half of a row and 10 in the upper half.
  const drag = (to: string, y: number) =>
    userEvent.dragAndDrop(grip, screen.getByText(to), { targetPosition: { x: 100, y } });
  await drag('丁', 30);
  await drag('丙', 10);
  await drag('丑', 30);
  // 乙 has index 1. The lower half of 丁, index 3, means the gap after it, 4; the upper half of 丙,
  // index 2, means the gap before it, 2. Gaps are counted with the dragged row still in place, so
  // `[1, 2]` is reported although it moves nothing.
  expect(first.mock.calls).toEqual([
    [1, 4],
    [1, 2],
  ]);
  expect(second).not.toHaveBeenCalled();
  await expect.element(screen.getByLabelText('拖曳 甲')).toHaveAttribute('draggable', 'false');
});

test('a drag keeps its row while other rows are added and removed, and ends if the row is removed', async () => {
  const onDrop = vi.fn();
  const screen = await render(<Rows names="甲乙丙丁" onDrop={onDrop} />);
  const carry = async (names: string) => {
    const dragged = await pickUp(screen.getByLabelText('拖曳 丙'));
    await dragged.moveTo(screen.getByText('丁'), 0.9);
    await screen.rerender(<Rows names={names} onDrop={onDrop} />);
    await dragged.moveTo(screen.getByText('丁'), 0.8);
    await dragged.release();
  };
  // 丙 moves from index 2 to 1 during the drag, and the gap after 丁 is now 3, so the drop reports
  // `[1, 3]`.
  await carry('甲丙丁');
  expect(onDrop.mock.calls).toEqual([[1, 3]]);
  // Starts from the rows 甲丙丁 left by the first drag. 丙 is then missing from the new keys,
  // `indexOf` gives -1, and the release reports nothing more.
  await carry('甲丁');
  expect(onDrop).toHaveBeenCalledOnce();
});
