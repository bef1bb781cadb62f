import type { Page } from 'playwright-core';

/** How long a screen may go on waiting for a site that is well. Only a fault waits this long, on a busy computer too. */
const PATIENCE_MS = 120_000;

/** What on the screen still turns, pulses or is blank after a while, or null. */
export async function whatStillWaits(page: Page): Promise<string | null> {
  const until = Date.now() + PATIENCE_MS;
  for (;;) {
    // It can not be asked while it loads anew.
    const waiting = await page.evaluate(whatWaitsNow).catch(String);
    if (!waiting || Date.now() > until) return waiting;
    await page.waitForTimeout(100);
  }
}

function whatWaitsNow(): string | null {
  const marks = document.querySelectorAll<HTMLElement>('.animate-spin, .animate-pulse, [aria-busy=true]');
  const mark = [...marks].find(
    (each) =>
      each.offsetWidth > 0 && each.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
  );
  if (mark) {
    const place = mark.parentElement?.closest<HTMLElement>('[data-test], [role], [aria-label]');
    return `${mark.outerHTML.slice(0, 200)} in ${place?.outerHTML.slice(0, 300)}`;
  }
  const app = document.querySelector<HTMLElement>('[data-test=workspace-route-content]');
  return app?.innerText.trim() ? null : 'the app, which is blank';
}

/** What the app shows, line by line, and which of its switches are on. */
export const shownByTheApp = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const app = document.querySelector<HTMLElement>('[data-test=workspace-route-content]')!;
    // Files that wait in a send box go with the page.
    app.querySelectorAll<HTMLElement>('[aria-label=附件]').forEach((draft) => (draft.hidden = true));
    const marks = app.querySelectorAll<HTMLElement>('[role=switch], [role=checkbox], input[type=checkbox]');
    const isOn = (mark: HTMLElement) =>
      mark instanceof HTMLInputElement ? mark.checked : mark.ariaChecked === 'true';
    const nameOf = (mark: HTMLElement) => mark.ariaLabel ?? mark.closest('label')?.innerText ?? '';
    return [
      ...app.innerText.split('\n').map((line) => line.trim()),
      ...[...marks].map((mark) => `${nameOf(mark)}: ${isOn(mark) ? 'on' : 'off'}`),
    ].filter((line) => line !== '');
  });
