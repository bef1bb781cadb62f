import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { installChromium, installPackages } from './install.mjs';
import { giveUp, ROOT, run, tool } from './run.mjs';

const SPEED_PAGE = 'docs/speed.md';

/**
 * `npm run bench [-- name …]`: runs the files of `bench/`. Compare the ratios of one run, not runs of two days.
 * With `--write` the figures also go into `docs/speed.md`.
 */
const all = readdirSync(join(ROOT, 'bench'))
  .filter((file) => file.endsWith('.ts'))
  .map((file) => file.slice(0, -'.ts'.length))
  .sort();
const names = process.argv.slice(2).filter((word) => word !== '--write');
const writes = process.argv.includes('--write');
const wanted = names.length > 0 ? names : all;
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
const { machineWords, withFigures } = await load('kit/speed-page');
const failed = [];
for (const name of wanted) {
  console.log(name);
  try {
    const { default: measure } = await load(name);
    const figures = await measure();
    for (const figure of figures) console.log(`  ${lineOf(figure)}`);
    if (writes) await keep(name, figures);
  } catch (error) {
    console.error(error);
    failed.push(name);
  }
}
if (failed.length > 0) giveUp(`Failed: ${failed.join(', ')}.`);
process.exit();

/** Saves the figures of each bench at once, so that a run that is stopped keeps what it has measured. */
async function keep(name, figures) {
  const path = join(ROOT, SPEED_PAGE);
  const measured = `Measured on ${new Date().toISOString().slice(0, 10)}, on ${machineWords()}.`;
  writeFileSync(path, withFigures(readFileSync(path, 'utf8'), name, figures, measured));
  await tool('oxfmt', [SPEED_PAGE]);
}
