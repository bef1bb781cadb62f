import * as v from 'valibot';
import { call, endpoint } from '../http/endpoint';
import { type HttpClient, HttpError } from '../http/http-client';
import { drawableAddressOf } from '../web/platform/load-picture';

/** The site reads a stored file and returns it from its own origin. */
const MEDIA_FILE_PATH = '/workspace/api/media-file';

export const mediaFileEndpoint = endpoint({
  method: 'GET',
  path: MEDIA_FILE_PATH,
  query: v.object({ url: v.string() }),
  answer: 'bytes',
});

export interface LoadableAddress {
  url: string;
  /** Call this once the picture has been loaded or drawn. */
  release(): void;
}

/**
 * Reads the bytes of stored pictures and clips. Use it instead of `fetch`: the storage host allows a page to show its
 * files, but not to read them, not even through a canvas.
 */
export interface MediaFileReader {
  read(url: string): Promise<Blob>;
  /** An address for a picture or video element that is drawn on a canvas whose pixels are read. */
  objectUrl(url: string): Promise<LoadableAddress>;
  /** Without `type`, the file has the type from the response. */
  toFile(url: string, filename: string, type?: string): Promise<File>;
}

export interface MediaFileReaderParts {
  http(): HttpClient;
  fetch: typeof fetch;
  /** The site's origin. */
  origin: string;
  /** Required in the desktop program, where a path without a host would be read from the program's own files. */
  pageOrigin?: string;
}

export function createMediaFileReader(parts: MediaFileReaderParts): MediaFileReader {
  const { http, fetch, origin, pageOrigin = origin } = parts;
  const fullAddressOf = (url: string) => (isSitePath(url) ? origin + url : url);
  const isDirect = (url: string) => readsDirectly(fullAddressOf(url), pageOrigin);

  async function read(url: string): Promise<Blob> {
    if (isDirect(url)) {
      const response = await fetch(url);
      if (!response.ok) throw readFailure(response.status);
      return response.blob();
    }
    try {
      return await call(http(), mediaFileEndpoint, { query: { url: fullAddressOf(url) } });
    } catch (error) {
      throw error instanceof HttpError ? readFailure(error.status) : error;
    }
  }

  return {
    read,
    async objectUrl(url) {
      if (isDirect(url)) return { url, release() {} };
      return drawableAddressOf(await read(url));
    },
    async toFile(url, filename, type) {
      const bytes = await read(url);
      return new File([bytes], filename, { type: type ?? bytes.type });
    },
  };
}

/** Whether the page can read the address without the help of the site. */
function readsDirectly(address: string, pageOrigin: string): boolean {
  if (address.startsWith('data:') || address.startsWith('blob:') || isSitePath(address)) return true;
  const parsed = URL.parse(address, pageOrigin);
  // An invalid address is fetched directly, so that the caller gets the error of `fetch`.
  return parsed === null || parsed.origin === pageOrigin;
}

const isSitePath = (url: string) => url.startsWith('/') && !url.startsWith('//');

const readFailure = (status: number) => new Error(`讀取圖片失敗（${status}）`);
