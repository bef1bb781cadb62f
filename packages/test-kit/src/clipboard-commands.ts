import type { BrowserCommandContext } from 'vitest/node';

declare module 'vitest/browser' {
  interface BrowserCommands {
    allowClipboard(isAllowed: boolean): Promise<void>;
  }
}

export const clipboardCommands = {
  /** A Chromium without windows keeps `navigator.clipboard` from a page until this allows it. */
  async allowClipboard({ page }: BrowserCommandContext, isAllowed: boolean): Promise<void> {
    if (isAllowed) await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    else await page.context().clearPermissions();
  },
};
