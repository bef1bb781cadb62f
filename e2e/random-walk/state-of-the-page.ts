import type { Page } from 'playwright-core';

/** How long a screen may wait for a site that works. Even on a busy computer, only a fault takes this long. */
const PATIENCE_MS = 120_000;

/** Waits until nothing on the screen is loading. If something still is after a long while, returns its description. */
export async function whatStillWaits(page: Page): Promise<string | null> {
  const until = Date.now() + PATIENCE_MS;
  for (;;) {
    // The page cannot be asked while it reloads.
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
    // Files in a send box are lost when the page reloads.
    app.querySelectorAll<HTMLElement>('[aria-label=附件]').forEach((draft) => (draft.hidden = true));
    // A reload selects the first theme again, shortens this list to the next days, closes the panels of the image
    // editor, and empties the cards of 圖像工作台.
    const restyle = (selector: string, changed: Partial<CSSStyleDeclaration>) =>
      app.querySelectorAll<HTMLElement>(selector).forEach(({ style }) => Object.assign(style, changed));
    const startAnew =
      '[data-test=theme-settings-panel], [data-test=schedule-list], [data-test=image-editor], [data-test=image-workspace]';
    restyle(startAnew, { visibility: 'hidden' });
    // In a narrow window, 開啟選單 shows a list of 設定 in place of its open row, and a reload shows the row again.
    restyle('[data-test=settings-list-column], [data-test=settings-list-panel]', { display: 'block' });
    // `innerText` leaves out each code block that is far from the visible area, and a reload scrolls to the top.
    const code = [...app.querySelectorAll('.editor-code > code')].map(({ textContent }) => textContent);
    const marks = app.querySelectorAll<HTMLElement>('[role=switch], [role=checkbox], input[type=checkbox]');
    const isOn = (mark: HTMLElement) =>
      mark instanceof HTMLInputElement ? mark.checked : mark.ariaChecked === 'true';
    const nameOf = (mark: HTMLElement) => mark.ariaLabel ?? mark.closest('label')?.innerText ?? '';
    return [
      ...[app.innerText, ...code].flatMap((text) => text.split('\n')).map((line) => line.trim()),
      ...[...marks].map((mark) => `${nameOf(mark)}: ${isOn(mark) ? 'on' : 'off'}`),
      // A reload ends the editing of a page.
    ].filter((line) => line !== '' && !/^切換(?:檢視|編輯)模式$/.test(line));
  });
