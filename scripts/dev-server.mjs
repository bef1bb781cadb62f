import { mkdtempSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { createServer, normalizePath } from 'vite';
import { giveUp, ROOT } from './run.mjs';

/** The real page on Vite's server, signed in on a practice site with every seed. Both take free ports. */
export async function startDevServer({ personId, watch }) {
  const signedInPage = {
    name: 'signed-in-page',
    transformIndexHtml: { order: 'pre', handler: () => headTags(site, personId) },
  };
  // A new cache makes Vite look for every library before it serves: one found later would reload the page.
  const cacheDir = mkdtempSync(join(ROOT, 'node_modules/.vite-dev-'));
  process.once('exit', () => rmSync(cacheDir, { recursive: true, force: true }));
  process.once('SIGINT', () => process.exit());

  const vite = await createServer({
    cacheDir,
    configFile: join(ROOT, 'vite.config.ts'),
    logLevel: 'warn',
    plugins: [signedInPage],
    server: { host: '127.0.0.1', port: 0, forwardConsole: false, ...(!watch && { watch: null }) },
  });
  const { startPracticeSite } = await vite.ssrLoadModule(join(ROOT, 'practice-site/src/practice-site.ts'));
  const site = await startPracticeSite({ seeds: 'all' });

  const people = site.tables.people.all().map(({ id }) => id);
  if (!people.includes(personId)) giveUp(`--as takes one of: ${people.join(', ')}.`);
  await vite.listen();

  return {
    site,
    addressOf: (path) => new URL(path, vite.resolvedUrls.local[0]).href,
    async close() {
      await vite.close();
      await site.close();
    },
  };
}

/** What the main process and its bridge script would give the page. */
function headTags(site, personId) {
  const issued = site.tokens.signIn(personId);
  const signIn = JSON.stringify({
    accessToken: issued.access_token,
    refreshToken: issued.refresh_token,
    expiresAt: Date.now() + issued.expires_in * 1000,
    ownerId: personId,
  });
  const bridge = normalizePath(join('/@fs', ROOT, 'packages/test-kit/src/dev/dev-bridge.ts'));
  return [
    { tag: 'meta', attrs: { name: 'site-address', content: site.address } },
    { tag: 'meta', attrs: { name: 'dev-sign-in', content: signIn } },
    { tag: 'script', attrs: { type: 'module', src: bridge } },
  ];
}
