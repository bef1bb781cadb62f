/*
 * Renders the find bar in a browser over a fake desktop bridge. What the bar asks for is read from
 * the bridge's recorded calls, and results and openings are sent to it with `tell`, so each test
 * decides when a response arrives.
 */
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FindBar } from './find-bar';
import { followColourPreference } from './follow-colour-preference';

async function openBar() {
  const bridge = createFakeDesktopBridge();
  const screen = await render(<FindBar bar={bridge.desktop.findBar} />);
  return {
    ...bridge,
    screen,
    box: screen.getByRole('textbox', { name: '尋找' }),
    count: () => screen.container.querySelector('[data-test=find-bar-count]')!.textContent,
    // Joins text and direction, so a search for `a` reads `a next`, and one for empty text reads `
    // next`.
    searches: () => bridge.calls('findBar', 'search').map((each) => each.join(' ')),
  };
}

test('each change starts a new search, and its count waits for its own response', async () => {
  const { tell, box, count, searches } = await openBar();
  await expect.element(box).toHaveFocus();
  await userEvent.keyboard('a');
  tell('findBar', 'onResult', { active: 1, matches: 12 });
  await expect.poll(count).toBe('1/12');
  await userEvent.keyboard('b');
  await expect.poll(count).toBe('');
  tell('findBar', 'onResult', { active: 0, matches: 0 });
  await expect.poll(count).toBe('0/0');
  // The first Backspace leaves `a` and the second leaves nothing. Both are searched, the empty
  // text too.
  await userEvent.keyboard('{Backspace}{Backspace}');
  await expect.poll(count).toBe('');
  // Neither stage of the composition is searched. Only its end adds a search, the single `出 next`.
  await compose('ㄔㄨ');
  await compose('出');
  await endComposing('出');
  await expect.element(box).toHaveValue('出');
  expect(searches()).toEqual(['a next', 'ab next', 'a next', ' next', '出 next']);
});

test('goes to the next and the previous match by key and by button, and keeps the count meanwhile', async () => {
  const { tell, screen, count, searches, calls } = await openBar();
  await userEvent.keyboard('a');
  tell('findBar', 'onResult', { active: 2, matches: 5 });
  await userEvent.keyboard('{Enter}{Shift>}{Enter}{/Shift}');
  await screen.getByRole('button', { name: '下一個' }).click();
  await screen.getByRole('button', { name: '上一個' }).click();
  // The first search came from typing `a`, so it is cut off. Moving between matches does not clear
  // the result, so the count stays.
  expect(searches().slice(1)).toEqual(['a next', 'a previous', 'a next', 'a previous']);
  await expect.poll(count).toBe('2/5');

  // The buttons took the focus, and Escape is handled by the text box only.
  await screen.getByRole('textbox', { name: '尋找' }).click();
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('button', { name: '關閉' }).click();
  expect(calls('findBar', 'close')).toHaveLength(2);
});

test.each(['Enter', 'Escape'])('the %s that ends a composition is left to the input method', async (key) => {
  const { box, searches, calls } = await openBar();
  // It must be cancelable, because otherwise `defaultPrevented` would stay false whatever the bar
  // did.
  const press = new KeyboardEvent('keydown', { key, isComposing: true, bubbles: true, cancelable: true });
  (await box.findElement()).dispatchEvent(press);
  expect(press.defaultPrevented).toBe(false);
  expect([searches(), calls('findBar', 'close')]).toEqual([[], []]);
});

test('when it is opened again, it selects its text and searches it again', async () => {
  const { tell, box, count, searches, screen, listeners } = await openBar();
  // With an empty box, opening has nothing to search again.
  tell('findBar', 'onOpened');
  expect(searches()).toEqual([]);
  await userEvent.keyboard('出貨');
  tell('findBar', 'onResult', { active: 1, matches: 3 });
  await expect.poll(count).toBe('1/3');
  const input = (await box.findElement()) as HTMLInputElement;
  // Takes the focus away, so that the check below proves that opening brings it back.
  input.blur();
  tell('findBar', 'onOpened');
  await expect.element(box).toHaveFocus();
  expect(input.value.slice(input.selectionStart!, input.selectionEnd!)).toBe('出貨');
  await expect.poll(count).toBe('');
  expect(searches().at(-1)).toBe('出貨 next');
  await screen.unmount();
  // Neither number can be negative, so a sum of 0 means that both listeners were removed.
  expect(listeners('findBar', 'onOpened') + listeners('findBar', 'onResult')).toBe(0);
});

test('the page is dark exactly while the browser prefers dark', () => {
  const root = document.createElement('html');
  // A real media query's `matches` cannot be set, so a plain event target with that property
  // stands in for it.
  const preference = Object.assign(new EventTarget(), { matches: true });
  followColourPreference(preference as unknown as MediaQueryList, root);
  expect(root.classList.contains('dark')).toBe(true);
  preference.matches = false;
  preference.dispatchEvent(new Event('change'));
  expect(root.classList.contains('dark')).toBe(false);
});
