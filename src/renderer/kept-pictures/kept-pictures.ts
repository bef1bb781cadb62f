import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { whenIdle } from '@velmora/core/web/when-idle';
import { KEPT_PICTURES_STORE, type KeptPicturesMessage } from './kept-pictures-messages';
// oxlint-disable-next-line import/default -- the build replaces this with the address of the built worker
import workerScript from './kept-pictures-worker?worker&url';

const CLEAR_TIMEOUT_MS = 5_000;

/**
 * Starts the service worker that returns stored copies of the site's pictures. Without it, pictures need a connection
 * to the site.
 */
export function registerKeptPictures(): void {
  // This can wait: the worker of an earlier start is still active, and at the first start there are no copies yet.
  whenIdle(() => {
    navigator.serviceWorker.register(workerScript).catch((error: unknown) => {
      console.warn('[kept-pictures] the pictures of the site are not kept:', error);
    });
  });
}

/** Tells the worker which addresses are the site's pictures. */
export const tellPictureAddresses = (addresses: readonly string[]) => tell({ kind: 'addresses', addresses });

export const forgetKeptPicture = (address: string) => tell({ kind: 'forget', address });

export async function clearKeptPictures(): Promise<void> {
  const worker = (await navigator.serviceWorker.getRegistration())?.active;
  // If there is a worker, it must clear the store itself, because it may be about to store another picture.
  if (worker) await withinTime(() => askToClear(worker), CLEAR_TIMEOUT_MS, systemTimers);
  else await caches.delete(KEPT_PICTURES_STORE);
}

function tell(message: KeptPicturesMessage): void {
  const { controller, ready } = navigator.serviceWorker;
  // Sent at once if possible, so that the next pictures are recognised.
  if (controller) controller.postMessage(message);
  else void ready.then(({ active }) => active?.postMessage(message));
}

function askToClear(worker: ServiceWorker): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.addEventListener('message', () => {
      port1.close();
      resolve();
    });
    port1.start();
    worker.postMessage({ kind: 'clear' } satisfies KeptPicturesMessage, [port2]);
  });
}
