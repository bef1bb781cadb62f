export type EditorShortcut = 'undo' | 'redo' | 'remove';

export type ShortcutKey = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

export function editorShortcutOf(
  { key, ctrlKey, metaKey, shiftKey }: ShortcutKey,
  isMac: boolean,
): EditorShortcut | null {
  const letter = key.toLowerCase();
  if (isMac ? metaKey : ctrlKey) {
    if (letter === 'z') return shiftKey ? 'redo' : 'undo';
    if (letter === 'y' && !isMac) return 'redo';
  }
  return key === 'Delete' || key === 'Backspace' ? 'remove' : null;
}

const NOT_TYPED_IN = ['range', 'checkbox', 'radio', 'button', 'color', 'file', 'submit', 'reset'];

/**
 * Elements in which a key types text instead of being a shortcut. Sliders and buttons are not among them: they keep the
 * focus after they were used, and the shortcuts must still work.
 */
export const TEXT_INPUT_SELECTOR = [
  `input${NOT_TYPED_IN.map((type) => `:not([type="${type}"])`).join('')}`,
  'textarea',
  '[contenteditable="true"]',
  '[contenteditable=""]',
].join(', ');

/** `platform` is the value that the browser reports, such as "MacIntel". */
export function isMacPlatform(platform: string): boolean {
  return platform.toUpperCase().includes('MAC');
}
