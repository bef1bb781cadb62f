import { parentPort, workerData } from 'node:worker_threads';
import { matchFiles, type SearchJob, type SearchWorkerMessage } from './search-job';

/*
 * The thread of one search, built into a file of its own. A slow regular expression blocks only this thread, and the
 * main process can end it from outside.
 */

// In a thread of Electron, a file `*.asar` would otherwise be opened as a folder.
process.noAsar = true;

const post = (message: SearchWorkerMessage) => parentPort?.postMessage(message);

try {
  matchFiles(workerData as SearchJob, (match) => post({ type: 'found', match }));
  post({ type: 'done' });
} catch (error) {
  post({ type: 'failed', message: error instanceof Error ? error.message : String(error) });
}
