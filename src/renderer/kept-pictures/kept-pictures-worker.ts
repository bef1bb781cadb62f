import type { KeptPicturesMessage } from './kept-pictures-messages';
import { createPictureKeeper } from './picture-keeper';

/**
 * The parts of a service worker's global object that this file uses, because the types of a page do not have them.
 */
interface WorkerWorld {
  addEventListener(type: 'install', listener: (event: InstallEvent) => void): void;
  addEventListener(type: 'activate', listener: (event: LongEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: FetchEvent) => void): void;
  addEventListener(type: 'message', listener: (event: LongEvent & MessageEvent) => void): void;
  skipWaiting(): Promise<void>;
  clients: { claim(): Promise<void> };
}
interface LongEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}
interface InstallEvent extends LongEvent {
  addRoutes(route: { condition: object; source: 'network' }): Promise<void>;
}
interface FetchEvent extends LongEvent {
  request: Request;
  respondWith(answer: Promise<Response>): void;
}

const world = globalThis as unknown as WorkerWorld;
const keeper = createPictureKeeper({ caches, fetch: (...request) => fetch(...request) });

world.addEventListener('install', (event) => {
  // Only pictures pass through the worker. Everything else would have to wait until it runs, even the page itself.
  const allButPictures = { not: { requestDestination: 'image' } };
  event.waitUntil(event.addRoutes({ condition: allButPictures, source: 'network' }));
  // A new build's worker replaces the old one at once, which is safe because it uses the same store.
  event.waitUntil(world.skipWaiting());
});
world.addEventListener('activate', (event) => event.waitUntil(world.clients.claim()));

world.addEventListener('fetch', (event) => {
  const { request } = event;
  const isPictureOfAnotherHost =
    request.destination === 'image' && new URL(request.url).origin !== location.origin;
  if (!isPictureOfAnotherHost || !request.url.startsWith('http')) return;
  event.respondWith(keeper.answer(request, (work) => event.waitUntil(work)));
});

world.addEventListener('message', (event) => {
  const handled = keeper.receive(event.data as KeptPicturesMessage);
  event.waitUntil(handled.then(() => event.ports[0]?.postMessage('done')));
});
