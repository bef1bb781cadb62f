import { page } from 'vitest/browser';

/**
 * Nobody looks at the page of a test, and without a graphics card, drawing it takes a fourteenth of the processor time. So
 * it is nearly transparent, except for a screenshot. It is laid out, scrolls and takes clicks all the same. With an
 * opacity of 0, Chromium would no longer report which elements have moved (`layout-shift`).
 */
const { style } = window.frameElement as HTMLElement;
const UNSEEN = '0.0003';
style.opacity = UNSEEN;

const takeScreenshot = page.screenshot.bind(page) as (...given: unknown[]) => Promise<unknown>;
Object.assign(page, {
  async screenshot(...given: unknown[]) {
    style.opacity = '1';
    try {
      return await takeScreenshot(...given);
    } finally {
      style.opacity = UNSEEN;
    }
  },
});
