/*
 * Checks when a late result is used at once and when it is only offered in a toast. `pressMake`
 * clicks a button, keeps the `Press` taken in its click handler, and installs a handler in
 * `lateResults` that records toasts and addresses. Each case then acts as the person might, and
 * `answer` delivers the result, so `told` and `toasts` show which way it went.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Toast } from '../../workspace/toast';
import { lateResults } from '../../workspace/late-result';
import { atPress, recordOtherAction, type Press } from './at-press';
import { ignoreMisaimedPresses } from './ignore-misaimed-presses';

/** Clicks a button that starts something slow. `answer` delivers the result, and `told` lists what was done with it. */
async function pressMake() {
  const told: string[] = [];
  const toasts: Toast[] = [];
  lateResults.handler = {
    showToast: (toast) => toasts.push(toast),
    openAddress: (to) => told.push(`move ${to}`),
  };
  document.body.innerHTML = `
    <button id="make"><b>Make</b></button><input aria-label="words" /><button id="other">Other</button>
    <p>Nothing to press</p>`;
  onTestFinished(() => document.body.replaceChildren());
  let press!: Press;
  // Only the first click takes a `Press`. If a repeated click took a new one, it would start from
  // the present count of turns and hide that the person had done something else.
  document.querySelector('#make')!.addEventListener('click', () => (press ??= atPress()));
  await page.getByText('Make').click();
  const answer = (to?: string) => press.ifStillWaiting(() => told.push('done'), { title: 'Made', to });
  return { answer, told, toasts };
}

const words = () => page.getByLabelText('words');

test.each([
  ['waits', async () => {}],
  [
    'presses the same button again, with the mouse and the keyboard',
    async () => {
      await page.getByText('Make').dblClick();
      await userEvent.keyboard('{Enter} {Shift>}{/Shift}');
    },
  ],
  [
    'presses Tab, scrolls, copies a text and clicks beside all controls',
    async () => {
      await userEvent.keyboard('{Tab}{PageDown}{ArrowDown}{Control>}c{/Control}');
      // The paragraph is inside no control, so `press` falls back to the last subject and counts
      // no turn.
      await page.getByText('Nothing to press').click();
    },
  ],
  ['types letters while the button has the focus', () => userEvent.keyboard('memo')],
  [
    'holds the key down for longer than the button has the focus',
    async () => {
      const [make, other] = document.querySelectorAll('button');
      make!.addEventListener('keydown', () => other!.focus());
      // The first keydown moves the focus, so the repeated ones arrive at the other button.
      // Without the check of `event.repeat`, they would count as a press of something else.
      await userEvent.keyboard('{Enter>3/}');
    },
  ],
])('the result of a click is used if the person %s', async (_name, act) => {
  const { answer, told, toasts } = await pressMake();
  await act();
  answer('/made');
  expect([told, toasts]).toEqual([['done'], []]);
});

test('after a double click, the person still counts as waiting, even if the first click closes the menu', async () => {
  onTestFinished(ignoreMisaimedPresses(window));
  document.body.innerHTML = `
    <button style="position: fixed; inset: 0">Page</button>
    <div role="menuitem" style="position: fixed; inset: 0">Copy</div>`;
  onTestFinished(() => document.body.replaceChildren());
  const pressed: string[] = [];
  document.body.addEventListener('pointerdown', ({ target }) =>
    pressed.push((target as Element).textContent),
  );
  let press!: Press;
  document.querySelector('div')!.addEventListener('click', ({ currentTarget }) => {
    press = atPress();
    (currentTarget as Element).remove();
  });

  await page.getByRole('menuitem').dblClick();
  // The second press lands on the button that the menu item had covered. It is held back before it
  // reaches the body, so it counts as no turn.
  expect([pressed, press.isStillWaiting()]).toEqual([['Copy'], true]);
  await page.getByText('Page').click();
  expect(press.isStillWaiting()).toBe(false);
});

test.each([
  ['presses something else', () => page.getByText('Other').click()],
  ['types', () => userEvent.type(words(), 'a')],
  ['enters text without keys, such as by dictation', () => words().fill('a')],
  ['cancels with a key', () => userEvent.keyboard('{Escape}')],
  ['goes back', async () => void window.dispatchEvent(new PopStateEvent('popstate'))],
  ['opens another screen from a menu of the system', async () => recordOtherAction()],
])('if the person %s, the result is only offered', async (_name, act) => {
  const { answer, told, toasts } = await pressMake();
  await act();
  answer('/made');
  answer();
  expect([told, toasts.map(({ title }) => title)]).toEqual([[], ['Made', 'Made']]);
  for (const { action } of toasts) action!.run();
  // The offer with an address moves there, and the one without an address runs the act itself.
  expect(told).toEqual(['move /made', 'done']);
});
