import type { PageDriver } from '../tab-page/page-driver';

export interface Key {
  /** The key's value as the DOM names it. */
  readonly key: string;
  /** The physical key. */
  readonly code: string;
  /** The Windows virtual key code. */
  readonly keyCode: number;
  /** The character that the key types, if any. */
  readonly text?: string;
}

export interface KeyCombination {
  readonly key: Key;
  readonly modifiers: number;
}

const [ALT, CTRL, META, SHIFT] = [1, 2, 4, 8];

export const MODIFIER_BITS = {
  alt: ALT,
  option: ALT,
  ctrl: CTRL,
  control: CTRL,
  meta: META,
  cmd: META,
  command: META,
  shift: SHIFT,
};

const named = (key: string, keyCode: number): Key => ({ key, code: key, keyCode });

export const NAMED_KEYS = {
  backspace: named('Backspace', 8),
  tab: named('Tab', 9),
  enter: { ...named('Enter', 13), text: '\r' },
  escape: named('Escape', 27),
  space: { key: ' ', code: 'Space', keyCode: 32, text: ' ' },
  pageup: named('PageUp', 33),
  pagedown: named('PageDown', 34),
  end: named('End', 35),
  home: named('Home', 36),
  arrowleft: named('ArrowLeft', 37),
  arrowup: named('ArrowUp', 38),
  arrowright: named('ArrowRight', 39),
  arrowdown: named('ArrowDown', 40),
  delete: named('Delete', 46),
} satisfies Record<string, Key>;

/** Looks only at own properties, because the name comes from the agent and may be "constructor". */
const lookUp = <Value>(table: Record<string, Value>, name: string) =>
  Object.hasOwn(table, name.toLowerCase()) ? table[name.toLowerCase()] : undefined;

export function keyOf(name: string): Key | null {
  const known = lookUp<Key>(NAMED_KEYS, name);
  if (known) return known;
  const upper = name.toUpperCase();
  if (/^[a-z]$/i.test(name))
    return { key: name, code: `Key${upper}`, keyCode: upper.charCodeAt(0), text: name };
  if (/^\d$/.test(name)) return { key: name, code: `Digit${name}`, keyCode: name.charCodeAt(0), text: name };
  if (/^f([1-9]|1[0-2])$/i.test(name)) return named(upper, 111 + Number(name.slice(1)));
  return null;
}

/** Reads a combination such as "ctrl+a", "shift+Tab" or "Enter". */
export function keysOf(combination: string): KeyCombination | null {
  const names = combination.split('+').map((name) => name.trim());
  const key = keyOf(names.pop() ?? '');
  let modifiers = 0;
  for (const name of names) {
    const bit = lookUp(MODIFIER_BITS, name);
    if (bit === undefined) return null;
    modifiers |= bit;
  }
  return key && { key, modifiers };
}

/** The character that the combination types, if any. */
const typedBy = ({ key, modifiers }: KeyCombination) => (modifiers & (CTRL | META) ? undefined : key.text);

/** Whether the combination types something into a one-line field. Enter does not. */
export const typesText = (combination: KeyCombination) =>
  combination.key !== NAMED_KEYS.enter && typedBy(combination) !== undefined;

/** Presses a key and lets it go. `commands` are editing commands for Chrome to run with the key. */
export async function press(
  driver: Pick<PageDriver, 'send'>,
  pressed: Key,
  modifiers = 0,
  commands?: string[],
): Promise<void> {
  const { key, code, keyCode } = pressed;
  const shifted = (modifiers & SHIFT) !== 0;
  const typed = typedBy({ key: pressed, modifiers });
  const event = {
    modifiers,
    key: shifted && /^[a-z]$/.test(key) ? key.toUpperCase() : key,
    code,
    windowsVirtualKeyCode: keyCode,
  };
  await driver.send('Input.dispatchKeyEvent', {
    type: typed ? 'keyDown' : 'rawKeyDown',
    ...event,
    ...(typed && { text: shifted ? typed.toUpperCase() : typed }),
    ...(commands && { commands }),
  });
  await driver.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
}

export function selectAll(driver: Pick<PageDriver, 'send'>, platform: string): Promise<void> {
  const a = keyOf('a')!;
  // Chrome on macOS runs no editing shortcut for a key that did not come from the keyboard.
  return platform === 'darwin'
    ? press(driver, a, MODIFIER_BITS.meta, ['selectAll'])
    : press(driver, a, MODIFIER_BITS.ctrl);
}

/** Moves the caret to the end of the focused field or editor. */
export const moveToEnd = (driver: Pick<PageDriver, 'send'>, platform: string): Promise<void> =>
  platform === 'darwin'
    ? press(driver, NAMED_KEYS.arrowdown, MODIFIER_BITS.meta, ['moveToEndOfDocument'])
    : press(driver, NAMED_KEYS.end, MODIFIER_BITS.ctrl);
