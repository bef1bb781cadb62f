import { expect, onTestFinished, test } from 'vitest';
import { commands, userEvent } from 'vitest/browser';
import { keepAim } from './keep-aim';

const press = async () => {
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
};
const nextFrame = () => new Promise(requestAnimationFrame);

test.each<[string, (list: HTMLElement, late: HTMLElement) => void]>([
  ['a picture above it grows', (_, late) => (late.style.height = `${late.offsetHeight + 10}px`)],
  ['its list follows the newest message', (list) => (list.scrollTop += 10)],
])('a press has no effect on what has moved under the pointer because %s', async (_, move) => {
  const list = document.body.appendChild(document.createElement('main'));
  list.style.cssText = 'height: 300px; overflow: auto; overflow-anchor: none';
  const rows = Array.from({ length: 2000 }, (_, at) => `<p><button>${at}</button></p>`);
  list.innerHTML = `<div></div>${rows.join('')}`;
  const late = list.querySelector('div')!;
  list.scrollTop = 1000;
  const pressed: string[] = [];
  list.addEventListener('click', ({ target }) => pressed.push((target as Element).textContent));
  const stop = keepAim(window);
  let isMoving = true;
  onTestFinished(() => {
    isMoving = false;
    stop();
    list.remove();
  });
  const buttonAt = (y: number) => document.elementFromPoint(20, y)!.closest('p')!.querySelector('button')!;

  const aimed = buttonAt(100);
  await userEvent.hover(aimed);
  // The press may come at any time, so the rows go on moving until it has come.
  void (async () => {
    for (; isMoving; await nextFrame()) move(list, late);
  })();
  await expect.poll(() => aimed.matches(':hover')).toBe(false);
  // A finger presses something else without moving there first.
  const touch = new PointerEvent('pointerdown', {
    pointerType: 'touch',
    clientX: 20,
    clientY: 250,
    bubbles: true,
    cancelable: true,
  });
  buttonAt(250).dispatchEvent(touch);
  expect(touch.defaultPrevented).toBe(false);
  await press();
  isMoving = false;
  await nextFrame();
  expect(pressed).toEqual([]);
  expect(document.activeElement).toBe(document.body);

  // After the pointer was moved to something else, a press has its normal effect.
  const next = buttonAt(200);
  await userEvent.hover(next);
  await press();
  expect(pressed).toEqual([next.textContent]);
});
