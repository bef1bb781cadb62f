import { closeSync, openSync } from 'node:fs';
import { join, parse } from 'node:path';
import { cutToBytes, MOST_NAME_BYTES } from '../cut-to-bytes';

/** If there are more characters after the last dot, they are not a file extension, but a part of the name. */
const LONGEST_ENDING = 20;

/** Splits the name from its extension, and shortens it to what a disk allows. The extension is never shortened. */
function cutName(fileName: string): { name: string; ending: string } {
  const { ext } = parse(fileName);
  const ending = ext.length > LONGEST_ENDING ? '' : ext;
  const beginning = fileName.slice(0, fileName.length - ending.length);
  return { name: cutToBytes(beginning, MOST_NAME_BYTES - Buffer.byteLength(ending)), ending };
}

export function cutFileName(fileName: string): string {
  const { name, ending } = cutName(fileName);
  return name + ending;
}

/**
 * Returns an unused path for a download that is saved without asking, so that it never replaces another file. The
 * empty file is created at once, so that no other download gets the same path.
 */
export function freePathIn(folder: string, fileName: string): string {
  const { name, ending } = cutName(fileName);
  for (let again = 0; ; again += 1) {
    const path = join(folder, again === 0 ? name + ending : `${name} (${again})${ending}`);
    try {
      closeSync(openSync(path, 'wx'));
      return path;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}
