import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { aiConversationRow } from '@velmora/test-kit/ai-agent/ai-rows';
import { type PracticeSite, startPracticeSite } from '../practice-site/src/practice-site';
import { startTestWebsites, type TestWebsites } from '../src/main/built-in-browser/testing/test-websites';
import { agentProfilesFolderOf } from '../src/main/desktop-shell/chromium/chromium-for-the-agent';
import { REFUSED_AT_SIGN_OUT, runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

let site: PracticeSite;
let websites: TestWebsites;
let program: RunningProgram;

sharedByTests(
  async () => {
    [site, websites] = await Promise.all([startPracticeSite(), startTestWebsites()]);
    program = await runProgram({
      siteAddress: site.address,
      system: 'windows',
      expects: REFUSED_AT_SIGN_OUT,
    });
  },
  async () => {
    await program.remove();
    await site.close();
    websites.close();
  },
);
// Each test starts on the Login Screen, and either returns to it or ends the program.
beforeEach(async () => {
  await program.signIn('lin');
  await program.firstPage.getByTestId('workspace-route-content').waitFor();
  const browser_computer_id = await site.services.computers.whenReported('lin');
  // The program closes the tabs of a conversation that the site does not know.
  site.tables.ai_conversations.put(aiConversationRow('task', { browser_computer_id }));
});
beforeEach(async () => {
  const page = program.firstPage;
  const shop = { conversationId: 'task', url: websites.serve('<title>商店</title>') };
  await page.evaluate((opened) => velmoraDesktop.builtInBrowser.openSite(opened), shop);
  await expect
    .poll(() => page.evaluate(() => velmoraDesktop.builtInBrowser.state('task')))
    .toMatchObject({ tabs: [{ title: '商店' }] });
  expect(hasProfile()).toBe(true);
});

const hasProfile = () => existsSync(join(agentProfilesFolderOf(program.userDataFolder), 'lin'));
const exitCodes = () => program.agentBrowsers.map(({ exitCode }) => exitCode);

test("a sign-out closes the browser and deletes the person's profile", async () => {
  const page = program.firstPage;
  expect(await page.evaluate(() => velmoraDesktop.computer.describe())).toMatchObject({
    abilities: ['browser'],
    browserKinds: expect.arrayContaining(['open', 'snapshot']),
  });

  await page.getByTestId('title-bar-menu-file').click();
  await expect.poll(() => program.controls.menus.shown()).toContain('登出');
  program.controls.menus.choose('登出');
  await page.getByTestId('login-button').waitFor();
  expect([hasProfile(), exitCodes()]).toEqual([false, [0]]);
});

test('the profile is also deleted when the site refuses the kept sign-in at the next start', async () => {
  const { authorization = '' } = site.asked.findLast(({ headers }) =>
    headers.authorization?.startsWith('Bearer '),
  )!.headers;
  program = await program.startAgain({ expects: /status of 40[01]/ }, () =>
    site.tokens.revoke(site.tokens.signInOf(authorization.replace('Bearer ', ''))!.id),
  );
  await program.firstPage.getByTestId('login-button').waitFor();
  expect(hasProfile()).toBe(false);
});

test('the program ends only after the browser has', async () => {
  program.shell.program.quit();
  await program.ended;
  expect([hasProfile(), exitCodes()]).toEqual([true, [0]]);
});
