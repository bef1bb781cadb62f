/*
 * Treats a folder as a plain map from path to text, and answers questions about it without
 * touching a disk. A path from outside goes through `pathInside` first, because the lookups and
 * listings compare it literally with the map's keys. Folders exist merely as prefixes of those
 * keys. Both comparisons keep a missing file (undefined) apart from an empty one, which decides
 * between added, deleted and changed.
 */
import type { FolderChange, FolderEntry } from '@velmora/core/platform/local-folder-actions';
import { posix } from 'node:path';
import type { Files } from '../rows';

const CONTEXT_LINES = 3;

export const isBinary = (text: string) => text.includes('\0');

/**
 * The own-property check keeps a path such as "constructor" from finding what the object inherits.
 */
export const textAt = (files: Files, path: string) => (Object.hasOwn(files, path) ? files[path] : undefined);

/** Returns the path as `Files` contains it, "" for the folder itself, or null if it leads outside. */
export function pathInside(path: string): string | null {
  // "./src/" becomes "src", and "." becomes "". The lookbehind spares a lone "/", so that the next
  // line still sees it as absolute and returns null.
  const plain = posix.normalize(path).replace(/^\.\/?$|(?<=.)\/$/, '');
  return /^(\/|\.\.(\/|$))/.test(plain) ? null : plain;
}

/**
 * The added slash keeps "src2/a.js" out of "src". A path is not below itself.
 */
export const isBelow = (path: string, folder: string) => folder === '' || path.startsWith(`${folder}/`);

/** Folders first, and then files, each by name. Null if there is no such folder. */
export function levelOf(files: Files, folder: string): FolderEntry[] | null {
  const entries = new Map<string, FolderEntry>();
  for (const [path, text] of Object.entries(files)) {
    if (!isBelow(path, folder)) continue;
    const [name = '', ...deeper] = path.slice(folder === '' ? 0 : folder.length + 1).split('/');
    const entry = { name, path: posix.join(folder, name) };
    entries.set(
      name,
      deeper.length > 0
        ? { ...entry, kind: 'folder' }
        : { ...entry, kind: 'file', size: Buffer.byteLength(text) },
    );
  }
  // A folder without files has no key that could show it, so it counts as missing, but the root
  // may be empty.
  if (entries.size === 0 && folder !== '') return null;
  return [...entries.values()].sort(
    (one, other) =>
      Number(one.kind === 'file') - Number(other.kind === 'file') || one.name.localeCompare(other.name),
  );
}

export function changesBetween(before: Files, after: Files): FolderChange[] {
  return [...new Set([...Object.keys(before), ...Object.keys(after)])]
    .sort()
    .flatMap((path): FolderChange[] => {
      const [was, is] = [textAt(before, path), textAt(after, path)];
      if (was === is) return [];
      return [{ path, state: was === undefined ? 'added' : is === undefined ? 'deleted' : 'changed' }];
    });
}

/** A unified diff of one hunk, from the first line that differs to the last. A missing side is a missing file. */
export function diffBetween(path: string, before: string | undefined, after: string | undefined): string {
  if (before === after) return '';
  const [was, is] = [linesOf(before), linesOf(after)];
  const shorter = Math.min(was.length, is.length);
  let head = 0;
  while (head < shorter && was[head] === is[head]) head += 1;
  let tail = 0;
  // The bound stops the tail from reusing lines of the head: for a, a against a, head is 1 and
  // tail stays 0.
  while (tail < shorter - head && was.at(-1 - tail) === is.at(-1 - tail)) tail += 1;

  const above = was.slice(Math.max(0, head - CONTEXT_LINES), head);
  // Counting from the length keeps this empty when tail is 0, where `slice(-tail)` would return
  // the whole file.
  const below = was.slice(was.length - tail).slice(0, CONTEXT_LINES);
  const [removed, added] = [was.slice(head, was.length - tail), is.slice(head, is.length - tail)];
  const rangeOf = (changed: string[]) => {
    const count = above.length + changed.length + below.length;
    // Line numbers start at 1. With head 5, three lines above, one changed and three below, this
    // gives "3,7"; a side without lines gives "0,0".
    return `${count === 0 ? 0 : head - above.length + 1},${count}`;
  };
  return [
    `--- ${before === undefined ? '/dev/null' : `a/${path}`}`,
    `+++ ${after === undefined ? '/dev/null' : `b/${path}`}`,
    `@@ -${rangeOf(removed)} +${rangeOf(added)} @@`,
    ...above.map((line) => ` ${line}`),
    ...removed.map((line) => `-${line}`),
    ...added.map((line) => `+${line}`),
    ...below.map((line) => ` ${line}`),
    '',
  ].join('\n');
}

/**
 * One final newline ends the last line and starts no new one, so "a\n" is one line. Missing and
 * empty text both give none.
 */
export const linesOf = (text: string | undefined) => (text ? text.replace(/\n$/, '').split('\n') : []);
