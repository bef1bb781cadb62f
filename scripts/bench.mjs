import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { installChromium, installPackages } from './install.mjs';
import { giveUp, ROOT, run } from './run.mjs';

/** `npm run bench [-- name …]`: runs the files of `bench/`. Compare the ratios of one run, not runs of two days. */
const all = readdirSync(join(ROOT, 'bench'))
  .filter((file) => file.endsWith('.ts'))
  .map((file) => file.slice(0, -'.ts'.length))
  .sort();
const wanted = process.argv.length > 2 ? process.argv.slice(2) : all;
if (wanted.some((name) => !all.includes(name))) giveUp(`The bench has: ${all.join(', ')}.`);

await installPackages();
await installChromium();
const build = await run(process.execPath, ['scripts/build.mjs'], { quiet: true });
if (build.code !== 0) giveUp(build.output);

// Without this, a page that a bench builds would get React's development build.
process.env.NODE_ENV = 'production';
const { runnerImport } = await import('vite');
const load = async (name) => {
  const settings = { configFile: false, root: ROOT, resolve: { tsconfigPaths: true } };
  return (await runnerImport(join(ROOT, 'bench', `${name}.ts`), settings)).module;
};

const { lineOf } = await load('kit/figure');
const failed = [];
for (const name of wanted) {
  console.log(name);
  try {
    const { default: measure } = await load(name);
    for (const figure of await measure()) console.log(`  ${lineOf(figure)}`);
  } catch (error) {
    console.error(error);
    failed.push(name);
  }
}
if (failed.length > 0) giveUp(`Failed: ${failed.join(', ')}.`);
process.exit();
