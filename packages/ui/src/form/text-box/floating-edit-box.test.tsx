/*
 * Mounts the edit box in a real browser and checks its place over the cell, the focus after it
 * closes, and the target of the wheel. The tests share one small host that keeps the open state,
 * so a press on the value opens the box and the box's own callback closes it. Positions and focus
 * settle after the render, so most checks poll instead of reading once.
 */
import { compose } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FloatingEditBox } from './floating-edit-box';

/**
 * The anchor is the parent of the button, so the box takes the 200 px width of the cell and not
 * that of the short text.
 */
function Cell({ pressed, top = 40, height = 36 }: { pressed?: () => void; top?: number; height?: number }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <div data-test="cell" style={{ position: 'fixed', top, left: 30, width: 200, height }}>
        <FloatingEditBox
          open={isOpen}
          onOpenChange={setIsOpen}
          face={<button onClick={pressed}>值</button>}
          anchor={(face) => face.parentElement!}
          label="編輯"
          testId="box"
        >
          <textarea aria-label="內容" style={{ height: 120 }} />
        </FloatingEditBox>
      </div>
      <button style={{ position: 'fixed', top: 300, left: 400 }}>別處</button>
    </>
  );
}

/**
 * Queries anew at each call, and gives null while the box is closed, so the function itself can be
 * polled.
 */
const box = () => document.querySelector<HTMLElement>('[data-test=box]');
const cell = () => document.querySelector<HTMLElement>('[data-test=cell]')!;

test('the input covers its cell, and returns the focus after Escape', async () => {
  const pressed = vi.fn();
  const screen = await render(<Cell pressed={pressed} />);
  const face = screen.getByText('值');
  await face.click();
  expect(pressed).toHaveBeenCalledOnce();
  // The box is placed below the cell with an offset of minus its height: 40 + 36 - 36 = 40.
  await expect.poll(() => box()?.getBoundingClientRect().top).toBe(40);
  const { left, width } = box()!.getBoundingClientRect();
  expect([left, width]).toEqual([30, 200]);

  await screen.getByLabelText('內容').click();
  await compose('ㄅ');
  await userEvent.keyboard('{Escape}');
  // The first Escape belongs to the composition, so the box has to stay open.
  expect(box()).not.toBeNull();
  await compose('');

  await userEvent.keyboard('{Escape}');
  await expect.poll(box).toBeNull();
  await expect.element(face).toHaveFocus();

  // The next key may be pressed before any timer runs, so the focus must return as soon as the input is removed.
  await face.click();
  await expect.element(screen.getByLabelText('內容')).toHaveFocus();
  // A mutation observer is called before any timer runs, so a focus that returned with a timer
  // would come too late for this promise.
  const focusedAtTheEnd = new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (!box()) resolve(document.activeElement);
    });
    observer.observe(document.body, { childList: true });
  });
  await userEvent.keyboard('{Escape}');
  expect(await focusedAtTheEnd).toBe(await face.findElement());
});

test('a press elsewhere closes the input, and the pressed element keeps the focus', async () => {
  const screen = await render(<Cell />);
  await screen.getByText('值').click();
  await expect.poll(box).not.toBeNull();
  await screen.getByText('別處').click();
  await expect.poll(box).toBeNull();
  // Gives a late return of the focus the time to happen, which would then fail the next check.
  await nextFrames();
  await expect.element(screen.getByText('別處')).toHaveFocus();
});

test('in a tall cell, a press below the text stays in the text', async () => {
  const screen = await render(<Cell height={200} />);
  await screen.getByText('值').click();
  const text = screen.getByLabelText('內容');
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('前');
  // The text is 120 px high and the box 200 px, so 180 hits the box itself.
  await screen.getByTestId('box').click({ position: { x: 20, y: 180 } });
  await userEvent.keyboard('後');
  await expect.element(text).toHaveValue('前後');
});

test('without room below, the input grows upwards from the lower edge of its cell', async () => {
  // The cell ends 24 px above the window's edge, too little for a text of 120 px.
  const screen = await render(<Cell top={innerHeight - 60} />);
  await screen.getByText('值').click();
  await expect
    .poll(
      () =>
        box() && Math.round(box()!.getBoundingClientRect().bottom - cell().getBoundingClientRect().bottom),
    )
    .toBe(0);
});

test('the wheel scrolls the list below the input, unless the input has a longer text than it can show', async () => {
  const screen = await render(
    <div data-test="list" style={{ height: 200, overflow: 'auto' }}>
      <Cell />
      <div style={{ height: 2000 }} />
    </div>,
  );
  await screen.getByText('值').click();
  const text = screen.getByLabelText('內容');
  const list = await screen.getByTestId('list').findElement();
  // The empty text has nothing to scroll, so the wheel is passed on to the nearest scrolling
  // parent of the cell.
  await userEvent.wheel(text, { delta: { y: 100 } });
  await expect.poll(() => list.scrollTop).toBe(100);

  await text.fill('一行\n'.repeat(50));
  const control = await text.findElement();
  // Starts from the top, so that the wheel's 50 px can be read directly from the position.
  control.scrollTop = 0;
  await userEvent.wheel(text, { delta: { y: 50 } });
  await expect.poll(() => control.scrollTop).toBe(50);
  expect(list.scrollTop).toBe(100);
});
