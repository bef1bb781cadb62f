/*
 * Tests undo and redo from the Edit Menu in a real browser, with a fake bridge that sends the
 * menu's choices. The cases cover an editor with its own history, a plain text box, and a page
 * whose focus lies in a dialog.
 */
import { outlineOf } from '@velmora/test-kit/editor/body-outline';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { keepUndoInBox } from '@velmora/core/web/keyboard/keep-undo-in-box';
import { registerLayer } from '@velmora/core/web/keyboard/page-keys';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { followEditSteps } from './follow-edit-steps';

/**
 * Starts both listeners as the page would have them, and stops them after the test. The returned
 * function acts as a click in the Edit Menu.
 */
function openMenu() {
  const { desktop, tell } = createFakeDesktopBridge();
  onTestFinished(followEditSteps(desktop.titleBarMenus));
  onTestFinished(keepUndoInBox(document));
  return (step: 'undo' | 'redo') => tell('titleBarMenus', 'onPageAction', step);
}

test('the Edit Menu undoes and redoes what an editor did by itself', async () => {
  const choose = openMenu();
  const { editor } = await drawWithColleague('<p>一二</p>');
  // Position 2 lies between the two characters, so Enter splits the paragraph there.
  editor.commands.setTextSelection(2);
  await userEvent.keyboard('{Enter}');
  expect(outlineOf(editor)).toEqual(['一', '二']);
  choose('undo');
  expect(outlineOf(editor)).toEqual(['一二']);
  choose('redo');
  expect(outlineOf(editor)).toEqual(['一', '二']);
});

test('the Edit Menu undoes and redoes what was typed in a plain text box', async () => {
  const choose = openMenu();
  const box = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => box.remove());
  await userEvent.type(box, 'a');
  choose('undo');
  expect(box.value).toBe('');
  choose('redo');
  expect(box.value).toBe('a');
});

test('the Edit Menu changes no text behind a dialog', async () => {
  const choose = openMenu();
  const box = document.body.appendChild(document.createElement('input'));
  const button = document.body.appendChild(document.createElement('button'));
  // Makes the button count as an open layer above the page, with the text box behind it.
  const closeDialog = registerLayer(() => button);
  onTestFinished(() => {
    closeDialog();
    box.remove();
    button.remove();
  });
  const heard = vi.fn();
  await userEvent.type(box, 'a');
  // Added after the typing, so only an `input` event caused by the undo would be heard.
  box.addEventListener('input', heard);
  // The step goes to the focused element, here the button, and must not reach the box from there.
  button.focus();
  choose('undo');
  expect(box.value).toBe('a');
  expect(heard).not.toHaveBeenCalled();
});
