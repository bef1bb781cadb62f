export type CanvasShortcut = 'undo' | 'redo' | 'selectAll' | 'copy' | 'cut' | 'remove' | 'tidy';

export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>;

const WITH_CTRL: Readonly<Record<string, CanvasShortcut>> = {
  y: 'redo',
  a: 'selectAll',
  c: 'copy',
  x: 'cut',
};

/** Returns the action of a keyboard shortcut. Pasting has none here, because it has its own event. */
export function canvasShortcutOf({
  key,
  code,
  ctrlKey,
  metaKey,
  shiftKey,
  altKey,
}: KeyPress): CanvasShortcut | null {
  const pressed = key.toLowerCase();
  if (ctrlKey || metaKey) {
    if (pressed === 'z') return shiftKey ? 'redo' : 'undo';
    return Object.hasOwn(WITH_CTRL, pressed) ? WITH_CTRL[pressed]! : null;
  }
  if (pressed === 'delete' || pressed === 'backspace') return 'remove';
  // On a Mac, the Option key changes the letter into a symbol.
  return shiftKey && altKey && (pressed === 't' || code === 'KeyT') ? 'tidy' : null;
}
