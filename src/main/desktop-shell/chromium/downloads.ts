import { createWriteStream } from 'node:fs';
import { copyFile, mkdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { freePathIn } from '../free-path-in';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Session } from './protocol';

export interface Downloads {
  /** Downloads an address with the program's cookies. The person chooses where to save it. */
  save(address: string, name: string): void;
}

interface DownloadParts {
  browser: Session;
  /** Where the browser saves a download until the person has chosen a place. */
  browserFolder: string;
  downloadsFolder: string;
  askWhere: (path: string) => Promise<string | null>;
  tellFailed: (name: string) => void;
}

export async function followDownloads({
  browser,
  browserFolder,
  downloadsFolder,
  askWhere,
  tellFailed,
}: DownloadParts): Promise<Downloads> {
  const begun = new Map<string, { name: string; isMadeOnPage: boolean }>();
  const warn = (error: unknown) => console.warn('The download failed:', error);
  const failedAs = (name: string) => (error: unknown) => {
    warn(error);
    tellFailed(name);
  };
  const ask = (name: string) => askWhere(join(downloadsFolder, basename(name)));
  const placeOf = async ({ name, isMadeOnPage }: { name: string; isMadeOnPage: boolean }) => {
    if (!isMadeOnPage) return ask(name);
    try {
      await mkdir(downloadsFolder, { recursive: true });
      return freePathIn(downloadsFolder, basename(name));
    } catch {
      return ask(name);
    }
  };

  browser.on<{ guid: string; url: string; suggestedFilename: string }>(
    'Browser.downloadWillBegin',
    ({ guid, url, suggestedFilename: name }) =>
      begun.set(guid, { name, isMadeOnPage: url.startsWith('blob:') }),
  );
  browser.on<{ guid: string; state: string }>('Browser.downloadProgress', ({ guid, state }) => {
    const download = begun.get(guid);
    if (state !== 'completed' || !download) return;
    begun.delete(guid);
    const written = join(browserFolder, guid);
    placeOf(download)
      .then((path) => (path ? copyFile(written, path) : undefined))
      .catch(failedAs(download.name))
      .finally(() => rm(written, { force: true }))
      .catch(warn);
  });
  await browser.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: browserFolder,
    eventsEnabled: true,
  });

  async function cookiesOf(address: string): Promise<string> {
    const { hostname, pathname, protocol } = new URL(address);
    const { cookies } = await browser.send<{
      cookies: { name: string; value: string; domain: string; path: string; secure: boolean }[];
    }>('Storage.getCookies');
    return cookies
      .filter(
        ({ domain, path, secure }) =>
          (domain === hostname || (domain.startsWith('.') && `.${hostname}`.endsWith(domain))) &&
          pathname.startsWith(path) &&
          (!secure || protocol === 'https:'),
      )
      .map(({ name, value }) => `${name}=${value}`)
      .join('; ');
  }

  async function save(address: string, name: string): Promise<void> {
    const path = await ask(name);
    if (!path) return;
    const response = await fetch(address, { headers: { cookie: await cookiesOf(address) } });
    if (!response.ok || !response.body) throw new Error(`${address} answered ${response.status}`);
    await mkdir(join(path, '..'), { recursive: true });
    await pipeline(Readable.fromWeb(response.body as never), createWriteStream(path));
  }

  return { save: (address, name) => void save(address, name).catch(failedAs(name)) };
}
