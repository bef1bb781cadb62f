import { closeSync, openSync } from 'node:fs';
import { join, parse } from 'node:path';

/**
 * Where a download goes that nobody is asked about: beside the files of the same name, never over them. The file is made
 * at once, empty, so that no other download takes its place.
 */
export function freePathIn(folder: string, fileName: string): string {
  const { name, ext } = parse(fileName);
  for (let again = 0; ; again += 1) {
    const path = join(folder, again === 0 ? fileName : `${name} (${again})${ext}`);
    try {
      closeSync(openSync(path, 'wx'));
      return path;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}
