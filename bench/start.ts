import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import { build } from 'vite';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { mediansOf, type Figure } from './kit/figure';
import { openProgram, SEND_BOX, type OpenProgramOptions } from './kit/open-program';

/** Starts differ by a tenth from each other, so the usual five rounds give no steady ratio. */
const ROUNDS = 13;

/**
 * Measures how long a start takes once the browser is ready, and how long the same main process takes to show simpler
 * pages.
 */
export default async function benchStart(): Promise<Figure[]> {
  const site = await startPracticeSite();
  const folder = await mkdtemp(join(tmpdir(), 'velmora-bench-'));
  const start = (options: Omit<OpenProgramOptions, 'site'>) => async () => {
    const { startMs, close } = await openProgram({ site, ...options });
    await close();
    return startMs;
  };

  try {
    const ms = await mediansOf(
      {
        empty: start({ pageFolder: await writeEmptyPage(folder), until: { selector: 'p' } }),
        oneWord: start({ pageFolder: await buildOneWordPage(folder), until: { selector: 'p' } }),
        login: start({ as: null, until: { selector: '[data-test=login-screen]' } }),
        withoutApp: start({ pageFolder: await buildPagesWithoutApp(folder) }),
        workspace: start({}),
        sendBox: start({ until: SEND_BOX }),
      },
      ROUNDS,
    );
    const empty: Figure = { name: 'an empty window', value: ms.empty, unit: 'ms' };
    const oneWord: Figure = {
      name: 'a React page of one word',
      value: ms.oneWord,
      unit: 'ms',
      against: empty,
    };
    return [
      empty,
      oneWord,
      { name: 'the Login Screen', value: ms.login, unit: 'ms', against: oneWord },
      {
        name: 'the workspace without an app',
        value: ms.withoutApp,
        unit: 'ms',
        against: oneWord,
        most: 1.55,
      },
      { name: 'the workspace, while its first app loads', value: ms.workspace, unit: 'ms', against: oneWord },
      { name: "the AI agent's send box", value: ms.sendBox, unit: 'ms', against: oneWord, most: 2 },
    ];
  } finally {
    await site.close();
    await rm(folder, { recursive: true, force: true });
  }
}

async function writeEmptyPage(folder: string): Promise<string> {
  const pageFolder = join(folder, 'empty');
  await mkdir(pageFolder);
  await writeFile(join(pageFolder, 'index.html'), '<!doctype html><head></head><p>');
  return pageFolder;
}

async function buildOneWordPage(folder: string): Promise<string> {
  const outDir = join(folder, 'one-word');
  await build({
    configFile: false,
    root: join(import.meta.dirname, 'kit/one-word'),
    logLevel: 'error',
    plugins: [tailwindcss()],
    resolve: { tsconfigPaths: true },
    build: { outDir, assetsInlineLimit: 0 },
  });
  return outDir;
}

/** Builds the program's own pages, but with an empty app in place of the one that is open after the start. */
async function buildPagesWithoutApp(folder: string): Promise<string> {
  const outDir = join(folder, 'without-app');
  const load = (id: string) => (id.endsWith('/ai-agent-app.tsx') ? 'export default () => null;' : null);
  await build({
    configFile: join(import.meta.dirname, '../vite.config.ts'),
    logLevel: 'error',
    plugins: [{ name: 'empty-app', enforce: 'pre', load }],
    build: { outDir },
  });
  return outDir;
}
