/*
 * Runs the reader with one fake `fetch` that serves both its direct reads and the HTTP client for
 * the site. `asked` records every request in order, and the `Authorization` header tells the two
 * ways apart, because direct reads carry no token. Each test builds its own reader, so nothing is
 * shared between them.
 */
import { describe, expect, it } from 'vitest';
import { createHttpClient } from '../http/http-client';
import { createMediaFileReader } from './media-file-reader';

const SITE = 'https://site.test';
const DESKTOP = 'https://program.test';
/**
 * The address is encoded whole, or the `&c=2` of a stored file would become a parameter of the
 * site's own request.
 */
const throughSite = (address: string) =>
  `${SITE}/workspace/api/media-file?url=${encodeURIComponent(address)}`;

function readerOf({ pageOrigin = SITE, status = 200 } = {}) {
  const asked: { url: unknown; signedIn: boolean }[] = [];
  const fetch: typeof globalThis.fetch = async (url, init) => {
    asked.push({ url, signedIn: new Headers(init?.headers).has('Authorization') });
    return new Response('bytes', { status, headers: { 'Content-Type': 'image/png' } });
  };
  const http = createHttpClient({
    baseUrl: SITE,
    fetch,
    tokens: { token: () => 'secret', ensure: async () => 'secret' },
  });
  return { asked, reader: createMediaFileReader({ http: () => http, fetch, origin: SITE, pageOrigin }) };
}

describe('the media file reader', () => {
  it.each([
    ['data:image/png;base64,AA==', DESKTOP, null],
    ['blob:https://other.test/1', DESKTOP, null],
    ['/storage/a.png', SITE, null],
    ['http://[', SITE, null],
    ['/storage/a.png', DESKTOP, `${SITE}/storage/a.png`],
    ['https://storage.test/a.png?b=1&c=2', SITE, 'https://storage.test/a.png?b=1&c=2'],
    ['//storage.test/a.png', SITE, '//storage.test/a.png'],
  ])('reads %s on a page of %s, and sends the token only to the site', async (url, pageOrigin, relayed) => {
    const { reader, asked } = readerOf({ pageOrigin });
    expect(await (await reader.read(url)).text()).toBe('bytes');
    expect(asked).toEqual([{ url: relayed ? throughSite(relayed) : url, signedIn: relayed !== null }]);
  });

  // The two addresses fail in different branches, one on `response.ok` and one on the client's
  // `HttpError`, but give the same message.
  it.each(['/a.png', 'https://storage.test/a.png'])('names the status when %s is refused', async (url) => {
    await expect(readerOf({ status: 403 }).reader.read(url)).rejects.toThrow('讀取圖片失敗（403）');
  });

  it('uses an object URL only for pictures from another host, and releases it', async () => {
    const { reader } = readerOf();
    expect((await reader.objectUrl('/a.png')).url).toBe('/a.png');

    const made = await reader.objectUrl('https://storage.test/a.png');
    // This is the global `fetch`, not the fake one, so it really reads the object URL and fails
    // once that is released.
    expect(await (await fetch(made.url)).text()).toBe('bytes');
    made.release();
    await expect(fetch(made.url)).rejects.toThrow(TypeError);
  });

  it('a file has the type from the response unless another one is given', async () => {
    const { reader } = readerOf();
    expect(await reader.toFile('/a', 'a.png')).toMatchObject({ name: 'a.png', type: 'image/png' });
    expect((await reader.toFile('/a', 'a.svg', 'image/svg+xml')).type).toBe('image/svg+xml');
  });
});
