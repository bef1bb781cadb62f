// The sync client's own worker, which starts as it is loaded. Its package exports only a prebuilt copy, which
// does not find its WebAssembly file once it is bundled again.
import '../../../../../node_modules/@powersync/web/lib/worker/worker.js';
import { lifeLocksOf } from './life-lock';
import { spaceOutRetries } from './sync-retries';

spaceOutRetries();

/** Nothing else tells a page that the worker has died. */
const lifeLock = new Promise<string>((resolve) => {
  const name = lifeLocksOf(self.name) + crypto.randomUUID();
  void navigator.locks.request(name, () => new Promise(() => resolve(name)));
});

self.addEventListener('connect', (event) => {
  const [port] = (event as MessageEvent).ports;
  void lifeLock.then((name) => port!.postMessage(name));
});
