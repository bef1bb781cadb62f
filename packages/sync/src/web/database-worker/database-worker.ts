// The sync client's own worker, which starts as it is loaded. Its package exports only a prebuilt copy, which
// does not find its WebAssembly file once it is bundled again.
import '../../../../../node_modules/@powersync/web/lib/worker/worker.js';
import { commitLinesTogether } from './commit-lines-together';
import { FileWasDamaged, onFatalFailure } from './end-after-failure';
import { lifeLocksOf, END_TEMPORARY_WORKER, STORAGE_FAILED } from './life-lock';
import { installFasterSqlite } from './faster-sqlite';
import { spaceOutRetries } from './sync-retries';
import { writePagesTogether } from './write-pages-together';

installFasterSqlite();
writePagesTogether();
commitLinesTogether();
spaceOutRetries();

/** This lock is the only way for a page to notice that the worker has ended. */
const lifeLock = new Promise<string>((resolve) => {
  const name = lifeLocksOf(self.name) + crypto.randomUUID();
  void navigator.locks.request(name, () => new Promise(() => resolve(name)));
});

const pages: MessagePort[] = [];
self.addEventListener('connect', (event) => {
  const [port] = (event as MessageEvent).ports;
  pages.push(port!);
  const told = lifeLock.then((name) => port!.postMessage(name));
  port!.addEventListener('message', ({ data }) => {
    if (data === END_TEMPORARY_WORKER) void told.then(() => self.close());
  });
});

// After a fatal failure, this worker ends, and the pages open the database in a new one, as after a crash.
onFatalFailure((error) => {
  console.warn('[sync] the local database has failed:', error);
  if (!(error instanceof WebAssembly.RuntimeError || error instanceof FileWasDamaged))
    for (const page of pages) page.postMessage(STORAGE_FAILED);
  self.close();
});
