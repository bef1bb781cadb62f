type Press = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/** Returns what the key is a shortcut for on any system, or null. */
export function undoShortcutOf(press: Press): 'undo' | 'redo' | null {
  if (press.altKey || !(press.ctrlKey || press.metaKey)) return null;
  const key = press.key.toLowerCase();
  if (key === 'y') return 'redo';
  if (key !== 'z') return null;
  return press.shiftKey ? 'redo' : 'undo';
}
