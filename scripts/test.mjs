import { installChromium, installPackages } from './install.mjs';
import { ROOT, run, tool } from './run.mjs';

/** `npm test`: everything that shows whether the program is whole, in one run. */
const failed = [];
const startedAt = Date.now();

async function step(name, work) {
  const begun = Date.now();
  const { code, output } = await work();
  const seconds = ((Date.now() - begun) / 1000).toFixed(1);
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
  if (code !== 0) {
    failed.push(name);
    if (output) console.log(output);
  }
}

await installPackages();
await installChromium();

await Promise.all([
  step('format', () => tool('oxfmt', ['--check', '.'], { quiet: true })),
  step('types', () => tool('tsc', ['-b'], { quiet: true })),
  step('lint', () => tool('oxlint', ['--type-aware'], { quiet: true })),
  step('build', () => run(process.execPath, ['scripts/build.mjs'], { quiet: true })),
]);

const { code, output } = await tool('vitest', ['run', '--root', ROOT], {
  quiet: true,
  env: { NO_COLOR: '1' },
});
const counted = /^\s*Tests\s+(.*)$/m.exec(output)?.[1] ?? '';
const countOf = (word) => Number(new RegExp(`(\\d+) ${word}`).exec(counted)?.[1] ?? 0);
if (code !== 0 || countOf('passed') === 0) {
  failed.push('tests');
  console.log(output);
}

const seconds = Math.round((Date.now() - startedAt) / 1000);
console.log(
  failed.length === 0 ? `Everything holds, after ${seconds} s.` : `Does not hold: ${failed.join(', ')}.`,
);
console.log(`Tests: ${countOf('passed')} passed, ${countOf('failed')} failed`);
process.exitCode = failed.length === 0 ? 0 : 1;
