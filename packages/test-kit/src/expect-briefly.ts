import { expect } from 'vitest';
import type { Locator } from 'vitest/browser';

/**
 * Expects what the program shows only for a moment after `act`, such as 已複製. It looks for that from before `act` on,
 * because on a busy computer the moment may have passed when `act` returns.
 */
export async function expectBriefly(shown: Locator, act: () => Promise<unknown>): Promise<void> {
  await Promise.all([expect.element(shown).toBeVisible(), act()]);
}
