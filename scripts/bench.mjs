import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { installChromium, installPackages } from './install.mjs';
import { ROOT, run } from './run.mjs';

/** `npm run bench`: each file of `bench/` answers named figures. Compare ratios of one run, not runs of two days. */
await installPackages();
await installChromium();
const build = await run(process.execPath, ['scripts/build.mjs'], { quiet: true });
if (build.code !== 0) throw new Error(build.output);

const { runnerImport } = await import('vite');
for (const file of readdirSync(join(ROOT, 'bench')).sort()) {
  const { module } = await runnerImport(join(ROOT, 'bench', file), {
    configFile: false,
    root: ROOT,
    resolve: { tsconfigPaths: true },
  });
  for (const measure of Object.values(module)) {
    for (const [name, figure] of Object.entries(await measure())) {
      console.log(`${name.padEnd(48)} ${Math.round(figure).toLocaleString('en').padStart(10)}`);
    }
  }
}
process.exit();
