import { locators, page, type Locator } from 'vitest/browser';

declare module 'vitest/browser' {
  interface LocatorSelectors {
    getByCss(selector: string): Locator;
  }
}

locators.extend({ getByCss: (selector) => `css=${selector}` });

/** For a library's own elements. `page.elementLocator` would find one again by its words, which may change. */
export const byCss = (selector: string): Locator => page.getByCss(selector);
