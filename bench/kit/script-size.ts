import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const PAGES = join(import.meta.dirname, '../../dist/pages');

export const WORKSPACE_LIMIT_KB = 540;

/** The scripts that load for a signed-in person before the shell is shown. They contain no app's code. */
export const workspaceScripts = () => [entryScript(), scriptOf('stage-workspace')];

/** The script that `index.html` names. */
export function entryScript(): string {
  return readFileSync(join(PAGES, 'index.html'), 'utf8').match(/src="\/assets\/(index-[^"]+\.js)/)![1]!;
}

/** The built script of a stage of the start, as `vite.config.ts` names it. */
export function scriptOf(stage: string): string {
  return readdirSync(join(PAGES, 'assets')).find((name) => name.startsWith(stage) && name.endsWith('.js'))!;
}

/** The size of the scripts and of everything that they import. */
export function kilobytesOf(names: readonly string[], packed = (text: Buffer) => text): number {
  return [...withImports(names).values()].reduce((sum, text) => sum + packed(text).length, 0) / 1000;
}

/** The scripts and everything that they import, by name. */
export function withImports(names: readonly string[]): Map<string, Buffer> {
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
  return scripts;
}

/** For each library that only some screens need, a text that its built script holds. */
const LARGE_LIBRARIES = {
  Konva: 'konvajs-content',
  ProseMirror: 'ProseMirror-',
  CodeMirror: 'cm-content',
  'React Flow': 'react-flow__',
};

/** The large libraries in scripts that a page has fetched, given by their paths. */
export function largeLibrariesIn(paths: readonly string[]): string[] {
  const scripts = paths.filter((path) => /^\/assets\/.*\.js$/.test(path));
  const texts = [...new Set(scripts)].map((path) => readFileSync(join(PAGES, path), 'utf8'));
  return Object.entries(LARGE_LIBRARIES)
    .filter(([, mark]) => texts.some((text) => text.includes(mark)))
    .map(([name]) => name);
}
