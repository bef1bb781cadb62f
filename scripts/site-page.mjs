import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'vite';
import { ROOT } from './run.mjs';

/** `node scripts/site-page.mjs`: makes the lists of `docs/site.md` anew, from the program's declarations. */
process.chdir(ROOT);
const vite = await createServer({
  configFile: false,
  root: ROOT,
  appType: 'custom',
  logLevel: 'error',
  server: { middlewareMode: true, ws: false, hmr: false, watch: null },
  optimizeDeps: { noDiscovery: true },
  resolve: { tsconfigPaths: true },
});
try {
  const { SITE_PAGE, withLists } = await vite.ssrLoadModule('/scripts/site-page/site-page.ts');
  writeFileSync(SITE_PAGE, await withLists(readFileSync(SITE_PAGE, 'utf8')));
} finally {
  await vite.close();
}
