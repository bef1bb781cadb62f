import type { Page } from 'playwright-core';

/**
 * Returns a function that tells how many of the first `count` elements were drawn again since this call. React keeps an
 * element's props on it, and replaces them whenever the element is drawn again. One that has left the document counts
 * only if an equal one is there instead, because long lists remove the rows that are far from the view.
 */
export async function watchForRedraws(
  page: Page,
  selector: string,
  count: number,
): Promise<() => Promise<number>> {
  const watched = await page.evaluateHandle(
    ([wanted, most]) => {
      const rows = [...document.querySelectorAll(wanted)].slice(0, most);
      const key = Object.keys(rows[0]!).find((name) => name.startsWith('__reactProps'));
      if (!key) throw new Error('React no longer keeps the props on the element.');
      const propsOf = (row: Element) =>
        [row, ...row.querySelectorAll('*')].map((part) => Reflect.get(part, key));
      const before = rows.map(propsOf);
      const isReplaced = (row: Element) =>
        [...document.querySelectorAll(wanted)].some((other) => other.isEqualNode(row));
      const isRedrawn = (row: Element, at: number) =>
        row.isConnected ? propsOf(row).some((props, part) => props !== before[at]![part]) : isReplaced(row);
      return () => rows.filter(isRedrawn).length;
    },
    [selector, count] as const,
  );
  return () => watched.evaluate((countNow) => countNow());
}
