/*
 * Checks in a real browser where the focus goes after the element that had it is hidden, disabled
 * or removed. Each test gets a fresh `main` with `keepLostFocus` listening on it, and presses its
 * buttons by key, because the focus is only moved when a key was the last input. Results are
 * polled, since nothing happens before two frames have passed.
 */
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { focusIsHeld } from './focus-is-held';
import { keepLostFocus } from './keep-lost-focus';

let root: HTMLElement;
let stop: () => void;

beforeEach(() => {
  root = document.createElement('main');
  root.innerHTML = `<div id="question"><button>同意</button></div><button id="send">送出</button>`;
  document.body.append(root);
  stop = keepLostFocus(root);
});
afterEach(() => {
  stop();
  root.remove();
});

const buttonOf = (words: string) =>
  [...root.querySelectorAll('button')].find((b) => b.textContent === words)!;
const focused = () => expect.poll(() => document.activeElement);

/** Presses the button with a key, as a person would. */
async function press(words: string, pressed: (button: HTMLButtonElement) => void): Promise<void> {
  const button = buttonOf(words);
  button.addEventListener('click', () => pressed(button), { once: true });
  button.focus();
  await userEvent.keyboard('{Enter}');
}

test('a control that is hidden leaves the focus on what is around it', async () => {
  await press('同意', (button) => (button.hidden = true));
  await focused().toBe(root.querySelector('#question'));
  // Whoever knows a better place may still take the focus.
  expect(focusIsHeld()).toBe(false);
  await userEvent.tab();
  await focused().toBe(buttonOf('送出'));
  // The place held the focus for a while only, so no `tabindex` may remain once Tab has moved on.
  expect(root.querySelector('[tabindex]')).toBeNull();
});

test('a button that is off during its request gets the focus back, or leaves it around when it stays off', async () => {
  await press('送出', (button) => (button.disabled = true));
  await focused().toBe(document.body);
  buttonOf('送出').disabled = false;
  await focused().toBe(buttonOf('送出'));

  await press('同意', (button) => (button.disabled = true));
  await focused().toBe(document.body);
  // The button is looked at every 100 ms, and the look at 1000 ms gives up on it and moves the
  // focus to `#question`.
  await passTimeUntil(() => document.activeElement !== document.body);
  expect(document.activeElement).toBe(root.querySelector('#question'));
});

test('a dialog that closes without giving the focus back gives it to what had it before', async () => {
  const close = document.createElement('button');
  await press('送出', () => {
    document.body.append(close);
    close.focus();
  });
  await focused().toBe(close);
  // `close` stands outside the root, so 送出 is still remembered as the last place inside it.
  close.remove();
  await focused().toBe(buttonOf('送出'));
});
