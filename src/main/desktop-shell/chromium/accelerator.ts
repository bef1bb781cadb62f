import type { PageKey } from '../desktop-shell';

const NAMED_KEYS: Record<string, string> = { Plus: '+', Space: ' ', Esc: 'Escape', Return: 'Enter' };

/** Whether the pressed key is the one that an accelerator such as "CmdOrCtrl+Shift+N" names. */
export function isAccelerator(accelerator: string, pressed: PageKey, isMac: boolean): boolean {
  const parts = accelerator.split('+');
  const key = parts.pop() ?? '';
  const has = (...names: string[]) => names.some((name) => parts.includes(name));
  return (
    pressed.key.toLowerCase() === (NAMED_KEYS[key] ?? key).toLowerCase() &&
    pressed.control === (has('Ctrl', 'Control') || (!isMac && has('CmdOrCtrl', 'CommandOrControl'))) &&
    pressed.meta === (has('Cmd', 'Command', 'Meta') || (isMac && has('CmdOrCtrl', 'CommandOrControl'))) &&
    pressed.alt === has('Alt', 'Option') &&
    pressed.shift === has('Shift')
  );
}

/** Returns the key as a menu shows it next to its item. */
export function shownAccelerator(accelerator: string, isMac: boolean): string {
  return accelerator.replace(/CmdOrCtrl|CommandOrControl/, isMac ? 'Cmd' : 'Ctrl').replace(/\+Plus$/, '++');
}
