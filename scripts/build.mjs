import { copyFile, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { installPackages } from './install.mjs';
import { PROGRAMS } from './programs.mjs';
import { realFiles } from './real-files.mjs';
import { ROOT } from './run.mjs';

/**
 * `npm run build` builds the pages, and the main process with its bridge scripts, into the folder `dist`. A program
 * that must keep running during other builds passes a folder of its own, which then contains `dist` and the manifest,
 * as the repository does.
 */
await installPackages();
const { build } = await import('vite');
const home = resolve(process.argv[2] ?? ROOT);
const dist = join(home, 'dist');
await rm(dist, { recursive: true, force: true });

await build({
  configFile: join(ROOT, 'vite.config.ts'),
  logLevel: 'warn',
  build: { outDir: join(dist, 'pages') },
});
for (const [name, source] of Object.entries(PROGRAMS)) {
  const runsOnElectron = name === 'electron-main';
  await build({
    configFile: false,
    root: ROOT,
    logLevel: 'warn',
    // A build that is given to people names its site here; a developer's run may name another.
    define: { BUILT_SITE_ADDRESS: JSON.stringify(process.env.VELMORA_SITE ?? '') },
    plugins: runsOnElectron ? [realFiles] : [],
    resolve: { tsconfigPaths: true },
    ssr: { noExternal: true, external: ['electron'] },
    build: {
      ssr: join(ROOT, source),
      outDir: join(dist, 'main'),
      emptyOutDir: false,
      minify: false,
      target: 'node20',
      // The file lists the licences of the libraries in the program. The other programs that people are given contain
      // no libraries.
      license: runsOnElectron && { fileName: 'licenses.md' },
      rolldownOptions: {
        output: { format: 'cjs', codeSplitting: false, entryFileNames: `${name}.cjs` },
      },
    },
  });
}
if (home !== ROOT) await copyFile(join(ROOT, 'package.json'), join(home, 'package.json'));
