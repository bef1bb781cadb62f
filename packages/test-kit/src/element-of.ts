import type { Locator } from 'vitest/browser';

export type Target = Element | Locator;

/** Waits until the locator's element is there. */
export const elementOf = async (target: Target): Promise<Element> =>
  target instanceof Element ? target : target.findElement();
