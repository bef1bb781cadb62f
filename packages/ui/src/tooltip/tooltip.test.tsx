/*
 * Tests the tooltips in a browser with a real pointer and keyboard: for one element, around a
 * control that may be disabled, and for all descendants of a box. Most tests cause a hover or a
 * focus and then poll `shown` until the expected texts are there. Where nothing may appear, a test
 * first waits for some frames, because an empty list would otherwise pass before a tooltip had
 * time to open.
 */
import { nextFrames } from '@velmora/test-kit/next-frames';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DisabledTooltip } from './disabled-tooltip';
import { Tooltip } from './tooltip';
import { TooltipBox } from './tooltip-box';

/**
 * Returns the texts of all visible tooltips, so a comparison with a list of one also fails if a
 * second tooltip is open.
 */
const shown = () =>
  [...document.querySelectorAll('[role=tooltip][data-state=visible]')].map((tip) => tip.textContent);

// Takes the pointer away, so that a hover from one test does not last into the next.
afterEach(() => userEvent.unhover(document.body));

test('the child keeps its own ref, and gets its title back when the tooltip is removed', async () => {
  const left = vi.fn();
  // This ref returns a cleanup function, which React calls in place of a call with null. `left`
  // counts those calls.
  const own = vi.fn<(element: Element | null) => () => void>(() => left);
  // The same element is used for each render, so its ref stays the same function and React has no
  // reason to call it again.
  const button = <button ref={own} title="A" />;
  const screen = await render(<Tooltip content="B">{button}</Tooltip>);
  const element = screen.container.querySelector('button')!;
  expect(own).toHaveBeenCalledExactlyOnceWith(element);
  expect(element.hasAttribute('title')).toBe(false);
  expect(element.getAttribute('aria-label')).toBe('B');

  await screen.rerender(<Tooltip content={['a', 'b']}>{button}</Tooltip>);
  expect(element.getAttribute('aria-label')).toBe('a\nb');
  // An empty list counts as no text, so the label is removed and not set to an empty one.
  await screen.rerender(<Tooltip content={[]}>{button}</Tooltip>);
  expect(element.hasAttribute('aria-label')).toBe(false);

  await screen.unmount();
  expect(element.title).toBe('A');
  // A single call after two new renders shows that the ref was detached only by the unmount.
  expect(left).toHaveBeenCalledOnce();
});

// Each render detaches the old ref and attaches the new one, which sets the element to null and
// back within one commit. The state ends with the same element, so the tooltip is not destroyed.
test('the tooltip stays open if the child has a new ref at every render', async () => {
  const draw = (turn: number) => (
    <Tooltip content="說明" options={{ delay: 0, duration: 0 }}>
      <button ref={() => {}}>{turn}</button>
    </Tooltip>
  );
  const screen = await render(draw(1));
  await screen.getByText('1').hover();
  await expect.poll(shown).toEqual(['說明']);
  // The node itself is compared, because a tooltip that was closed and opened again would have the
  // same text.
  const tip = document.querySelector('[role=tooltip]');
  await screen.rerender(draw(2));
  expect(document.querySelector('[role=tooltip]')).toBe(tip);
});

test('a disabled control shows its reason under the pointer, and is the same element once it is enabled', async () => {
  const draw = (reason: string | null) => (
    <DisabledTooltip content={reason}>
      <button disabled={reason !== null}>儲存</button>
    </DisabledTooltip>
  );
  const screen = await render(draw('唯讀'));
  const button = screen.getByRole('button');
  const before = await button.findElement();
  await expect.element(button).toHaveAccessibleDescription('唯讀');
  await button.hover({ force: true });
  await expect.poll(shown).toEqual(['唯讀']);

  await screen.rerender(draw(null));
  // The element around the button is there with and without a reason, so React keeps the button.
  expect(await button.findElement()).toBe(before);
  await expect.element(button).not.toHaveAttribute('aria-describedby');
  await expect.poll(shown).toEqual([]);
});

test('the tooltip of the element around a control is also shown when the keyboard focuses the control', async () => {
  await render(
    <>
      <input autoFocus />
      <DisabledTooltip content="送出 (Enter)">
        <button>送出</button>
      </DisabledTooltip>
    </>,
  );
  // The input has the focus at first, so one Tab reaches the button and Shift+Tab leaves it again.
  await userEvent.tab();
  await expect.poll(shown).toEqual(['送出 (Enter)']);
  await userEvent.tab({ shift: true });
  await expect.poll(shown).toEqual([]);
});

test('one box shows the tooltips of all its descendants, unless `onShow` returns false', async () => {
  const allowed = vi.fn<() => false | void>();
  const screen = await render(
    <TooltipBox options={{ delay: 0, duration: 0, onShow: allowed }}>
      <div>
        <button data-tip="甲的說明">甲</button>
        <button data-tip="">乙</button>
      </div>
    </TooltipBox>,
  );
  await screen.getByText('甲').hover();
  await expect.poll(shown).toEqual(['甲的說明']);
  // An empty `data-tip` shows nothing, and the tooltip of the first button closes.
  await screen.getByText('乙').hover();
  await expect.poll(shown).toEqual([]);
  // Until now the mock returned undefined, which lets the tooltip open. Only false prevents it.
  allowed.mockReturnValue(false);
  await screen.getByText('甲').hover();
  // The list is already empty here, so the test first waits until `onShow` has refused.
  await expect.poll(() => allowed).toHaveLastReturnedWith(false);
  await nextFrames();
  expect(shown()).toEqual([]);
});

/**
 * Acts like a button that opens a dialog: the new button takes the focus, and closing it by a
 * click or Escape gives the focus back to the opener.
 */
function Opener() {
  const [isOpen, setIsOpen] = useState(false);
  const shut = () => {
    setIsOpen(false);
    document.querySelector<HTMLElement>('[data-test=opener]')?.focus();
  };
  return (
    <>
      <Tooltip content="開啟設定" options={{ delay: 0 }}>
        <button data-test="opener" onClick={() => setIsOpen(true)}>
          設定
        </button>
      </Tooltip>
      <div style={{ height: 200 }} />
      {isOpen && (
        <button onClick={shut} onKeyDown={(event) => event.key === 'Escape' && shut()} autoFocus>
          關閉
        </button>
      )}
    </>
  );
}

test('a focus that returns after a click shows no tooltip; one that returns after a key does', async () => {
  const screen = await render(<Opener />);
  await screen.getByRole('button', { name: '設定' }).click();
  await screen.getByText('關閉').click();
  await expect.element(screen.getByRole('button', { name: '設定' })).toHaveFocus();
  await nextFrames();
  expect(shown()).toEqual([]);

  await screen.getByRole('button', { name: '設定' }).click();
  // Moves the pointer off the opener, so that only the returning focus can show its tooltip.
  await page.getByText('關閉').hover();
  await expect.poll(shown).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.poll(shown).toEqual(['開啟設定']);
});
