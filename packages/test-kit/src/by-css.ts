import { locators, page, type Locator } from 'vitest/browser';

declare module 'vitest/browser' {
  interface LocatorSelectors {
    getByCss(selector: string): Locator;
  }
}

locators.extend({ getByCss: (selector) => `css=${selector}` });

/** For elements that a library renders. `page.elementLocator` would find them by their text, which may change. */
export const byCss = (selector: string): Locator => page.getByCss(selector);
