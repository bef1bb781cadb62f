import { STORED_FILES_PATH } from '../../kit/file-store';
import type { Site } from '../../kit/site';

const STORED_FILE = new RegExp(`^(?:https?://[^/]+)?${STORED_FILES_PATH}/([\\w-]+)/`);

/**
 * Returns a file's address without the site's own. A body's log is never rewritten, and the site may start on another
 * port next time.
 */
export const pathOfFile = (site: Site, fileId: string) => site.files.urlOf(fileId).slice(site.address.length);

/** The id of the stored file that an address names. */
export const storedFileIdOf = (address: string): string | undefined => STORED_FILE.exec(address)?.[1];

/** Copies the stored file that an address names, and returns the path of the copy. */
export function copyOfStoredFile(site: Site, address: string): string | undefined {
  const file = site.files.get(storedFileIdOf(address) ?? '');
  const bytes = file && site.files.bytes(file.id);
  return bytes && pathOfFile(site, site.files.put(bytes, { name: file.name, type: file.type }).id);
}
