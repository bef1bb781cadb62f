import type { BrowserCommandContext } from 'vitest/node';

export const motionCommands = {
  showMotion: ({ page }: BrowserCommandContext, isShown: boolean) =>
    page.emulateMedia({ reducedMotion: isShown ? 'no-preference' : 'reduce' }),
};
