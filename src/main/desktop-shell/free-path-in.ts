import { closeSync, openSync } from 'node:fs';
import { join, parse } from 'node:path';
import { cutToBytes, MOST_NAME_BYTES } from '../cut-to-bytes';

/** Anything longer after the last dot is no file ending, but a part of the name. */
const LONGEST_ENDING = 20;

/**
 * Where a download goes that nobody is asked about: beside the files of the same name, never over them. The file is made
 * at once, empty, so that no other download takes its place.
 */
export function freePathIn(folder: string, fileName: string): string {
  const { ext } = parse(fileName);
  const ending = ext.length > LONGEST_ENDING ? '' : ext;
  const name = cutToBytes(
    fileName.slice(0, fileName.length - ending.length),
    MOST_NAME_BYTES - Buffer.byteLength(ending),
  );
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
