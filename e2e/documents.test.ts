import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { SIGN_OUT_WITH_UNSENT_EDITS } from '@velmora/core/workspace/unsaved-work';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { readEveryStore } from './program/kept-on-the-device';
import { runProgram, type RunningProgram } from './program/running-program';
import { SEEDED_PROJECTS } from '../practice-site/src/features/people/seeded-projects';

const { sendUpdate } = pageEndpoints;
const TITLES = { together: '合寫', unsent: '斷線', other: '別頁', last: '最後', left: '登出之前' };
const SAVE_FAILED = '儲存失敗，會再試一次';

let site: PracticeSite;
let lin: RunningProgram;
let chen: RunningProgram;

function documentsOn(page: Page) {
  const body = page.getByTestId('page-column').locator('.tiptap');
  return {
    page,
    body,
    async open(title: string) {
      if (!page.url().includes('/document'))
        await page.getByRole('link', { name: '文檔', exact: true }).click();
      await page.getByRole('navigation', { name: '文件列表' }).getByText(title, { exact: true }).click();
      await body.getByText(`${title}的第一段`).waitFor();
    },
    async putCaretBehind(words: string) {
      const toEdit = page.getByRole('button', { name: '切換編輯模式' });
      if (await toEdit.isVisible()) await toEdit.click();
      await body.and(page.locator('[contenteditable=true]')).getByText(words).click();
      await page.keyboard.press('End');
    },
  };
}

async function signedIn(personId: string): Promise<RunningProgram> {
  const program = await runProgram({
    siteAddress: site.address,
    expects: /status of (401|503)|Failed to save an update/,
  });
  await program.signIn(personId);
  return program;
}

beforeAll(async () => {
  site = await startPracticeSite({ seeds: [] });
  // The pages are made as by a workflow: the first window that opens one writes its body into the log.
  for (const [id, title] of Object.entries(TITLES))
    site.services.pages.make({
      id,
      title,
      personId: 'lin',
      projectId: SEEDED_PROJECTS.atrium,
      content: [`${title}的第一段`, '第二段'],
    });
  [lin, chen] = await Promise.all([signedIn('lin'), signedIn('chen')]);
});
afterAll(async () => {
  await Promise.all([lin.remove(), chen.remove()]);
  await site.close();
});

test(
  "two people see each other's words and caret, and end with one body, also after a restart",
  { retry: 0 },
  async () => {
    const id = 'together';
    const [mine, theirs] = [documentsOn(lin.firstPage), documentsOn(chen.firstPage)];
    await Promise.all([mine.open('合寫'), theirs.open('合寫')]);
    await Promise.all([mine.putCaretBehind('合寫的第一段'), theirs.putCaretBehind('第二段')]);
    await Promise.all([mine.page.keyboard.type(' from Lin'), theirs.page.keyboard.type(' from Chen')]);

    const lines = ['合寫的第一段 from Lin', '第二段 from Chen'];
    await mine.body.locator('p', { hasText: lines[1] }).getByText('陳柏翰').waitFor({ state: 'attached' });
    await theirs.body.locator('p', { hasText: lines[0] }).getByText('林怡君').waitFor({ state: 'attached' });
    await expect.poll(() => site.services.pages.lines(id)).toEqual(lines);

    await theirs.page.getByRole('link', { name: '對話', exact: true }).click();
    lin = await lin.startAgain();
    const again = documentsOn(lin.firstPage);
    await again.open('合寫');
    await expect.poll(() => again.body.locator('p').allTextContents()).toEqual(lines);
  },
);

test(
  'words that could not be saved keep the window from closing, and are saved later even if another page is open',
  { retry: 0 },
  async () => {
    const id = 'unsent';
    const mine = documentsOn(lin.firstPage);
    await mine.open('斷線');
    await mine.putCaretBehind('第二段');
    const mend = site.disturb({
      method: sendUpdate.method,
      path: sendUpdate.path.replace(':id', id),
      answer: { status: 503 },
    });
    await mine.page.keyboard.type(' unsent');
    await mine.page.getByText(SAVE_FAILED).waitFor();

    async function closeAndStay(): Promise<void> {
      const askedBefore = lin.controls.boxes.asked.length;
      lin.controls.boxes.answerNext('取消');
      lin.windows[0]!.close();
      await expect.poll(() => lin.controls.boxes.asked[askedBefore]).toContain('要離開嗎？');
    }
    await closeAndStay();
    await mine.open('別頁');
    await closeAndStay();

    mend();
    const lines = ['斷線的第一段', '第二段 unsent'];
    await expect.poll(() => site.services.pages.cachedLines(id)).toEqual(lines);
    expect(site.services.pages.lines(id)).toEqual(lines);
  },
);

test('words typed just before the page reloads arrive without a question', { retry: 0 }, async () => {
  const id = 'last';
  const theirs = documentsOn(chen.firstPage);
  await theirs.open('最後');
  await theirs.putCaretBehind('第二段');
  await theirs.page.keyboard.insertText('，再見');
  await theirs.page.reload();

  await expect.poll(() => site.services.pages.lines(id)).toEqual(['最後的第一段', '第二段，再見']);
  expect(chen.controls.boxes.asked).toEqual([]);
});

test(
  'a sign-out asks before it gives up unsent words, and leaves no page on the device',
  { retry: 0 },
  async () => {
    const id = 'left';
    const theirs = documentsOn(chen.firstPage);
    const kept = async () => Object.values(await readEveryStore(theirs.page)).join();
    await theirs.open(TITLES.left);
    await theirs.putCaretBehind('第二段');
    await expect.poll(kept).toContain(`${TITLES.left}的第一段`);
    site.disturb({
      method: sendUpdate.method,
      path: sendUpdate.path.replace(':id', id),
      answer: { status: 503 },
    });
    await theirs.page.keyboard.insertText('還沒送出');
    await theirs.page.getByText(SAVE_FAILED).waitFor();

    await theirs.page.getByTestId('title-bar-menu-file').click();
    await expect.poll(() => chen.controls.menus.shown()).toContain('登出');
    chen.controls.boxes.answerNext('確定');
    chen.controls.menus.choose('登出');
    await theirs.page.getByTestId('login-button').waitFor();
    expect(chen.controls.boxes.asked).toEqual([SIGN_OUT_WITH_UNSENT_EDITS]);
    expect((await kept()).match(/登出之前|第二段|還沒送出/g)).toBeNull();
  },
);
