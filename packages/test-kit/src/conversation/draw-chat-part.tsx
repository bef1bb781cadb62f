/*
 * Renders a node inside StrictMode with a test platform and gives the test what that platform
 * recorded, the addresses that were opened and a way to draw again.
 */
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { StrictMode, type ReactNode } from 'react';
import { render } from 'vitest-browser-react';
import { createTestPlatform } from '../apps/test-platform';
import { watchConsoleErrors } from '../watch-console-errors';

/** Draws a piece of a chat screen in a column of a fixed size, without a site. */
export async function drawChatPart(part: ReactNode) {
  const { expectError } = watchConsoleErrors();
  const { platform, recorded } = createTestPlatform('https://site.example');
  const opened: string[] = [];
  // `push` returns the new length, so `open` reports success each time: the first address gives 1
  // > 0.
  platform.linkOpening = { open: async (address) => opened.push(address) > 0 };

  const framed = (children: ReactNode) => (
    <StrictMode>
      <PlatformContext value={platform}>
        <div data-test="chat-column" className="flex h-180 w-196 flex-col bg-surface-3">
          {children}
        </div>
      </PlatformContext>
    </StrictMode>
  );
  const drawn = await render(framed(part));
  // `redraw` uses the same frame and platform, so React updates the tree and keeps the state of
  // components that stay in place.
  return { ...recorded, opened, expectError, redraw: (next: ReactNode) => drawn.rerender(framed(next)) };
}
