/*
 * Checks that Ctrl+Z in a dialog leaves alone what was typed behind it, although the browser keeps
 * one list of changes for the page. The test types behind first, then opens a layer and undoes
 * from a button, from a box inside and from the box behind.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keepUndoInFront } from './keep-undo-in-front';
import { openLayer } from './page-keys';

test('undo in a dialog never changes the text behind it', async () => {
  const root = document.body.appendChild(document.createElement('main'));
  root.innerHTML = '<textarea></textarea><section><button>取消</button><input></section>';
  const [behind, dialog, button, inside] = ['textarea', 'section', 'button', 'input'].map((selector) =>
    root.querySelector<HTMLInputElement>(selector)!,
  ) as [HTMLInputElement, HTMLElement, HTMLElement, HTMLInputElement];
  const stop = keepUndoInFront(document);
  onTestFinished(() => {
    stop();
    root.remove();
  });
  const undo = () => userEvent.keyboard('{Control>}z{/Control}');

  await userEvent.type(behind, '明天');
  const close = openLayer(() => dialog);
  button.focus();
  await undo();
  expect([behind.value, document.activeElement]).toEqual(['明天', button]);
  await userEvent.type(inside, 'a');
  await undo();
  // The first undo has used up the `a`. This one would reach 明天, and is cancelled.
  await undo();
  expect([behind.value, inside.value]).toEqual(['明天', '']);

  // A covered box that has the focus itself may still undo, so one letter goes even while the
  // layer is open.
  behind.focus();
  await undo();
  expect(behind.value).toBe('明');
  button.focus();
  close();
  await undo();
  expect(behind.value).toBe('');
});
