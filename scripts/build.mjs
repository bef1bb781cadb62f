import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { installPackages } from './install.mjs';
import { ROOT, tool } from './run.mjs';

/** What runs outside the pages: one file each in dist/main. */
const ENTRIES = {
  'electron-main': 'src/main/electron-main.ts',
  'chromium-main': 'src/main/chromium-main.ts',
  index: 'src/preload/index.ts',
  recorder: 'src/preload/recorder.ts',
  'recording-bar': 'src/preload/recording-bar.ts',
  'stand-in': 'src/preload/stand-in.ts',
  'practice-site': 'practice-site/src/main.ts',
};

/** `npm run build`: the pages, and the main process with its bridge scripts. */
await installPackages();
await rm(join(ROOT, 'dist'), { recursive: true, force: true });
const results = await Promise.all([
  tool('vite', ['build'], { quiet: true }),
  ...Object.entries(ENTRIES).map(([name, entry]) =>
    tool('vite', ['build', '-c', 'vite.main.config.ts'], { quiet: true, env: { ENTRY: entry, NAME: name } }),
  ),
]);
for (const { code, output } of results) {
  if (code === 0) continue;
  console.error(output);
  process.exitCode = 1;
}
