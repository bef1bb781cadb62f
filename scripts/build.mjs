import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { installPackages } from './install.mjs';
import { ROOT, tool } from './run.mjs';

/** What runs outside the pages: one file each in dist/main. */
const ENTRIES = ['practice-site/src/main.ts'];

/** `npm run build`: the pages, and the main process with its bridge scripts. */
await installPackages();
await rm(join(ROOT, 'dist'), { recursive: true, force: true });
const results = await Promise.all([
  tool('vite', ['build'], { quiet: true }),
  ...ENTRIES.map((entry) =>
    tool('vite', ['build', '-c', 'vite.main.config.ts'], { quiet: true, env: { ENTRY: entry } }),
  ),
]);
for (const { code, output } of results) {
  if (code === 0) continue;
  console.error(output);
  process.exitCode = 1;
}
