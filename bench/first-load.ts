import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

const PAGES = join(import.meta.dirname, '../dist/pages');

/** What a page loads before its first screen stands, in kilobytes of script. */
export function benchFirstLoad(): Record<string, number> {
  const [, entry] = readFileSync(join(PAGES, 'index.html'), 'utf8').match(/src="\/assets\/([^"]+\.js)/)!;
  const workspace = readdirSync(join(PAGES, 'assets')).find((name) => name.startsWith('signed-in-handlers'));
  return {
    loginScreenKilobytes: kilobytesOf([entry!]),
    workspaceKilobytes: kilobytesOf([entry!, workspace!]),
    workspaceKilobytesGzipped: kilobytesOf([entry!, workspace!], gzipSync),
  };
}

/** Of the scripts, and of everything that they import. */
function kilobytesOf(names: readonly string[], packed = (text: Buffer) => text): number {
  const scripts = new Map<string, Buffer>();
  const follow = (name: string) => {
    if (scripts.has(name)) return;
    const text = readFileSync(join(PAGES, 'assets', name));
    scripts.set(name, text);
    for (const [, imported] of text.toString().matchAll(/(?:from|import)\s?["']\.\/([^"']+\.js)["']/g)) {
      follow(imported!);
    }
  };
  names.forEach(follow);
  return [...scripts.values()].reduce((sum, text) => sum + packed(text).length, 0) / 1000;
}
