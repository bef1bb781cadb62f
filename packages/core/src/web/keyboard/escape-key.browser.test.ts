/*
 * Checks which of two window listeners acts on an Escape: the small box in the capture phase, or
 * the dialog under it in the bubble phase. Both write to `closed`, so its order shows what closed.
 */
import { compose } from '@velmora/test-kit/input-method';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { escapeCapture } from './escape-key';
import { isImeKey } from './ime-key';

const stops: (() => void)[] = [];
let closed: string[] = [];

afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  closed = [];
  document.body.innerHTML = '';
});

function listen(work: (event: KeyboardEvent) => void, capture: boolean): void {
  window.addEventListener('keydown', work, capture);
  // The capture flag must be the same as when adding, otherwise the listener stays for the next
  // test.
  stops.push(() => window.removeEventListener('keydown', work, capture));
}

/** A dialog that closes on Escape, and a small box on top of it. */
function openDialogWithBox(isActive?: () => boolean): void {
  listen((event) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !isImeKey(event)) closed.push('dialog');
  }, false);
  listen((event) => escapeCapture(event, () => closed.push('box'), isActive), true);
}

test('Escape closes only the small box, and if it is inactive, the dialog', async () => {
  let active = true;
  openDialogWithBox(() => active);
  await userEvent.keyboard('a{Escape}');
  expect(closed).toEqual(['box']);
  active = false;
  await userEvent.keyboard('{Escape}');
  expect(closed).toEqual(['box', 'dialog']);
});

test('an Escape that belongs to an input method closes neither the box nor the dialog, and still reaches the input method', async () => {
  document.body.innerHTML = '<input>';
  const field = document.querySelector('input')!;
  openDialogWithBox();
  // This event has the key code 229 but is not composing, so only the code marks it as a key of
  // the input method.
  const bare = new KeyboardEvent('keydown', { key: 'Escape', keyCode: 229, bubbles: true, cancelable: true });
  field.dispatchEvent(bare);
  expect(bare.defaultPrevented).toBe(false);

  await userEvent.click(field);
  const seen: boolean[] = [];
  // Stopping propagation does not silence other listeners on the same target, so this one still
  // sees the Escape and shows that it came during the composition.
  listen((event) => seen.push(event.isComposing), true);
  await compose('ㄋㄧ');
  await userEvent.keyboard('{Escape}');
  expect(seen).toEqual([true]);
  expect(closed).toEqual([]);
});
