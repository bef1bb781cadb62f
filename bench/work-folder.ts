import { execFile } from 'node:child_process';
import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { systemTimers } from '@velmora/core/time/timers';
import { createGit } from '../src/main/work-folder/git/create-git';
import { LIST_SETTINGS } from '../src/main/work-folder/git/repository-filters';
import { PLAIN_STATUS } from '../src/main/work-folder/git/plain-status';
import { readChanges } from '../src/main/work-folder/local-folder-actions/read-changes';
import { computerFolderPlace } from '../src/main/work-folder/places/computer-folder-place';
import { createProgramHost } from '../src/main/work-folder/programs/program-host';
import { runMatchInAWorker } from '../src/main/work-folder/search/run-match-in-a-worker';
import { searchFiles } from '../src/main/work-folder/search/search-files';
import { type Figure, mediansOf } from './kit/figure';

const run = promisify(execFile);
const host = createProgramHost();
const WORDS = 'the words to find';

/** Compares the agent's search and the list of changes to the plain programs that do the same. */
export default async function benchWorkFolder(): Promise<Figure[]> {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'velmora-bench-')));
  try {
    return [...(await benchSearch(join(folder, 'search'))), ...(await benchChanges(join(folder, 'changes')))];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

async function benchSearch(root: string): Promise<Figure[]> {
  writeSourceFiles(root, 20_000);
  const place = computerFolderPlace({ root, host });
  const kind = searchFiles(
    runMatchInAWorker(join(import.meta.dirname, '../dist/main/search-worker.cjs')),
    systemTimers,
  );
  async function search(): Promise<void> {
    const { result } = await kind.carryOut(kind.parse({ query: WORDS }), place, new AbortController().signal);
    if (!Array.isArray(result?.matches) || result.matches.length !== 200)
      throw new Error('The search missed lines.');
  }

  const ms = await mediansOf({
    grep: () => timed(() => run('grep', ['-rI', WORDS, root])),
    search: () => timed(search),
    standstill: () => longestStandstill(search),
  });
  const grep: Figure = { name: 'grep -rI', value: ms.grep, unit: 'ms' };
  return [
    grep,
    { name: 'a search through 20,000 files', value: ms.search, unit: 'ms', against: grep, most: 5 },
    { name: "the main process's longest standstill meanwhile", value: ms.standstill, unit: 'ms', most: 50 },
  ];
}

async function benchChanges(root: string): Promise<Figure[]> {
  writeSourceFiles(root, 10_000);
  const git = (...args: string[]) =>
    run('git', ['-c', 'user.name=Bench', '-c', 'user.email=b@example.com', ...args], { cwd: root });
  await git('init');
  await git('add', '-A');
  await git('-c', 'gc.auto=0', 'commit', '--quiet', '-m', 'All');
  for (let number = 0; number < 100; number++)
    writeFileSync(join(root, `part-${number}`, 'file-0.ts'), 'changed');

  const place = computerFolderPlace({ root, host });
  const ms = await mediansOf({
    plain: () =>
      timed(async () => {
        await git('rev-parse', '--show-prefix');
        await git(...LIST_SETTINGS);
        await git('--no-optional-locks', ...PLAIN_STATUS);
      }),
    changes: () =>
      timed(async () => {
        const changes = await readChanges(createGit({ host }), place);
        if (!changes.ok || changes.value.length !== 100) throw new Error('Changes were missed.');
      }),
  });
  const plain: Figure = { name: 'the git commands alone', value: ms.plain, unit: 'ms' };
  return [
    plain,
    { name: 'the changes of 10,000 files', value: ms.changes, unit: 'ms', against: plain, most: 3 },
  ];
}

/** Files of 3 kB, twenty to a folder. Every hundredth holds the words. */
function writeSourceFiles(root: string, count: number): void {
  const text = 'export const total = (rows: Row[]) => rows.reduce(add, 0); // 合計\n'.repeat(45);
  for (let number = 0; number < count; number++) {
    const folder = join(root, `part-${Math.floor(number / 20)}`);
    mkdirSync(folder, { recursive: true });
    writeFileSync(
      join(folder, `file-${number % 20}.ts`),
      `// ${number}\n${text}${number % 100 === 0 ? WORDS : ''}`,
    );
  }
}

async function timed(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

async function longestStandstill(work: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  await work().finally(() => clearInterval(timer));
  return longest;
}
