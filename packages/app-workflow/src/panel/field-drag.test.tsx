/*
 * Tests dragging data out of a pane, in a real browser. The first test renders a handle, a distant
 * target and the label around one shared store, and moves a mouse between them. The others skip
 * rendering: they call the store's start directly and send pointer events to the window, which
 * makes exact distances possible.
 */
import { pickUp } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DragPill } from './drag-pill';
import { createFieldDrag, INERT_DRAG } from './field-drag';
import { FieldDragContext, useFieldDrag } from './field-drag-context';

const PIECE = { text: '{{ $json.name }}', label: 'name' };

function Handle() {
  const drag = useFieldDrag();
  return <p onPointerDown={(event) => drag.getState().start(event.nativeEvent, PIECE)}>一段可以選取的文字</p>;
}

function Pane() {
  // React calls the function itself on the first render, so the store stays the same across
  // renders.
  const [drag] = useState(createFieldDrag);
  return (
    <FieldDragContext value={drag}>
      <Handle />
      <p style={{ marginTop: 200 }}>別的地方</p>
      <DragPill />
    </FieldDragContext>
  );
}

test('dragged data follows the pointer until it is released, and no text is selected on the way', async () => {
  await render(<Pane />);
  const handle = await page.getByText('一段可以選取的文字').findElement();
  const elsewhere = await page.getByText('別的地方').findElement();
  const pill = page.getByTestId('drag-pill');
  // The browser itself would start to drag selected text.
  for (const isSelected of [false, true]) {
    if (isSelected) getSelection()!.selectAllChildren(handle);
    const mouse = await pickUp(handle);
    await mouse.moveTo(handle, 0.6);
    expect(pill.query()).toBeNull();
    await mouse.moveTo(elsewhere);
    await expect.element(pill).toHaveTextContent('name');
    expect(String(getSelection())).toBe('');
    await mouse.release();
    await expect.element(pill).not.toBeInTheDocument();
  }
});

test('another mouse button starts nothing, a new press ends the previous drag, and a small move is a click', () => {
  const drag = createFieldDrag();
  const carried = () => drag.getState().label;
  const move = (clientX: number) =>
    window.dispatchEvent(new PointerEvent('pointermove', { clientX, buttons: 1 }));
  const press = (button = 0) =>
    drag.getState().start({ pointerId: 0, button, clientX: 0, clientY: 0 }, PIECE);
  // Button 2 returns before a listener is added, so even 50 pixels have no effect.
  press(2);
  move(50);
  expect(carried()).toBe('');
  press();
  // The press was at 0, so 7 is still below the distance of 8 that starts a drag.
  move(7);
  expect(carried()).toBe('');
  move(8);
  expect(carried()).toBe('name');
  // Once the drag has started, it continues even near its start.
  move(1);
  expect(drag.getState()).toMatchObject({ ...PIECE, at: { x: 1 } });
  // A press stops the running drag first, so the label is gone before the pointer moves.
  press();
  expect(carried()).toBe('');
  move(20);
  drag.getState().dispose();
  move(40);
  // Disposing empties the texts but leaves the position. It stays at 20 and not 40, which shows
  // that the listener is gone.
  expect([carried(), drag.getState().at.x]).toEqual(['', 20]);
});

test("outside of a node's window, nothing can be dragged", () => {
  INERT_DRAG.getState().start({ pointerId: 0, button: 0, clientX: 0, clientY: 0 }, PIECE);
  window.dispatchEvent(new PointerEvent('pointermove', { clientX: 50, buttons: 1 }));
  expect(INERT_DRAG.getState().text).toBe('');
});
