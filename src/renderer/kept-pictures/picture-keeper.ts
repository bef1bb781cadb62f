import { isSitePicture } from '@velmora/core/media-file/site-picture';
import { KEPT_PICTURES_STORE, type KeptPicturesMessage } from './kept-pictures-messages';

export interface PictureKeeper {
  /**
   * Answers a picture that a page shows: a picture of the site from its copy, every other one as the page engine
   * would. `waitFor` is told what goes on after the answer.
   */
  answer(request: Request, waitFor: (work: Promise<unknown>) => void): Promise<Response>;
  hear(message: KeptPicturesMessage): Promise<void>;
}

export interface PictureKeeperParts {
  caches: CacheStorage;
  fetch: typeof fetch;
}

/** The store takes web addresses alone, and the program's own origin is none. */
const ADDRESSES_KEY = 'https://kept-pictures.invalid/addresses';

/** Keeps a copy of each picture of the site under the picture's own address. */
export function createPictureKeeper({ caches, fetch }: PictureKeeperParts): PictureKeeper {
  /** The worker ends whenever nothing happens, so what it was told lies in the store too. */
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
      // A full disk keeps no picture from being shown.
      waitFor(keep(request.url, response.clone(), begunAt).catch(() => {}));
    }
    return response;
  }

  /**
   * An answer that the page may not read counts for megabytes in the store, so a readable one is asked for first,
   * whatever the page asked for.
   */
  async function fetchReadable(request: Request): Promise<Response> {
    if (request.mode === 'no-cors') {
      try {
        return await fetch(request.url, { mode: 'cors', credentials: 'omit' });
      } catch {
        // The host allows no reading, or nobody answers: the next line tells which.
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

    async hear(message) {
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
