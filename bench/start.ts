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
        workspaceScript: start({
          pageFolder: await buildScriptAlone(folder, 'workspace', [SIGNED_IN]),
          until: { selector: 'p' },
        }),
        withoutApp: start({ pageFolder: await buildPagesWithoutApp(folder) }),
        workspace: start({}),
        sendBoxScript: start({
          pageFolder: await buildScriptAlone(folder, 'send-box', [SIGNED_IN, FIRST_APP]),
          until: { selector: 'p' },
        }),
        sendBox: start({ until: SEND_BOX }),
      },
      ROUNDS,
    );
    const figure = (name: string, value: number, against?: Figure, most?: number): Figure => ({
      name,
      value,
      unit: 'ms',
      against,
      most,
    });
    const empty = figure('an empty window', ms.empty);
    const oneWord = figure('a React page of one word', ms.oneWord, empty);
    const workspaceScript = figure("one word after the workspace's script", ms.workspaceScript, oneWord);
    const sendBoxScript = figure("one word after the send box's script", ms.sendBoxScript, oneWord);
    return [
      empty,
      oneWord,
      figure('the Login Screen', ms.login, oneWord),
      workspaceScript,
      figure('the workspace without an app', ms.withoutApp, workspaceScript, 1.5),
      figure('the workspace, while its first app loads', ms.workspace, workspaceScript),
      sendBoxScript,
      figure("the AI agent's send box", ms.sendBox, sendBoxScript, 2),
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

const SIGNED_IN = '../boot/signed-in-handlers';
const FIRST_APP = '../../../packages/app-ai-agent/src/ai-agent-app';

/**
 * Builds a page that reads and runs as much of the program's script as one of its screens, and then draws one word. A
 * screen is compared with it, since machines differ in how quickly they run script.
 */
function buildScriptAlone(folder: string, name: string, stages: readonly string[]): Promise<string> {
  const load = `
    import '@velmora/ui/theme.css';
    import { createElement } from 'react';
    import { createRoot } from 'react-dom/client';
    import { startTheProgram } from './start-the-program';
    Promise.all([${stages.map((stage) => `import('${stage}')`).join()}]).then((stages) => {
      globalThis.keptByTheBuild = [startTheProgram, stages];
      createRoot(document.getElementById('desktop-app')).render(createElement('p', null, '工作'));
    });`;
  return buildPages(join(folder, name), (id) => (id.endsWith('/renderer/main/main.ts') ? load : null));
}

/** Builds the program's own pages, but with an empty app in place of the one that is open after the start. */
function buildPagesWithoutApp(folder: string): Promise<string> {
  const empty = 'export default () => null;';
  return buildPages(join(folder, 'without-app'), (id) => (id.endsWith('/ai-agent-app.tsx') ? empty : null));
}

/** Builds the program's own pages. `load` returns the code of a module that has other code than the program's. */
async function buildPages(outDir: string, load: (id: string) => string | null): Promise<string> {
  await build({
    configFile: join(import.meta.dirname, '../vite.config.ts'),
    logLevel: 'error',
    plugins: [{ name: 'other-code', enforce: 'pre', load }],
    build: { outDir },
  });
  return outDir;
}
