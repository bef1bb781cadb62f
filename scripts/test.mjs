import { installChromium, installPackages, installPageChromium, refuseWithoutChromium } from './install.mjs';
import { run, tool } from './run.mjs';

/** `npm test` runs every check, the build and all tests. */
const startedAt = Date.now();
const failedSteps = new Set();
/** The results that the processes of `run-tests.mjs` sent. */
const outcomes = [];
let endedFiles = 0;

/** The first lines of a check's output name the fault, and the rest mostly repeats it. */
const MOST_LINES = 200;
const SLOWEST_FILES = 10;

const secondsSince = (begun) => (Date.now() - begun) / 1000;

/** Returns whether the step passed. What a step prints is only shown when it fails. */
async function step(name, work, { mostLines = MOST_LINES, countsAs = name } = {}) {
  const begun = Date.now();
  const { code, output } = await work();
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${secondsSince(begun).toFixed(1)} s)`);
  if (code === 0) return true;
  failedSteps.add(countsAs);
  const lines = output.trimEnd().split('\n');
  console.log(lines.slice(0, mostLines).join('\n'));
  if (lines.length > mostLines) console.log(`… and ${lines.length - mostLines} lines more.`);
  return false;
}

/** Runs the tests of a project of `vitest.config.ts` in a process of their own. `options` can name a part of them. */
function testStep(name, project, options) {
  const work = async () => {
    let outcome;
    const { code, output } = await run(
      process.execPath,
      ['scripts/run-tests.mjs', JSON.stringify({ project, ...options })],
      {
        quiet: true,
        // Vitest colours its output by itself. `FORCE_COLOR` would also colour that of programs which tests start and read.
        env: process.stdout.isTTY ? {} : { NO_COLOR: '1' },
        onMessage: (message) => (message === 'a file has ended' ? (endedFiles += 1) : (outcome = message)),
      },
    );
    outcome ??= {
      passed: 0,
      failed: [`${name}: the run ended early, with code ${code}`],
      unsteady: [],
      files: [],
    };
    outcomes.push(outcome);
    return { code: outcome.failed.length === 0 ? 0 : 1, output };
  };
  return step(name, work, { mostLines: Infinity, countsAs: 'tests' });
}

await installPackages();
await refuseWithoutChromium();

let minutes = 0;
setInterval(() => {
  minutes += 1;
  console.log(`  after ${minutes} min, test files done: ${endedFiles}`);
}, 60_000);

// The tests in Node need no Chromium, and fill the cores that the checks leave idle. On two of eight cores, they last about
// as long as those in Chromium, which leave some idle too.
const testsInNode = testStep('tests in Node', 'node', { maxWorkers: '25%' });
const [isBuilt] = await Promise.all([
  step('build', () => run(process.execPath, ['scripts/build.mjs'], { quiet: true })),
  step('format', () => tool('oxfmt', ['--check', '.'], { quiet: true })),
  step('types', () => tool('tsc', ['-b'], { quiet: true })),
  step('lint', () => tool('oxlint', ['--type-aware'], { quiet: true })),
  installChromium().then(installPageChromium),
]);
const halves = [
  testStep('tests in Chromium, first half', 'chromium', { shard: '1/2' }),
  testStep('tests in Chromium, second half', 'chromium', { shard: '2/2' }),
];
// The half that ends first leaves cores idle until the other one ends.
await Promise.race(halves);
// Without a build there is no whole program to test.
if (isBuilt) await testStep('tests of the whole program', 'e2e');
await Promise.all([testsInNode, ...halves]);

console.log('The slowest test files:');
const slowest = outcomes.flatMap(({ files }) => files).sort((one, other) => other.seconds - one.seconds);
for (const { name, seconds } of slowest.slice(0, SLOWEST_FILES)) {
  console.log(`${seconds.toFixed(1).padStart(7)} s  ${name}`);
}
const all = (list) => outcomes.flatMap((outcome) => outcome[list]);
for (const name of all('unsteady')) console.log(`Unsteady, passed at its second try: ${name}`);
for (const name of all('failed')) console.log(`Failed: ${name}`);
console.log(
  failedSteps.size === 0
    ? `Everything holds, after ${Math.round(secondsSince(startedAt))} s.`
    : `Does not hold: ${[...failedSteps].join(', ')}.`,
);
const passed = outcomes.reduce((sum, outcome) => sum + outcome.passed, 0);
console.log(`Tests: ${passed} passed, ${all('failed').length} failed`);
process.exit(failedSteps.size === 0 ? 0 : 1);
