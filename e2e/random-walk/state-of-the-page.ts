import type { Page } from 'playwright-core';

/** How long a screen may go on waiting for a site that is well. */
const PATIENCE_MS = 40_000;

/** What on the screen still turns or pulses after a while, or null. */
export async function whatStillWaits(page: Page): Promise<string | null> {
  const until = Date.now() + PATIENCE_MS;
  for (;;) {
    const waiting = await page.evaluate(() => {
      const marks = document.querySelectorAll<HTMLElement>('.animate-spin, .animate-pulse, [aria-busy=true]');
      const mark = [...marks].find(
        (each) =>
          each.offsetWidth > 0 && each.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
      );
      const place = mark?.parentElement?.closest<HTMLElement>('[data-test], [role], [aria-label]');
      return mark ? `${mark.outerHTML.slice(0, 200)} in ${place?.outerHTML.slice(0, 300)}` : null;
    });
    if (!waiting || Date.now() > until) return waiting;
    await page.waitForTimeout(100);
  }
}

export const isBlank = (page: Page): Promise<boolean> =>
  page.evaluate(
    () => !document.querySelector<HTMLElement>('[data-test=workspace-route-content]')?.innerText.trim(),
  );
