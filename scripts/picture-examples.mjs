// Takes pictures of the examples, light and dark, into .pictures:
//   node scripts/picture-examples.mjs [page …]
import { mkdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { chromiumPath } from './chromium-path.mjs';

const at = (path) => fileURLToPath(new URL(path, import.meta.url));
const folder = at('../.pictures');
mkdirSync(folder, { recursive: true });

const server = await createServer({
  configFile: at('../packages/test-kit/src/examples/vite.config.ts'),
  server: { open: false, port: 0 },
  logLevel: 'error',
});
await server.listen();
const address = server.resolvedUrls.local[0];
const browser = await chromium.launch({ executablePath: chromiumPath() });

try {
  const page = await browser.newPage({
    viewport: { width: 1280, height: 800 },
    locale: 'zh-TW',
    reducedMotion: 'reduce',
  });
  page.on('pageerror', (error) => console.error(String(error)));
  await page.goto(`${address}`);
  await page.locator('[data-examples]').first().waitFor();
  const all = await page.locator('nav a[href*="page="]').allTextContents();
  const wanted = process.argv.length > 2 ? process.argv.slice(2) : all.slice(0, -1);

  for (const name of wanted) {
    for (const look of ['light', 'dark']) {
      const open = async () => {
        await page.goto(`${address}?bare&page=${name}${look === 'dark' ? '&dark' : ''}`);
        await page.locator('[data-examples]').waitFor();
      };
      await open();
      await showStates(page);
      await page.screenshot({ path: `${folder}/${name}-${look}.png`, fullPage: true });

      const openers = await page.locator('[data-keys]').count();
      for (let index = 0; index < openers; index++) {
        await open();
        await pressKeys(page, page.locator('[data-keys]').nth(index));
        await page.screenshot({ path: `${folder}/${name}-${index + 1}-${look}.png` });
      }
    }
    console.log(`.pictures/${name}-light.png and -dark.png`);
  }
} finally {
  await browser.close();
  await server.close();
}

/** Draws elements as if the pointer or the keyboard were on them. */
async function showStates(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('DOM.enable');
  await session.send('CSS.enable');
  const { root } = await session.send('DOM.getDocument');
  const { nodeIds } = await session.send('DOM.querySelectorAll', {
    nodeId: root.nodeId,
    selector: '[data-pseudo]',
  });
  for (const nodeId of nodeIds) {
    const { attributes } = await session.send('DOM.getAttributes', { nodeId });
    const forcedPseudoClasses = attributes[attributes.indexOf('data-pseudo') + 1].split(' ');
    await session.send('CSS.forcePseudoState', { nodeId, forcedPseudoClasses });
  }
  await page.waitForTimeout(300);
}

/** Opens what the element opens, with the keys that it names. */
async function pressKeys(page, opener) {
  const keys = await opener.evaluate((element) => {
    (element.matches('button') ? element : element.querySelector('button')).focus();
    return element.dataset.keys.split(' ');
  });
  for (const key of keys) {
    await page.keyboard.press(key);
    await page.waitForTimeout(100);
  }
}
