import { isSitePicture } from '@velmora/core/media-file/site-picture';
import { KEPT_PICTURES_STORE, type KeptPicturesMessage } from './kept-pictures-messages';

export interface PictureKeeper {
  /**
   * Returns the response for a picture that a page shows. Pictures of the site come from their copies, others are
   * fetched as usual. `waitFor` gets the work that continues after the response.
   */
  answer(request: Request, waitFor: (work: Promise<unknown>) => void): Promise<Response>;
  receive(message: KeptPicturesMessage): Promise<void>;
}

export interface PictureKeeperParts {
  caches: CacheStorage;
  fetch: typeof fetch;
}

/** The store only accepts web addresses, and the program's own origin is not one. */
const ADDRESSES_KEY = 'https://kept-pictures.invalid/addresses';

/** Stores copies of the site's pictures, each under the picture's own address. */
export function createPictureKeeper({ caches, fetch }: PictureKeeperParts): PictureKeeper {
  /** The browser ends the worker whenever it is idle, so the addresses are also in the store. */
  let siteAddresses: Promise<readonly string[]> | null = null;
  let clears = 0;

  const kept = (address: string) =>
    caches.match(address, { cacheName: KEPT_PICTURES_STORE, ignoreVary: true });

  async function readAddresses(): Promise<readonly string[]> {
    const stored = await kept(ADDRESSES_KEY);
    return stored ? ((await stored.json()) as string[]) : [];
  }

  async function keep(address: string, response: Response, begunAt: number): Promise<void> {
    if (clears !== begunAt) return;
    const store = await caches.open(KEPT_PICTURES_STORE);
    await store.put(address, response);
  }

  async function answerSitePicture(
    request: Request,
    waitFor: (work: Promise<unknown>) => void,
  ): Promise<Response> {
    const copy = await kept(request.url);
    if (copy && (copy.type !== 'opaque' || request.mode === 'no-cors')) return copy;

    const begunAt = clears;
    const response = await fetchReadable(request);
    if (response.ok || response.type === 'opaque') {
      // If the disk is full, the picture is still shown.
      waitFor(keep(request.url, response.clone(), begunAt).catch(() => {}));
    }
    return response;
  }

  /**
   * The store counts a response that the page may not read as several megabytes. So this first requests a readable
   * one, whatever the page has requested.
   */
  async function fetchReadable(request: Request): Promise<Response> {
    if (request.mode === 'no-cors') {
      try {
        return await fetch(request.url, { mode: 'cors', credentials: 'omit' });
      } catch {
        // Either the host does not allow reading, or it cannot be reached. The next line finds out which.
      }
    }
    return fetch(request);
  }

  return {
    async answer(request, waitFor) {
      try {
        siteAddresses ??= readAddresses();
        const isOfTheSite = isSitePicture(request.url, await siteAddresses);
        return await (isOfTheSite ? answerSitePicture(request, waitFor) : fetch(request));
      } catch {
        return Response.error();
      }
    },

    async receive(message) {
      if (message.kind === 'addresses') {
        siteAddresses = Promise.resolve(message.addresses);
        await keep(ADDRESSES_KEY, Response.json(message.addresses), clears);
      } else if (message.kind === 'forget') {
        const store = await caches.open(KEPT_PICTURES_STORE);
        await store.delete(message.address, { ignoreVary: true });
      } else {
        clears += 1;
        siteAddresses = Promise.resolve([]);
        await caches.delete(KEPT_PICTURES_STORE);
      }
    },
  };
}
