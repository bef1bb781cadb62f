import { relative } from 'node:path';
import { startVitest } from 'vitest/node';
import { ROOT } from './run.mjs';

/**
 * One process of `npm test`. Runs the project that `npm test` names, or a part of it, and sends back the result:
 *
 *   { passed: 12, failed: ['file > test'], unsteady: ['file > test'], files: [{ name: 'file', seconds: 3.4 }] }
 *
 * Before that, it sends 'a file has ended' for each test file.
 */
const { project, shard, maxWorkers } = JSON.parse(process.argv[2]);

const { state } = await startVitest('test', [], {
  root: ROOT,
  watch: false,
  project,
  shard,
  ...(maxWorkers && { maxWorkers }),
  reporters: ['dot', { onTestModuleEnd: () => process.send('a file has ended') }],
  // The output of passing tests would hide that of a failing one.
  silent: 'passed-only',
  allowOnly: false,
});

const files = state.getTestModules();
const tests = files.flatMap((file) => [...file.children.allTests()]);
const groups = files.flatMap((file) => [file, ...file.children.allSuites()]);
const inState = (wanted) => tests.filter((test) => test.result().state === wanted);

const passed = inState('passed');
const failed = [
  ...inState('failed').map(nameOf),
  // Files and groups that failed as a whole, and errors outside a test.
  ...groups.filter((group) => group.errors().length > 0).map(nameOf),
  ...state.getUnhandledErrors().map((error) => `outside any test: ${error.message?.split('\n')[0]}`),
];
// The runner also sets the exit code when no test failed, for instance if the browser does not start.
if (failed.length === 0 && (passed.length === 0 || process.exitCode)) failed.push(`the run of ${project}`);

const outcome = {
  passed: passed.length,
  failed,
  unsteady: passed
    .filter((test) => test.diagnostic()?.flaky)
    .map((test) => `${nameOf(test)}${faultOf(test)}`),
  files: files.map((file) => ({ name: nameOf(file), seconds: secondsOf(file.diagnostic()) })),
};
// Whatever a test left running must not hold up the run.
process.send(outcome, () => process.exit());

function nameOf(entry) {
  if (entry.type === 'module') return relative(ROOT, entry.moduleId);
  return `${nameOf(entry.module)} > ${entry.fullName}`;
}

/** What went wrong at the first try, with the difference between the values or the log of the browser's acts. */
function faultOf(test) {
  const [error] = test.result().errors ?? [];
  if (!error) return '';
  const words = `${error.message}\n${error.diff ?? ''}`.split('\n').filter((line) => line.trim());
  const places = (error.stacks ?? []).map(({ file, line }) => `${relative(ROOT, file)}:${line}`);
  return `\n    ${[...words.slice(0, 25), ...places.slice(0, 3)].join('\n    ')}`;
}

function secondsOf({ duration, collectDuration }) {
  return (duration + collectDuration) / 1000;
}
