import { existsSync } from 'node:fs';

/**
 * Returns the real path of a file of the program's archive. A few files lie next to the archive, and people may
 * replace them. If a replaced file were read through the archive, it would be cut to the length that the archive has
 * stored.
 */
export function besideTheArchive(filePath: string): string {
  const beside = filePath.replace(/([\\/]app\.asar)(?=[\\/])/, '$1.unpacked');
  return existsSync(beside) ? beside : filePath;
}
