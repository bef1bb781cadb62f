import type { PageKey } from '../desktop-shell/desktop-shell';

/** Whether the key is Ctrl+F, or Cmd+F on macOS. There, Ctrl+Cmd+F is the key for full screen. */
export function isFindKey({ key, control, meta, shift, alt }: PageKey, platform: string): boolean {
  if (key.toLowerCase() !== 'f' || shift || alt) return false;
  return platform === 'darwin' ? meta && !control : control;
}
