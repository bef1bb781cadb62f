import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import {
  kilobytesOf,
  scriptOf,
  withImports,
  WORKSPACE_LIMIT_KB,
  workspaceScripts,
} from '../bench/kit/script-size';

const PAGES = join(import.meta.dirname, '../dist/pages');

/** The first argument of `new URL('…', import.meta.url)`, which is how scripts name workers and WebAssembly. */
const ASKED_FOR = /new URL\(\s*(["'`])([^"'`$]+)\1\s*,[^()]*import\.meta\.url/g;

test('the pages ship each file that their scripts load by address, the worker of the local database too', async () => {
  const shipped = new Set(
    (await readdir(PAGES, { recursive: true })).map((path) => `/${path.replaceAll('\\', '/')}`),
  );
  const asked = new Set<string>();
  for (const script of [...shipped].filter((path) => path.endsWith('.js')))
    for (const [, , address] of (await readFile(join(PAGES, script), 'utf8')).matchAll(ASKED_FOR))
      asked.add(new URL(address!, `http://pages${script}`).pathname);

  // Without them the database never opens, and nothing on the screen says why.
  const needed = [
    /\/database-worker-[^/]+\.js$/,
    /\/wa-sqlite-jspi-[^/]+\.wasm$/,
    /\/wa-sqlite-async-[^/]+\.wasm$/,
  ];
  for (const file of needed) expect([...asked].filter((path) => file.test(path))).toHaveLength(1);
  expect([...asked].filter((path) => !shipped.has(path))).toEqual([]);
});

test('the main process ships its search worker as a file that needs no other', async () => {
  const worker = await readFile(join(PAGES, '../main/search-worker.cjs'), 'utf8');
  const required = [...worker.matchAll(/require\("([^"]+)"\)/g)].map(([, name]) => name!);
  expect(required).toContain('node:worker_threads');
  expect(required.filter((name) => !name.startsWith('node:'))).toEqual([]);
});

test('under Electron, the main process uses file functions that treat an `*.asar` as an ordinary file', async () => {
  const main = await readFile(join(PAGES, '../main/electron-main.cjs'), 'utf8');
  const required = [...main.matchAll(/require\("([^"]+)"\)/g)].map(([, name]) => name!);
  expect(required).toContain('original-fs');
  expect(required.filter((name) => name.startsWith('node:fs'))).toEqual([]);
});

test('no page is painted before its script has set the theme, which would flash white in the dark one', async () => {
  for (const name of ['index.html', 'find-bar.html']) {
    expect(await readFile(join(PAGES, name), 'utf8')).toMatch(/<script type="module"[^>]* blocking="render"/);
  }
});

test('the page fetches all scripts of the workspace and of the first app at once, not one after another', async () => {
  const page = await readFile(join(PAGES, 'index.html'), 'utf8');
  const needed = withImports([...workspaceScripts(), scriptOf('stage-first-app')]);
  expect([...needed.keys()].filter((name) => !page.includes(`/assets/${name}"`))).toEqual([]);
});

test('the workspace without an app stays within its limit of script', () => {
  expect(kilobytesOf(workspaceScripts())).toBeLessThanOrEqual(WORKSPACE_LIMIT_KB);
});
