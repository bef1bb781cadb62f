import { parentPort, workerData } from 'node:worker_threads';
import { matchFiles, type SearchJob, type SearchWorkerMessage } from './search-job';

/*
 * The thread of one search, built into its own file. A slow regular expression only blocks this thread, and the main
 * process can end it.
 */

// Without this, Electron would open a file named `*.asar` as a folder.
process.noAsar = true;

const post = (message: SearchWorkerMessage) => parentPort?.postMessage(message);

try {
  matchFiles(workerData as SearchJob, (match) => post({ type: 'found', match }));
  post({ type: 'done' });
} catch (error) {
  post({ type: 'failed', message: error instanceof Error ? error.message : String(error) });
}
