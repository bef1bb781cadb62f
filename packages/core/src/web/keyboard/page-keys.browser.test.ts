/*
 * Presses keys while layers and menus open and close, and reads from the shared list `heard` which
 * listeners were reached. The registered layers and menus are kept by the module, not by the
 * page's elements, so a layer that is not shut would still cover the listeners in the later steps.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { listenToPageKeys, registerLayer, registerMenu, type ElementGetter } from './page-keys';

test('keys and pasted text reach only the topmost layer, whichever element has the focus', async () => {
  const root = document.body.appendChild(document.createElement('main'));
  root.innerHTML = `<div id="canvas"></div><div id="first"><pre></pre></div><div id="question"></div>
    <p data-radix-popper-content-wrapper></p><ul><li>複製</li></ul>`;
  const part = (selector: string) => root.querySelector<HTMLElement>(selector)!;

  const heard: string[] = [];
  const listen = (name: string, within?: ElementGetter | 'everywhere') =>
    listenToPageKeys('keydown', ({ key }) => heard.push(`${name} ${key}`), { within });
  const stops = [
    listen('canvas'),
    listen('code', () => part('pre')),
    listen('drag', 'everywhere'),
    listenToPageKeys('paste', () => heard.push('canvas paste')),
  ];
  onTestFinished(() => {
    for (const stop of stops) stop();
    root.remove();
  });
  const press = async (key: string) => {
    heard.length = 0;
    await userEvent.keyboard(key);
    // Dispatched on the window, the paste has no text box as its target. Only keyboard events
    // count as typed, so it is heard even while an input has the focus.
    window.dispatchEvent(new ClipboardEvent('paste'));
    return heard.join(', ');
  };

  expect(await press('x')).toBe('canvas x, code x, drag x, canvas paste');
  const shutMenu = registerMenu(part('ul'))!;
  expect(await press('x')).toBe('drag x');
  // The menu handles Escape itself and prevents its default action.
  expect(await press('{Escape}')).toBe('canvas Escape, code Escape, drag Escape');
  // The menu stays registered here. The state alone makes it count as closed.
  part('ul').dataset.state = 'closed';
  expect(await press('x')).toBe('canvas x, code x, drag x, canvas paste');
  delete part('ul').dataset.state;
  shutMenu();

  // A typed character is only meant for its text box, but a shortcut is not.
  part('#canvas').innerHTML = '<input>';
  part('input').focus();
  expect(await press('x')).toBe('drag x, canvas paste');
  // Control itself is heard as a key too, so the result holds more than this one entry.
  expect(await press('{Control>}b{/Control}')).toContain('canvas b');
  part('input').blur();

  const shutFirst = registerLayer(() => part('#first'));
  // The `p` is outside `#first`, but it matches the popover selector and so counts as part of the
  // topmost layer.
  const stopList = listen('list in a popover', () => part('p'));
  expect(await press('x')).toBe('code x, drag x, list in a popover x');
  stopList();
  const shutQuestion = registerLayer(() => part('#question'));
  expect(await press('x')).toBe('drag x');
  // This shuts the lower of two layers, so the question must stay on top.
  shutFirst();
  expect(await press('x')).toBe('drag x');
  // In a smaller window, a panel of the page may begin to cover the page while the question is open.
  const shutPanel = registerLayer(() => part('#first'), true);
  expect(await press('x')).toBe('drag x');
  shutPanel();
  shutQuestion();
  expect(await press('x')).toBe('canvas x, code x, drag x, canvas paste');
});
