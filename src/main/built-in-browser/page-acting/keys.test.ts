/*
 * Parses key combinations, presses them against a fake driver and compares the key-down events
 * that it records with the expected ones.
 */
import { expect, test } from 'vitest';
import type { PageDriver } from '../tab-page/page-driver';
import { keysOf, press, selectAll } from './keys';

function recordingDriver() {
  const keyDowns: object[] = [];
  const send = async (method: string, params: { type?: string }) => {
    // Keeps both `keyDown` and `rawKeyDown`, so one press leaves one entry, and its release is
    // dropped.
    if (method === 'Input.dispatchKeyEvent' && params.type !== 'keyUp') keyDowns.push(params);
    return {};
  };
  return { keyDowns, driver: { send } as unknown as PageDriver };
}

// Ctrl and Alt combine to 2 | 1 = 3, and Ctrl suppresses the text, hence `rawKeyDown`. F5 has the
// code 111 + 5 = 116.
test.each([
  [
    'shift+a',
    { type: 'keyDown', modifiers: 8, key: 'A', code: 'KeyA', windowsVirtualKeyCode: 65, text: 'A' },
  ],
  [
    'Ctrl + alt + 1',
    { type: 'rawKeyDown', modifiers: 3, key: '1', code: 'Digit1', windowsVirtualKeyCode: 49 },
  ],
  ['f5', { type: 'rawKeyDown', modifiers: 0, key: 'F5', code: 'F5', windowsVirtualKeyCode: 116 }],
])('presses %s', async (text, event) => {
  const { driver, keyDowns } = recordingDriver();
  const { key, modifiers } = keysOf(text)!;
  await press(driver, key, modifiers);
  expect(keyDowns).toEqual([event]);
});

// "ctrl+" leaves an empty key name, and "constructor" would be found if inherited properties
// counted.
test.each(['ctrl+', 'hyper+a', 'f13', 'ab', 'constructor', 'constructor+a'])(
  '"%s" is not a valid key combination',
  (text) => {
    expect(keysOf(text)).toBeNull();
  },
);

test('on macOS everything is selected with Meta+A, which carries its editing command', async () => {
  const { driver, keyDowns } = recordingDriver();
  await selectAll(driver, 'darwin');
  expect(keyDowns).toMatchObject([{ key: 'a', modifiers: 4, commands: ['selectAll'] }]);
});
