import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { readEveryStore } from './program/kept-on-the-device';
import { runProgram, type RunningProgram } from './program/running-program';

let site: PracticeSite;
let lin: RunningProgram;
let chen: RunningProgram;

/** The page that is open when its reader is removed may be read once more before the program knows of it. */
const READ_AFTER_REMOVAL = /status of 404 \(Not Found\) \S+\/document\/api\/pages\//;

function controlsOn(page: Page) {
  const button = (name: string | RegExp, exact = typeof name === 'string') =>
    page.getByRole('button', { name, exact });
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  return {
    page,
    button,
    tab,
    row: (name: string) => page.getByRole('row').filter({ hasText: name }),
    async openProjects() {
      await button(/使用者選單/).click();
      await button('設定').click();
      await page.getByRole('button', { name: '專案', exact: true }).click();
    },
  };
}

async function signedIn(personId: string): Promise<RunningProgram> {
  const program = await runProgram({ siteAddress: site.address, expects: READ_AFTER_REMOVAL });
  await program.signIn(personId);
  return program;
}

beforeAll(async () => {
  site = await startPracticeSite({ seeds: [] });
  [lin, chen] = await Promise.all([signedIn('lin'), signedIn('chen')]);
});
afterAll(async () => {
  await Promise.all([lin.remove(), chen.remove()]);
  await site.close();
});

test(
  'a person is invited to a new project, gets a role there, and can open nothing in it after being removed',
  { retry: 0 },
  async () => {
    const [owner, guest] = [controlsOn(lin.firstPage), controlsOn(chen.firstPage)];
    await owner.openProjects();
    await owner.button('＋ 新增專案').click();
    await owner.page.keyboard.type('花市');
    await owner.page.keyboard.press('Enter');
    await owner.tab('成員').click();
    await owner.button('邀請成員').click();
    await owner.page.keyboard.type('chen@velmora.example');
    await owner.page.keyboard.press('Enter');
    await owner.page.getByText('已寄出邀請到 chen@velmora.example').waitFor();
    await owner.page.keyboard.press('Escape');

    await guest.openProjects();
    const invitation = guest.page
      .getByTestId('my-invitation-row')
      .filter({ hasText: '林怡君邀請你加入「花市」' });
    await invitation.getByRole('button', { name: '加入' }).click();
    await guest.row('花市').waitFor();

    await owner.tab('角色').click();
    await owner.button('新增角色').click();
    await owner.page.keyboard.type('客服主管');
    await owner.page.getByRole('checkbox', { name: '設定 AI Agent' }).click();
    const project = site.tables.projects.find({ name: '花市' })!;
    const role = () => site.tables.projectRoles.find({ projectId: project.id, name: '客服主管' });
    await expect.poll(() => role()?.capabilities).toEqual(['ai_agent']);

    await owner.tab('成員').click();
    await owner.row('陳柏翰').getByRole('button', { name: '角色' }).click();
    await owner.page.getByRole('checkbox', { name: '客服主管' }).click();
    await owner.row('陳柏翰').getByText('客服主管').waitFor();
    await owner.page.keyboard.press('Escape');
    expect(role()?.personIds).toEqual(['chen']);

    const planId = site.services.pages.make({
      title: '攤位抽籤',
      personId: 'chen',
      projectId: project.id,
      content: ['抽籤日是週五'],
    });
    await guest.page.getByRole('link', { name: '文檔', exact: true }).click();
    const pages = guest.page.getByRole('navigation', { name: '文件列表' });
    await pages.getByText('攤位抽籤').click();
    const words = guest.page.getByTestId('page-column').getByText('抽籤日是週五');
    await words.waitFor();
    // The first window that opens a page saves its text once more, for several writers.
    await expect.poll(() => site.tables.shareable_updates.where({ shareable_id: planId })).not.toEqual([]);

    await owner.row('陳柏翰').getByRole('button', { name: '移除' }).click();
    await owner.page.getByRole('combobox', { name: '轉讓給' }).click();
    await owner.page.getByRole('option', { name: '林怡君' }).click();
    await owner.button('轉讓並移除').click();
    await owner.row('陳柏翰').waitFor({ state: 'detached' });
    expect(site.tables.projectMembers.where({ projectId: project.id })).toMatchObject([{ personId: 'lin' }]);

    await words.waitFor({ state: 'detached' });
    await pages.getByText('攤位抽籤').waitFor({ state: 'detached' });
    const kept = Object.entries(await readEveryStore(guest.page));
    expect(kept.filter(([, value]) => /攤位抽籤|抽籤日/.test(value))).toEqual([]);
  },
);
