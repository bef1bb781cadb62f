import { relative } from 'node:path';
import { installChromium, installPackages } from './install.mjs';
import { ROOT, run, tool } from './run.mjs';

/** `npm test`: everything that shows whether the program is whole, in one run. */
const failed = [];
/** For the closing lines, which are all that some logs keep. */
const failedTests = [];
const unsteadyTests = [];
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

/** Answers how many tests passed, and how much failed: also files and groups that broke, and errors that got lost. */
async function runTests() {
  if (!process.stdout.isTTY) process.env.NO_COLOR = '1';
  const { startVitest } = await import('vitest/node');
  const { state } = await startVitest('test', [], {
    root: ROOT,
    watch: false,
    // Without a build there is no whole program to test.
    project: failed.includes('build') ? ['node', 'chromium'] : [],
    reporters: ['dot'],
    // What passing tests print is of no use to whoever looks for the failing one.
    silent: 'passed-only',
    allowOnly: false,
  });
  const files = state.getTestModules();
  const tests = files.flatMap((file) => [...file.children.allTests()]);
  const groups = files.flatMap((file) => [file, ...file.children.allSuites()]);
  const inState = (wanted) => tests.filter((test) => test.result().state === wanted);
  failedTests.push(
    ...inState('failed').map(nameOf),
    ...groups.filter((group) => group.errors().length > 0).map(nameOf),
    ...state.getUnhandledErrors().map((error) => `outside any test: ${error.message?.split('\n')[0]}`),
  );
  unsteadyTests.push(
    ...inState('passed')
      .filter((test) => test.diagnostic()?.flaky)
      .map(nameOf),
  );
  const passed = inState('passed').length;
  const failures = failedTests.length;
  // The runner has its own say: it also fails for a browser that does not start.
  if (passed === 0 || failures > 0 || process.exitCode) failed.push('tests');
  return { passed, failures };
}

function nameOf(entry) {
  if (entry.type === 'module') return relative(ROOT, entry.moduleId);
  return `${nameOf(entry.module)} > ${entry.fullName}`;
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

for (const name of unsteadyTests) console.log(`Unsteady, passed at its second try: ${name}`);
for (const name of failedTests) console.log(`Failed: ${name}`);
const seconds = Math.round((Date.now() - startedAt) / 1000);
console.log(
  failed.length === 0 ? `Everything holds, after ${seconds} s.` : `Does not hold: ${failed.join(', ')}.`,
);
console.log(`Tests: ${passed} passed, ${failures} failed`);
// Whatever a test left running must not hold up the run.
process.exit(failed.length === 0 ? 0 : 1);
