import { vi } from 'vitest';

/** Simulates that the person leaves the window for another one and comes back. */
export function comeBackToWindow(): void {
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  window.dispatchEvent(new Event('blur'));
  hasFocus.mockReturnValue(true);
  window.dispatchEvent(new Event('focus'));
  hasFocus.mockRestore();
}
