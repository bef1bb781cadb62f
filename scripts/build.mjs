import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { installPackages } from './install.mjs';
import { realFiles } from './real-files.mjs';
import { ROOT } from './run.mjs';

/** What runs outside the pages: one CommonJS file each in dist/main. */
const PROGRAMS = {
  'electron-main': 'src/main/electron-main.ts',
  'chromium-main': 'src/main/chromium-main.ts',
  'search-worker': 'src/main/work-folder/search/search-worker.ts',
  index: 'src/preload/index.ts',
  recorder: 'src/preload/recorder.ts',
  'recording-bar': 'src/preload/recording-bar.ts',
  'stand-in': 'src/preload/stand-in.ts',
  'practice-site': 'practice-site/src/main.ts',
};

/** `npm run build`: the pages, and the main process with its bridge scripts. */
await installPackages();
const { build } = await import('vite');
await rm(join(ROOT, 'dist'), { recursive: true, force: true });

await build({ configFile: join(ROOT, 'vite.config.ts'), logLevel: 'warn' });
for (const [name, source] of Object.entries(PROGRAMS)) {
  const isForPeople = name === 'electron-main';
  await build({
    configFile: false,
    root: ROOT,
    logLevel: 'warn',
    // A build that is given to people names its site here; a developer's run may name another.
    define: { BUILT_SITE_ADDRESS: JSON.stringify(process.env.VELMORA_SITE ?? '') },
    plugins: isForPeople ? [realFiles] : [],
    resolve: { tsconfigPaths: true },
    ssr: { noExternal: true, external: ['electron'] },
    build: {
      ssr: join(ROOT, source),
      outDir: join(ROOT, 'dist/main'),
      emptyOutDir: false,
      minify: false,
      target: 'node20',
      // No other program that people are given holds a library.
      license: isForPeople && { fileName: 'licenses.md' },
      rolldownOptions: {
        output: { format: 'cjs', codeSplitting: false, entryFileNames: `${name}.cjs` },
      },
    },
  });
}
