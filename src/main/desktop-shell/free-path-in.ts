import { closeSync, openSync } from 'node:fs';
import { join, parse } from 'node:path';
import { cutToBytes, MOST_NAME_BYTES } from '../cut-to-bytes';

/** Anything longer after the last dot is no file ending, but a part of the name. */
const LONGEST_ENDING = 20;

/** The name in two parts, cut to what a disk takes. The ending stays whole. */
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
 * Where a download goes that nobody is asked about: beside the files of the same name, never over them. The file is made
 * at once, empty, so that no other download takes its place.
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
