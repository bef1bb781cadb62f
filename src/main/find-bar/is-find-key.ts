import type { PageKey } from '../desktop-shell/desktop-shell';

/** Ctrl+F; on macOS Cmd+F, where Ctrl+Cmd+F is the key of the full screen. */
export function isFindKey({ type, key, control, meta, shift, alt }: PageKey, platform: string): boolean {
  if (type !== 'keyDown' || key.toLowerCase() !== 'f' || shift || alt) return false;
  return platform === 'darwin' ? meta && !control : control;
}
