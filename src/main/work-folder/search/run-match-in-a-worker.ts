import { Worker } from 'node:worker_threads';
import type { Match, SearchJob, SearchWorkerMessage } from './search-job';

/** Calls `found` with each match, and settles when the job is done or the signal is aborted. */
export type RunMatch = (job: SearchJob, signal: AbortSignal, found: (match: Match) => void) => Promise<void>;

/** `workerPath` is the built file of `search-worker.ts`. */
export function runMatchInAWorker(workerPath: string): RunMatch {
  return (job, signal, found) =>
    new Promise((resolve, reject) => {
      if (signal.aborted) return resolve();
      const worker = new Worker(workerPath, { workerData: job });

      function finish(error?: Error): void {
        signal.removeEventListener('abort', stop);
        worker.off('message', handle);
        void worker.terminate();
        if (error) reject(error);
        else resolve();
      }
      function stop(): void {
        finish();
      }
      function handle(message: SearchWorkerMessage): void {
        if (message.type === 'found') found(message.match);
        else finish(message.type === 'failed' ? new Error(message.message) : undefined);
      }

      signal.addEventListener('abort', stop);
      // The listener for errors is never removed. Without one, a late error would be thrown in the main process.
      worker.on('message', handle).on('error', finish).on('exit', stop);
    });
}
