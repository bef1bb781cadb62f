/*
 * Bundles a page into a temporary folder and answers the browser's requests from there, so no web
 * server is needed. The browser and the folder exist only until `measure` settles, so its pages
 * can't be used afterwards.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import { chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { chromiumPath } from '../../scripts/chromium-path.mjs';

/** Builds the page in a folder of `bench/kit` for production, and lets `measure` open it in Chromium. */
export async function withBuiltPage<Result>(
  folder: string,
  measure: (openPage: () => Promise<Page>) => Promise<Result>,
): Promise<Result> {
  const outDir = await mkdtemp(join(tmpdir(), 'velmora-bench-'));
  const browser = await chromium.launch({ executablePath: chromiumPath() });
  try {
    await build({
      configFile: false,
      root: join(import.meta.dirname, folder),
      logLevel: 'error',
      plugins: [tailwindcss()],
      resolve: { tsconfigPaths: true },
      build: { outDir },
    });
    // Without `await`, the `finally` block would close the browser while `measure` is still
    // running.
    return await measure(async () => {
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      // The route must be in place before `goto`. Only the path of the address counts:
      // `/index.html` becomes `index.html` in `outDir`.
      await page.route('**/*', (route) =>
        route.fulfill({ path: join(outDir, new URL(route.request().url()).pathname) }),
      );
      await page.goto('http://localhost/index.html');
      return page;
    });
  } finally {
    await browser.close();
    await rm(outDir, { recursive: true, force: true });
  }
}
