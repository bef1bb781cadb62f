/*
 * Checks that canvasShortcutOf turns a key press into the right action, or into null if the press
 * means nothing to the canvas.
 */
import { expect, it } from 'vitest';
import { canvasShortcutOf } from './canvas-shortcut';

/**
 * Each row is spread over this press and names only what differs. There is no key here, so a row
 * must give one.
 */
const PRESS = { code: '', ctrlKey: false, metaKey: false, shiftKey: false, altKey: false };

it.each([
  ['Ctrl+Z with Caps Lock', { key: 'Z', ctrlKey: true }, 'undo'],
  ['Cmd+Shift+Z', { key: 'z', metaKey: true, shiftKey: true }, 'redo'],
  ['Ctrl+Delete', { key: 'Delete', ctrlKey: true }, null],
  ['Shift+Alt+T', { key: 'T', shiftKey: true, altKey: true }, 'tidy'],
  ['Shift+Option+T on a Mac', { key: 'ˇ', code: 'KeyT', shiftKey: true, altKey: true }, 'tidy'],
  ['Alt+T', { key: 't', code: 'KeyT', altKey: true }, null],
])('%s', (_keys, press, shortcut) => expect(canvasShortcutOf({ ...PRESS, ...press })).toBe(shortcut));
