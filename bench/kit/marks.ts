import type { Page } from 'playwright-core';

/** Something on screen: an element that matches the selector and, where given, holds the text. */
export interface Sight {
  selector: string;
  text?: string;
}

/**
 * A script that marks, inside the page, the end of the first frame that shows `sight`. A check from outside the page
 * could notice it up to 200 ms late.
 */
export function markingScript(mark: string, { selector, text = '' }: Sight): string {
  return `{
    const isThere = () => [...document.querySelectorAll(${JSON.stringify(selector)})]
      .some((element) => element.textContent.includes(${JSON.stringify(text)}));
    const watch = new MutationObserver(() => {
      if (!isThere()) return;
      watch.disconnect();
      requestAnimationFrame(() => setTimeout(() => performance.mark(${JSON.stringify(mark)})));
    });
    watch.observe(document, { subtree: true, childList: true, characterData: true, attributes: true });
  }`;
}

/** Waits for a mark of the page, and returns its moment in milliseconds since the epoch. */
export async function momentOf(page: Page, mark: string): Promise<number> {
  const moment = await page.waitForFunction(
    (name) => {
      const [entry] = performance.getEntriesByName(name);
      return entry && performance.timeOrigin + entry.startTime;
    },
    mark,
    { polling: 250, timeout: 120_000 },
  );
  return (await moment.jsonValue())!;
}

/** Milliseconds from the first press or key of `act` until `sight` is on screen. */
export async function timeUntil(page: Page, sight: Sight, act: () => Promise<unknown>): Promise<number> {
  const [acted, shown] = [crypto.randomUUID(), crypto.randomUUID()];
  await page.evaluate((mark) => {
    const onAct = ({ timeStamp }: Event) => performance.mark(mark, { startTime: timeStamp });
    for (const type of ['pointerdown', 'keydown'])
      addEventListener(type, onAct, { capture: true, once: true });
  }, acted);
  await page.evaluate(markingScript(shown, sight));
  await act();
  return (await momentOf(page, shown)) - (await momentOf(page, acted));
}
