/*
 * Answers each job with 'began' and then with one result per task, in order. A job first runs the
 * prelude, which receives the scope as text and returns the functions `enter` and `toText`. All
 * tasks of a job share one context, so a global set by one is visible to the next, but not to
 * another job.
 */
import { createRequire } from 'node:module';
import { parentPort, workerData } from 'node:worker_threads';

/*
 * The thread in which the site works out Expressions and runs code. Each job gets a QuickJS of its own, which knows
 * neither Node.js nor the computer. QuickJS looks at its clock only now and then, so the site also ends a thread that
 * takes too long.
 */
const require = createRequire(workerData.home);
/**
 * The thread runs from a data URL, which cannot resolve package names, so they are looked up from
 * `workerData.home`.
 */
const { newQuickJSWASMModuleFromVariant, Scope } = require('quickjs-emscripten-core');
const variant = require('@jitl/quickjs-singlefile-cjs-release-sync');

const MEMORY_BYTES = 64 * 1024 * 1024;
const STACK_BYTES = 128 * 1024;

const quickJs = await newQuickJSWASMModuleFromVariant(variant.default ?? variant);

const runJob = ({ prelude, scope, tasks, limitMs }) =>
  Scope.withScope((held) => {
    const runtime = held.manage(quickJs.newRuntime());
    runtime.setMemoryLimit(MEMORY_BYTES);
    runtime.setMaxStackSize(STACK_BYTES);
    // All tasks share this deadline: if the first uses 2900 of 3000 ms, 100 remain for the rest.
    const end = Date.now() + limitMs;
    runtime.setInterruptHandler(() => Date.now() > end);
    const context = held.manage(runtime.newContext());

    const made = valueOf(held, context, context.evalCode(prelude, 'prelude.js'));
    const given = held.manage(context.newString(scope));
    const functions = made.error
      ? made
      : valueOf(held, context, context.callFunction(made.value, context.undefined, given));
    if (functions.error) return tasks.map(() => ({ error: functions.error }));

    const enter = held.manage(context.getProp(functions.value, 'enter'));
    const toText = held.manage(context.getProp(functions.value, 'toText'));
    return tasks.map((task) =>
      Scope.withScope((own) => runTask({ own, runtime, context, enter, toText }, task)),
    );
  });

/** Returns the value of a task as JSON text. */
function runTask({ own, runtime, context, enter, toText }, { item, code }) {
  const call = (owner, value) => valueOf(own, context, context.callFunction(owner, context.undefined, value));

  const entered = call(enter, own.manage(context.newNumber(item)));
  if (entered.error) return { error: entered.error };
  const result = valueOf(own, context, context.evalCode(code, 'code.js'));
  if (result.error) return { error: result.error };
  // Promise callbacks run only here; without this call, async code would stay pending.
  const jobs = valueOf(own, context, runtime.executePendingJobs());
  if (jobs.error) return { error: jobs.error };

  const state = context.getPromiseState(result.value);
  if (state.type === 'pending') return { error: 'Error: The promise never settles.' };
  if (state.type === 'rejected') return { error: failureText(context, own.manage(state.error)) };
  // For a plain value, `state.value` is the handle that `own` already holds, and must not be
  // disposed of twice.
  const text = call(toText, state.notAPromise ? state.value : own.manage(state.value));
  if (text.error) return { error: text.error };
  // A function has no JSON text and gives null here, whereas a null value gives the text 'null'.
  return { json: context.typeof(text.value) === 'string' ? context.getString(text.value) : null };
}

function valueOf(held, context, result) {
  if (result.error) return { error: failureText(context, held.manage(result.error)) };
  // `executePendingJobs` returns a count, which is no handle to manage.
  return { value: typeof result.value === 'number' ? result.value : held.manage(result.value) };
}

function failureText(context, handle) {
  const error = context.dump(handle);
  return error?.message === undefined ? `Error: ${String(error)}` : `${error.name}: ${error.message}`;
}

parentPort.on('message', (job) => {
  // Sent first because `runJob` blocks the thread, and the site starts its timer on this message.
  parentPort.postMessage('began');
  parentPort.postMessage(runJob(job));
});
