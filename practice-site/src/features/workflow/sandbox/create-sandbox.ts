import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { Worker } from 'node:worker_threads';
import type { Background } from '../../../kit/background';
import prelude from './sandbox-prelude.js?raw';
// oxlint-disable-next-line import/default -- The text of the file is wanted, which Vite hands out as a default export.
import workerSource from './sandbox-worker.mjs?raw';

/** The data that the code can read. It gets a copy, and cannot access anything else of the site. */
export interface SandboxScope {
  /** Names such as `$now`, with their values. */
  variables: Readonly<Record<string, unknown>>;
  /** The input items of the node. */
  items: readonly SandboxItem[];
  /** The nodes that `$('name')` finds. */
  nodes: readonly { name: string; items: readonly SandboxItem[] }[];
}

export interface SandboxItem {
  json: unknown;
  binary?: unknown;
  /** The item from which this one was made: the index of its node in `nodes`, and its own index there. */
  from?: readonly [node: number, item: number] | undefined;
}

export interface SandboxTask {
  /** The index of the item that the code reads as `$json`. */
  item: number;
  code: string;
}

/** `value` is undefined for what JSON cannot hold, such as a function. */
export type SandboxResult = { value: unknown } | { error: string };

export interface Sandbox {
  /** Runs the tasks one after another within one limit of time. Their results come in the same order. */
  run(scope: SandboxScope, tasks: readonly SandboxTask[], limitMs: number): Promise<SandboxResult[]>;
}

type WorkerAnswer = ({ json: string | null } | { error: string })[];

const TOO_LONG = '運算太久，已經停止。';
const TOO_DEEP = '資料或程式的層數太多。';
const TOO_MUCH_MEMORY = '用掉太多記憶體，已經停止。';

/** A workflow may come from anywhere, so its code runs in a thread and an engine of its own, with limits on both. */
export function createSandbox({ closing, after }: Pick<Background, 'closing' | 'after'>): Sandbox {
  const inTurn = createOneAfterAnother();
  let worker: Worker | null = null;

  const end = () => {
    void worker?.terminate();
    worker = null;
  };
  closing.addEventListener('abort', end);

  const start = () => {
    // The site runs from its sources as well as from one built file, so the thread starts from its text.
    const source = new URL(`data:text/javascript,${encodeURIComponent(workerSource)}`);
    const started = new Worker(source, { workerData: { home: import.meta.url } });
    started.unref();
    return started;
  };

  const ask = (job: object, limitMs: number) =>
    new Promise<WorkerAnswer>((resolve, reject) => {
      closing.throwIfAborted();
      const asked = (worker ??= start());
      let stopWaiting = () => {};
      const finish = (settle: () => void) => {
        stopWaiting();
        closing.removeEventListener('abort', stop);
        asked.off('message', onMessage).off('error', onError);
        settle();
      };
      const give = (error: string) => {
        finish(() => resolve([{ error }]));
        end();
      };
      const stop = () => finish(() => reject(closing.reason as Error));
      const onMessage = (answer: WorkerAnswer | 'began') => {
        // A busy computer takes seconds to start the thread, which is no fault of the code.
        if (answer === 'began') stopWaiting = after(2 * limitMs, () => give(TOO_LONG));
        else finish(() => resolve(answer));
      };
      const onError = (error: Error) => {
        // Only an overflow of the thread's own stack is the fault of the code that it ran.
        if (error instanceof RangeError) return give(TOO_DEEP);
        finish(() => reject(error));
        end();
      };
      closing.addEventListener('abort', stop);
      asked.on('message', onMessage).on('error', onError);
      asked.postMessage(job);
    });

  return {
    run: (scope, tasks, limitMs) =>
      inTurn(async () => {
        if (tasks.length === 0) return [];
        const answer = await ask({ prelude, scope: JSON.stringify(scope), tasks, limitMs }, limitMs);
        return tasks.map((_, at) => resultOf(answer[at] ?? answer[0]!));
      }),
  };
}

function resultOf(answer: WorkerAnswer[number]): SandboxResult {
  if ('error' in answer) return { error: plainWords(answer.error) };
  return { value: answer.json === null ? undefined : (JSON.parse(answer.json) as unknown) };
}

/** Replaces the messages of QuickJS about its limits. */
function plainWords(error: string): string {
  if (error === 'InternalError: interrupted') return TOO_LONG;
  if (error === 'InternalError: out of memory') return TOO_MUCH_MEMORY;
  return /^\w+: stack overflow$/.test(error) ? TOO_DEEP : error.replace(/^Error: /, '');
}
