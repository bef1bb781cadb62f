/** What `npm run picture` can do to the page before it takes the picture. */
export const STEPS = {
  press: async (page, target) => (await find(page, target)).click(),
  'right-press': async (page, target) => (await find(page, target)).click({ button: 'right' }),
  'double-press': async (page, target) => (await find(page, target)).dblclick(),
  hover: async (page, target) => (await find(page, target)).hover(),
  wait: (page, target) => find(page, target),
  type: (page, text) => page.keyboard.type(text),
  key: (page, key) => page.keyboard.press(key),
  go: (page, path) => page.goto(new URL(path, page.url()).href),
  pause: (page, ms) => page.waitForTimeout(Number(ms)),
  file: (page, path) => page.once('filechooser', (chooser) => void chooser.setFiles(path)),
  // This does not use the browser's own offline mode, which would also stop the page's modules from loading.
  offline: (page) =>
    page.evaluate(() => {
      Object.defineProperty(navigator, 'onLine', { value: false });
      dispatchEvent(new Event('offline'));
    }),
};

const ROLES = [
  'menuitem',
  'option',
  'button',
  'link',
  'tab',
  'textbox',
  'combobox',
  'checkbox',
  'radio',
  'switch',
];

/** Prefers a control whose whole name matches. Of several matches it returns the last one, which lies on top. */
async function find(page, target) {
  const ways = target.startsWith('css=')
    ? [page.locator(target)]
    : [true, false].flatMap((exact) => [
        ROLES.map((role) => page.getByRole(role, { name: target, exact })).reduce((all, one) => all.or(one)),
        page.getByLabel(target, { exact }).or(page.getByPlaceholder(target, { exact })),
        page.getByText(target, { exact }),
      ]);
  const until = Date.now() + 15_000;
  while (Date.now() < until) {
    for (const way of ways) {
      const shown = way.filter({ visible: true });
      if ((await shown.count()) > 0) return shown.last();
    }
    await page.waitForTimeout(100);
  }
  throw new Error(`Nothing on the page is called "${target}".`);
}

/** Waits until the page has neither changed nor loaded anything for a while, or for five seconds at most. */
export function settle(page, quietMs = 500) {
  return page.evaluate(
    (ms) =>
      new Promise((resolve) => {
        let timer = setTimeout(resolve, ms);
        const beginAnew = () => {
          clearTimeout(timer);
          timer = setTimeout(resolve, ms);
        };
        new MutationObserver(beginAnew).observe(document, {
          subtree: true,
          childList: true,
          characterData: true,
        });
        new PerformanceObserver(beginAnew).observe({ type: 'resource' });
        setTimeout(resolve, 5000);
      }),
    quietMs,
  );
}
