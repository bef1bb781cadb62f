import { existsSync } from 'node:fs';

/**
 * Where a file of the program's archive lies now. People may replace the few that were left beside the archive. Read
 * through it, a replaced one would be cut to the length that the archive remembers.
 */
export function besideTheArchive(filePath: string): string {
  const beside = filePath.replace(/([\\/]app\.asar)(?=[\\/])/, '$1.unpacked');
  return existsSync(beside) ? beside : filePath;
}
