/*
 * Rests the real mouse pointer on a row of a long list, moves the rows beneath it and presses
 * without moving the pointer again. `drawList` installs `keepAim` and collects the text of
 * whatever receives a click, so a blocked press shows as a missing entry. The tests differ in what
 * caused the change: late content, the person's own action, or a menu that disappeared.
 */
import { expect, onTestFinished, test } from 'vitest';
import { commands, userEvent } from 'vitest/browser';
import { keepAim } from './keep-aim';

/**
 * Presses wherever the pointer rests. `userEvent.click` would first move it to an element, and a
 * movement can make `keepAim` forget the change.
 */
const press = async () => {
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
};
const nextFrame = () => new Promise(requestAnimationFrame);

const buttonAt = (y: number) =>
  document.elementFromPoint(20, y)!.closest('p')!.querySelector<HTMLElement>('*')!;

/**
 * A long list of numbered buttons below something that may grow, and the numbers that were pressed. With another `tag`,
 * they are cards that can be pressed without being buttons.
 */
function drawList(tag = 'button') {
  const list = document.body.appendChild(document.createElement('main'));
  // With scroll anchoring, the browser would correct the scroll position when the content above
  // grows, and the rows would stay under the pointer.
  list.style.cssText = 'height: 300px; overflow: auto; overflow-anchor: none';
  const rows = Array.from(
    { length: 2000 },
    (_, at) => `<p><${tag} style="cursor: pointer">${at}</${tag}></p>`,
  );
  list.innerHTML = `<div></div>${rows.join('')}`;
  // The growing `div` is now above the visible part, and there is room to scroll both ways.
  list.scrollTop = 1000;
  const pressed: string[] = [];
  list.addEventListener('click', ({ target }) => pressed.push((target as Element).textContent));
  const stop = keepAim(window);
  onTestFinished(() => {
    stop();
    list.remove();
  });
  return { list, late: list.querySelector('div')!, pressed };
}

const grow = (_: HTMLElement, late: HTMLElement) => (late.style.height = `${late.offsetHeight + 10}px`);
const scroll = (list: HTMLElement) => (list.scrollTop += 10);

test.each<[string, string, (list: HTMLElement, late: HTMLElement) => void]>([
  ['button', 'a picture above it grows', grow],
  ['button', 'its list follows the newest message', scroll],
  ['span', 'a picture above its card grows', grow],
])('a press has no effect on a %s that has moved under the pointer because %s', async (tag, _, move) => {
  const { list, late, pressed } = drawList(tag);
  let isMoving = true;
  // Ends the loop below even if an expectation fails first.
  onTestFinished(() => void (isMoving = false));

  const aimed = buttonAt(100);
  await userEvent.hover(aimed);
  // The press may come at any time, so the rows go on moving until it has come.
  void (async () => {
    // Moving in each frame keeps the last change less than 250 ms before the press, while the
    // subject stays the one that was aimed at first.
    for (; isMoving; await nextFrame()) move(list, late);
  })();
  // From here on, the browser itself sees another element under the pointer.
  await expect.poll(() => aimed.matches(':hover')).toBe(false);
  await press();
  // A touch is never blocked, because a finger has no pointer that could rest on a moving button.
  const touch = new PointerEvent('pointerdown', {
    pointerType: 'touch',
    clientX: 20,
    clientY: 250,
    bubbles: true,
    cancelable: true,
  });
  buttonAt(250).dispatchEvent(touch);
  expect(touch.defaultPrevented).toBe(false);
  isMoving = false;
  await nextFrame();
  expect(pressed).toEqual([]);
  // The blocked `mousedown` must not move the focus either.
  expect(document.activeElement).toBe(document.body);

  // After the pointer was moved to something else, a press has its normal effect.
  const next = buttonAt(200);
  // The pointer moves about 100 px, far more than the 3 px within which it still counts as the
  // same aim.
  await userEvent.hover(next);
  await press();
  expect(pressed).toEqual([next.textContent]);
});

test('a press works on a button that has moved under the pointer because the person clicked or pressed a key', async () => {
  const { list, pressed } = drawList();
  const first = buttonAt(100);
  const next = first.closest('p')!.nextElementSibling!.querySelector('button')!;
  // Scrolls by the distance between the two rows, so `next` lands exactly where `first` was.
  const moveOn = () => (list.scrollTop += next.offsetTop - first.offsetTop);
  list.addEventListener('click', moveOn, { once: true });
  await userEvent.hover(first);
  await press();
  await nextFrame();
  await press();
  // Emptying the array here lets the last expectation count one press.
  expect(pressed.splice(0)).toEqual([first.textContent, next.textContent]);

  const last = buttonAt(200);
  await userEvent.hover(last);
  // The key press makes the changes of the next 500 ms the person's own, so the scroll is not held
  // against the press.
  window.addEventListener('keydown', moveOn, { once: true });
  await userEvent.keyboard('{PageDown}');
  await nextFrame();
  await press();
  expect(pressed).toHaveLength(1);
});

test('after a menu has closed, a press works on the button that it had covered, even if something else moves at that moment', async () => {
  const { list, pressed } = drawList();
  const aimed = buttonAt(100);
  const menu = document.body.appendChild(document.createElement('button'));
  const below = document.body.appendChild(document.createElement('p'));
  below.textContent = '說明';
  onTestFinished(() => below.remove());
  const { left, top, width, height } = aimed.getBoundingClientRect();
  menu.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`;
  await userEvent.hover(menu);
  // A removed element has no box, so it does not count as moved away.
  menu.remove();
  // The shorter list pulls up the paragraph after it. This is a layout shift that has nothing to
  // do with the pointer.
  list.style.height = '280px';
  await nextFrame();
  await nextFrame();
  await press();
  expect(pressed).toEqual([aimed.textContent]);
});
