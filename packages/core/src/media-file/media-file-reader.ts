import * as v from 'valibot';
import { call, endpoint } from '../http/endpoint';
import { type HttpClient, HttpError } from '../http/http-client';
import { drawableAddressOf } from '../web/platform/load-picture';

/** The site reads a stored file here and returns it from its own origin. */
export const MEDIA_FILE_PATH = '/workspace/api/media-file';

export const mediaFileEndpoint = endpoint({
  method: 'GET',
  path: MEDIA_FILE_PATH,
  query: v.object({ url: v.string() }),
  answer: 'bytes',
});

export interface LoadableAddress {
  url: string;
  /** Call it once the address has been loaded or drawn. */
  release(): void;
}

/**
 * The one way to read the bytes of a stored picture or clip. The storage host lets a page draw its files but
 * not read them, so a plain fetch, or a canvas whose pixels are read back, would fail.
 */
export interface MediaFileReader {
  read(url: string): Promise<Blob>;
  /** An address for a picture or video element whose pixels a canvas will read. */
  objectUrl(url: string): Promise<LoadableAddress>;
  /** Without `type`, the file has the type that the response named. */
  toFile(url: string, filename: string, type?: string): Promise<File>;
}

export interface MediaFileReaderParts {
  http(): HttpClient;
  fetch: typeof fetch;
  /** The site's origin. */
  origin: string;
  /** The desktop program must give it: there, a plain site path would be read from the program's own pages. */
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
      return await (await call(http(), mediaFileEndpoint, { query: { url: fullAddressOf(url) } })).blob();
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

/** Whether the page can read the address without the site's help. */
export function readsDirectly(address: string, pageOrigin: string): boolean {
  if (address.startsWith('data:') || address.startsWith('blob:') || isSitePath(address)) return true;
  const parsed = URL.parse(address, pageOrigin);
  // An address that cannot be parsed is fetched as it is, so that the caller sees the fetch's own error.
  return parsed === null || parsed.origin === pageOrigin;
}

const isSitePath = (url: string) => url.startsWith('/') && !url.startsWith('//');

const readFailure = (status: number) => new Error(`讀取圖片失敗（${status}）`);
