import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Figure } from './kit/figure';

const PAGES = join(import.meta.dirname, '../dist/pages');

/** What a page loads before its first screen stands, in kilobytes of script. */
export default function benchFirstLoad(): Figure[] {
  const [, entry] = readFileSync(join(PAGES, 'index.html'), 'utf8').match(/src="\/assets\/([^"]+\.js)/)!;
  const workspace = readdirSync(join(PAGES, 'assets')).find((name) => name.startsWith('signed-in-handlers'));
  const whole: Figure = {
    name: 'the script of the workspace',
    value: kilobytesOf([entry!, workspace!]),
    unit: 'kB',
    most: 520,
  };
  return [
    whole,
    { name: 'the same, gzipped', value: kilobytesOf([entry!, workspace!], gzipSync), unit: 'kB' },
    { name: 'the script of the Login Screen', value: kilobytesOf([entry!]), unit: 'kB', against: whole },
  ];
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
