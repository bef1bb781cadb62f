/*
 * Checks where the focus of a keyboard user goes after its element was removed, disabled or
 * covered by a dialog. The code under test notes the element when it loses the focus, waits two
 * frames, and then looks for a place, so the expectations poll or let frames and time pass. It
 * acts only if the last thing the person did was a key press, which is why the buttons are pressed
 * with a real Enter and not with `click()`. Dialogs are appended to the body, because only those
 * outside `root` count as open.
 */
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { focusIsHeld } from './focus-is-held';
import { restoreLostFocus } from './restore-lost-focus';

let root: HTMLElement;
let stop: () => void;

beforeEach(() => {
  root = document.createElement('main');
  root.innerHTML = `<ul><li><button>一</button></li><li>二</li></ul>
    <div id="question"><button>同意</button></div><button id="send">送出</button>`;
  document.body.append(root);
  stop = restoreLostFocus(root);
});
afterEach(() => {
  stop();
  root.remove();
});

const buttonOf = (words: string) =>
  [...root.querySelectorAll('button')].find((b) => b.textContent === words)!;
const focused = () => expect.poll(() => document.activeElement);

/** Presses the button with the keyboard. */
async function press(words: string, pressed: (button: HTMLButtonElement) => void): Promise<void> {
  const button = buttonOf(words);
  // The listener goes after one click, because some tests press the same button several times with
  // different effects.
  button.addEventListener('click', () => pressed(button), { once: true });
  button.focus();
  await userEvent.keyboard('{Enter}');
}

test('if a button is removed when it is pressed, the focus moves to the next row, or else to the element around it', async () => {
  await press('一', (button) => button.closest('li')!.remove());
  // The path from the button is button, `li`, `ul`, `root`. The `ul` is the first still shown, and
  // the next sibling noted for the removed `li` is the row 二, now the first `li` in the list.
  await focused().toBe(root.querySelector('li'));
  // Other code may still move the focus to a better place.
  expect(focusIsHeld()).toBe(false);

  // A card that was moved is a new element with the same key.
  buttonOf('送出').dataset.focusKey = 'send';
  await press('送出', (button) => {
    const moved = button.cloneNode(true);
    button.remove();
    root.append(moved);
  });
  await focused().toBe(buttonOf('送出'));

  await press('同意', (button) => button.replaceWith('已同意'));
  // The removed button had no next sibling, so no row follows, and the focus goes to the nearest
  // remaining element around it.
  await focused().toBe(root.querySelector('#question'));
  await userEvent.tab();
  await focused().toBe(buttonOf('送出'));
  // A plain `li` or `div` can have the focus only with a `tabindex`, and none may stay behind.
  expect(root.querySelector('[tabindex]')).toBeNull();
});

test('a button that is disabled during its request gets the focus back, or if it stays disabled, the element around it', async () => {
  await press('送出', (button) => (button.disabled = true));
  await focused().toBe(document.body);
  // The button is looked at every 100 ms. Enabled before 1000 ms have passed, it gets the focus
  // itself.
  buttonOf('送出').disabled = false;
  await focused().toBe(buttonOf('送出'));

  // If the person clicks elsewhere meanwhile, the focus is not moved, even after a change to another window.
  await press('送出', (button) => (button.disabled = true));
  await focused().toBe(document.body);
  await userEvent.click(root.querySelector('li')!);
  // One interval passes, so that a look takes place while the click is the last act, and the lost
  // button is forgotten.
  await passTime(100);
  buttonOf('送出').disabled = false;
  // Now a key is the last act again and the window event starts a new look, so only the forgotten
  // button keeps the focus from moving.
  await userEvent.keyboard('{Shift}');
  window.dispatchEvent(new Event('focus'));
  await nextFrames();
  expect(document.activeElement).toBe(document.body);

  await press('同意', (button) => (button.disabled = true));
  await focused().toBe(document.body);
  await passTimeUntil(() => document.activeElement !== document.body);
  expect(document.activeElement).toBe(root.querySelector('#question'));

  await press('送出', (button) => (button.disabled = true));
  await focused().toBe(document.body);
  // The button goes while it is still being waited for. With no row beside it, only `root` is left
  // to take the focus.
  buttonOf('送出').remove();
  await focused().toBe(root);
});

test('a dialog returns the focus when it closes, and keeps it while its fields are disabled', async () => {
  const dialog = document.createElement('div');
  dialog.role = 'dialog';
  dialog.innerHTML = '<form><input></form><button></button>';
  const [fields, box] = [dialog.querySelector('form')!, dialog.querySelector('input')!];
  const save = dialog.querySelector('button')!;
  await press('送出', () => {
    document.body.append(dialog);
    box.focus();
  });
  await focused().toBe(box);
  // An inert box counts as not shown, so the dialog itself takes the focus.
  fields.inert = true;
  await focused().toBe(dialog);
  expect(focusIsHeld()).toBe(false);
  fields.inert = false;
  save.focus();
  save.disabled = true;
  await focused().toBe(dialog);
  save.disabled = false;
  await focused().toBe(save);

  // A question over the dialog closes, and its answer has disabled the dialog's button.
  const question = dialog.cloneNode(true) as HTMLElement;
  document.body.append(question);
  question.querySelector('input')!.focus();
  save.disabled = true;
  // The question is no longer among the open dialogs, so the last one still open is used. The
  // focus cannot go back to 送出 while that one is open.
  question.remove();
  await focused().toBe(dialog);
  dialog.remove();
  await focused().toBe(buttonOf('送出'));

  // The button is removed when it is pressed, and the dialog opens afterwards. When it closes, the focus returns to the
  // same place.
  await press('同意', (button) => button.remove());
  await focused().toBe(root.querySelector('#question'));
  document.body.append(dialog);
  box.focus();
  dialog.remove();
  await focused().toBe(root.querySelector('#question'));

  // After the person has left a control, the focus does not return to it when something else closes.
  buttonOf('送出').focus();
  buttonOf('送出').blur();
  // The button is still shown and enabled but nothing has the focus, so the look after two frames
  // takes it that the person left, and forgets the button.
  await nextFrames();
  document.body.append(dialog);
  box.focus();
  dialog.remove();
  await nextFrames();
  expect(document.activeElement).toBe(document.body);
});

test('if another app is open when a dialog closes, the focus is in its page, and not on the link of the previous app', async () => {
  const { href } = location;
  onTestFinished(() => history.replaceState(null, '', href));
  const link = document.createElement('a');
  link.href = '/document';
  const app = document.createElement('main');
  root.append(link, app);
  const dialog = document.createElement('div');
  dialog.role = 'dialog';
  dialog.innerHTML = '<input>';

  // The address counts at the moment the link loses the focus. Its first part is then `document`,
  // and `dataset` when the dialog closes, so the two differ and the inner `main` is chosen.
  history.replaceState(null, '', '/document');
  link.focus();
  document.body.append(dialog);
  dialog.querySelector('input')!.focus();
  history.replaceState(null, '', '/dataset');
  // Without a key as the last act, the focus would not be moved at all.
  await userEvent.keyboard('a');
  dialog.remove();
  await focused().toBe(app);
});

test('if a box in a dialog is replaced when the person leaves it, the focus still gets to the next box', async () => {
  const dialog = document.createElement('div');
  dialog.role = 'dialog';
  dialog.tabIndex = -1;
  dialog.innerHTML = '<input id="to" /><input id="subject" />';
  document.body.append(dialog);
  const [to, subject] = dialog.querySelectorAll('input');
  // Radix gives the dialog the focus as soon as the focused element was removed from it.
  const trap = new MutationObserver(() => document.activeElement === document.body && dialog.focus());
  trap.observe(dialog, { childList: true });
  // Leaving `to` removes it before `subject` has the focus, so the trap gives the focus to the
  // dialog. The blur event still names `subject` as its destination, and the focus is sent on to
  // there.
  to!.addEventListener('blur', () => to!.replaceWith(document.createElement('input')));

  to!.focus();
  await userEvent.tab();
  await userEvent.keyboard('訂單');
  expect(subject!.value).toBe('訂單');
  dialog.remove();
});
