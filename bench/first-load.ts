import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

const PAGES = join(import.meta.dirname, '../dist/pages');

/** What a page loads before it can draw anything, in kilobytes of script. */
export function benchFirstLoad(): Record<string, number> {
  const page = readFileSync(join(PAGES, 'index.html'), 'utf8');
  const scripts = new Set<string>();
  const follow = (name: string) => {
    if (scripts.has(name)) return;
    scripts.add(name);
    const code = readFileSync(join(PAGES, 'assets', name), 'utf8');
    for (const [, imported] of code.matchAll(/(?:from|import)\s?["']\.\/([^"']+\.js)["']/g))
      follow(imported!);
  };
  for (const [, name] of page.matchAll(/assets\/([^"]+\.js)/g)) follow(name!);

  const texts = [...scripts].map((name) => readFileSync(join(PAGES, 'assets', name)));
  const sizeOf = (read: (text: Buffer) => number) => texts.reduce((sum, text) => sum + read(text), 0) / 1000;
  return {
    firstLoadKilobytes: sizeOf((text) => text.length),
    firstLoadKilobytesGzipped: sizeOf((text) => gzipSync(text).length),
  };
}
