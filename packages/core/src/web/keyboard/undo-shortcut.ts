type Press = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/** Whether a key is a shortcut for undo or redo on any system. */
export function undoShortcutOf(press: Press): 'undo' | 'redo' | null {
  if (press.altKey || !(press.ctrlKey || press.metaKey)) return null;
  const key = press.key.toLowerCase();
  if (key === 'y') return 'redo';
  if (key !== 'z') return null;
  return press.shiftKey ? 'redo' : 'undo';
}
