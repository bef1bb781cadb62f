/*
 * Writes text to the clipboard and reports a failed write as false, so that callers need not catch
 * an error.
 */
import type { Clipboard } from '../../platform/platform-interfaces';

export function createBrowserClipboard(
  write: (text: string) => Promise<void> = (text) => navigator.clipboard.writeText(text),
): Clipboard {
  return {
    async writeText(text) {
      try {
        await write(text);
        return true;
      } catch {
        return false;
      }
    },
  };
}
