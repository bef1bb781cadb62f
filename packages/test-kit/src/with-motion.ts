import { afterAll, beforeAll } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    showMotion(isShown: boolean): Promise<void>;
  }
}

/**
 * Lets apps, dialogs and menus fade and slide in, as for most people, in all tests of a file. Without a graphics card,
 * drawing that takes a fourteenth of the processor time of a test, so only tests of what happens in between ask for it.
 */
export function withMotion(): void {
  beforeAll(() => commands.showMotion(true));
  afterAll(() => commands.showMotion(false));
}
