import type { KeptPicturesMessage } from './kept-pictures-messages';
import { createPictureKeeper } from './picture-keeper';

/** What this file uses of a service worker's world, which the types of a page lack. */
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
  // Only pictures pass through the worker. Everything else, and the page itself, would have to wait until it runs.
  const allButPictures = { not: { requestDestination: 'image' } };
  event.waitUntil(event.addRoutes({ condition: allButPictures, source: 'network' }));
  // A new build's worker takes over at once: it keeps the same store.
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
  const heard = keeper.hear(event.data as KeptPicturesMessage);
  event.waitUntil(heard.then(() => event.ports[0]?.postMessage('done')));
});
