import { execFileSync } from 'node:child_process';
import { mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { type PracticeSite, startPracticeSite } from '../practice-site/src/practice-site';
import { MOST_DIFF_BYTES } from '../src/main/work-folder/local-folder-actions/read-diff';
import { type Figure, mediansOf } from './kit/figure';
import { markingScript, momentOf, type Sight } from './kit/marks';
import { type OpenedProgram, openProgram } from './kit/open-program';

const MOST_STALL_MS = 100;
/**
 * The measurement goes on for so long after the first frame, to include what follows, such as drawing the next rows.
 */
const SETTLE_MS = 500;

const atTheLimit = (line: string) => line.repeat(Math.ceil(MOST_DIFF_BYTES / Buffer.byteLength(line)));

/** The diffs, by what they are called in the figures. */
const DIFFS = {
  '20 lines': '一行\n'.repeat(20),
  'long Chinese lines': atTheLimit(`${'收到書之後七天內可以退換，請保持書況完整。'.repeat(12)}\n`),
  'very short lines': atTheLimit('x\n'),
  'one single line': `${atTheLimit('var a=1;').slice(1000)}\n`,
};

/** The longest time for which 變更 blocks the page, in the built program with real repositories. */
export default async function benchCoding(): Promise<Figure[]> {
  const root = realpathSync(mkdtempSync(join(tmpdir(), 'velmora-bench-')));
  const site = await startPracticeSite();
  const program = await openProgram({ site });
  const { page } = program;
  try {
    const files = (count: number) =>
      Object.fromEntries(Array.from({ length: count }, (_, index) => [`檔案 ${index}.md`, '一行\n']));
    for (const [name, changed] of Object.entries({ few: files(20), many: files(2000), diffs: DIFFS }))
      await addRepository(site, program, join(root, name), name, changed);
    await page.getByRole('link', { name: '程式開發' }).click();

    const showChanges = (name: string, count: number) =>
      longestStall(
        page,
        { selector: '[data-test=folder-changes] [data-test=section-count]', text: String(count) },
        () => page.locator('[data-test=coding-sidebar] li', { hasText: name }).click(),
      );
    // The small list of `diffs` is opened before each measurement, so that all of them start from the same screen.
    const lists = await mediansOf(
      {
        few: async () => (await showChanges('diffs', 4), showChanges('few', 20)),
        many: async () => (await showChanges('diffs', 4), showChanges('many', 2000)),
      },
      3,
    );
    await showChanges('diffs', 4);

    const showDiff = (name: string) => async () => {
      const row = page.locator('[data-test=folder-change]', { hasText: name });
      const ms = await longestStall(page, { selector: '[data-test=file-diff] [role=group]' }, () =>
        row.click(),
      );
      await page.keyboard.press('Escape');
      return ms;
    };
    const diffs = await mediansOf(
      Object.fromEntries(Object.keys(DIFFS).map((name) => [name, showDiff(name)])),
      3,
    );

    const stall = (name: string, value: number): Figure => ({
      name: `longest stall, ${name}`,
      value,
      unit: 'ms',
      most: MOST_STALL_MS,
    });
    return [
      stall('20 changed files', lists.few),
      stall('2,000 changed files', lists.many),
      ...Object.entries(diffs).map(([name, ms]) => stall(`a diff of ${name}`, ms)),
    ];
  } finally {
    await program.close();
    await site.close();
    rmSync(root, { recursive: true, force: true });
  }
}

/** A repository whose files are all new, as an Environment with one conversation of the same name. */
async function addRepository(
  site: PracticeSite,
  { page, controls }: OpenedProgram,
  path: string,
  name: string,
  files: Record<string, string>,
): Promise<void> {
  execFileSync('git', ['init', '--quiet', path]);
  for (const [file, text] of Object.entries(files)) writeFileSync(join(path, file), text);
  const computer_id = await site.services.computers.whenReported('lin');
  controls.boxes.answerNext(path);
  await page.evaluate('velmoraDesktop.folderPicking.pick()');

  const times = { created_at: site.time(), updated_at: site.time() };
  const folder = site.tables.work_folders.add({
    user_id: 'lin',
    kind: 'local',
    computer_id,
    name,
    path,
    ...times,
  });
  site.tables.ai_conversations.put({
    id: crypto.randomUUID(),
    creator_id: 'lin',
    title: name,
    mode: 'task',
    is_coding: 1,
    work_folder_id: folder.id,
    ...times,
  });
}

/** The widest gap between two turns of the page's event loop, from `act` until shortly after `sight` shows. */
async function longestStall(page: Page, sight: Sight, act: () => Promise<unknown>): Promise<number> {
  const mark = crypto.randomUUID();
  await page.evaluate(markingScript(mark, sight));
  const watch = await page.evaluateHandle(() => {
    let [last, longest] = [performance.now(), 0];
    const timer = setInterval(() => {
      longest = Math.max(longest, performance.now() - last);
      last = performance.now();
    }, 1);
    return { stop: () => (clearInterval(timer), longest) };
  });
  await act();
  await momentOf(page, mark);
  await pause(SETTLE_MS);
  return watch.evaluate(({ stop }) => stop());
}
