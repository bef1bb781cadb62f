import { installChromium, installPackages } from './install.mjs';
import { ROOT, run, tool } from './run.mjs';

/** `npm test`: everything that shows whether the program is whole, in one run. */
const failed = [];
const startedAt = Date.now();

/** The first lines name the fault; the others mostly repeat it. */
const MOST_LINES = 200;

async function step(name, work) {
  const begun = Date.now();
  const { code, output } = await work();
  const seconds = ((Date.now() - begun) / 1000).toFixed(1);
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
  if (code === 0) return;
  failed.push(name);
  const lines = output.trimEnd().split('\n');
  console.log(lines.slice(0, MOST_LINES).join('\n'));
  if (lines.length > MOST_LINES) console.log(`… and ${lines.length - MOST_LINES} lines more.`);
}

/** Answers how many tests passed and failed. A file or a group that broke before its tests counts as a failed one. */
async function runTests() {
  const { startVitest } = await import('vitest/node');
  const vitest = await startVitest('test', [], {
    root: ROOT,
    watch: false,
    reporters: ['dot'],
    // What passing tests print is of no use to whoever looks for the failing one.
    silent: 'passed-only',
    allowOnly: false,
  });
  const files = vitest.state.getTestModules();
  const states = files.flatMap((file) => [...file.children.allTests()].map((test) => test.result().state));
  const broken = files
    .flatMap((file) => [file, ...file.children.allSuites()])
    .filter((part) => part.errors().length);
  const passed = states.filter((state) => state === 'passed').length;
  const failures = states.filter((state) => state === 'failed').length + broken.length;
  const isWhole = passed > 0 && failures === 0 && vitest.state.getUnhandledErrors().length === 0;
  if (!isWhole) failed.push('tests');
  return { passed, failures };
}

await installPackages();
await installChromium();

await Promise.all([
  step('format', () => tool('oxfmt', ['--check', '.'], { quiet: true })),
  step('types', () => tool('tsc', ['-b'], { quiet: true })),
  step('lint', () => tool('oxlint', ['--type-aware'], { quiet: true })),
  step('build', () => run(process.execPath, ['scripts/build.mjs'], { quiet: true })),
]);

const { passed, failures } = await runTests().catch((error) => {
  console.error(error);
  failed.push('tests');
  return { passed: 0, failures: 1 };
});

const seconds = Math.round((Date.now() - startedAt) / 1000);
console.log(
  failed.length === 0 ? `Everything holds, after ${seconds} s.` : `Does not hold: ${failed.join(', ')}.`,
);
console.log(`Tests: ${passed} passed, ${failures} failed`);
// Whatever a test left running must not hold up the run.
process.exit(failed.length === 0 ? 0 : 1);
