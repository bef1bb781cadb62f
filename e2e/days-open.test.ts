import { readdirSync, readFileSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';
import { notificationEndpoints } from '@velmora/core/web/notification/notification-requests';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { profileFolderOf } from '../src/main/desktop-shell/chromium/profile-folder';
import { runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

// People leave the program open for days. The computer sleeps, a connection breaks without an error, and the site is
// updated.

const HOUR = 3_600_000;

let site: PracticeSite;
let program: RunningProgram;
/** How far the clocks of the site and of the pages have been turned. */
let turned = 0;

async function start(): Promise<void> {
  turned = 0;
  site = await startPracticeSite({ seeds: 'all', now: () => Date.now() + turned });
  program = await runProgram({
    siteAddress: site.address,
    system: 'windows',
    expects: /status of 4\d\d|WebSocket|\[sign-in\] the sign-in failed/,
  });
}

async function end(): Promise<void> {
  await program.remove();
  await site.close();
}

const see = (testId: string, page = program.firstPage) => page.getByTestId(testId).waitFor();

async function turnClocks(ms: number): Promise<void> {
  turned += ms;
  await program.firstPage.evaluate((more) => {
    const before = Date.now;
    Date.now = () => before() + more;
  }, ms);
}

async function endAtTheSite(): Promise<void> {
  for (const { id } of site.tables.signIns.where({ personId: 'lin' })) site.tokens.revoke(id);
  await program.firstPage.getByRole('button', { name: /^通知/ }).click();
}

async function signOutInTheFirstWindow(): Promise<void> {
  await program.firstPage.getByTestId('title-bar-menu-file').click();
  await expect.poll(() => program.controls.menus.shown()).toContain('登出');
  program.controls.menus.choose('登出');
}

/** The processes of the program's browser, the first one first. */
function browserProcesses(): number[] {
  const parents = new Map<number, number>();
  for (const name of readdirSync('/proc').filter((each) => /^\d+$/.test(each))) {
    try {
      const parent = /\) \S (\d+)/.exec(readFileSync(`/proc/${name}/stat`, 'utf8'))![1];
      parents.set(Number(name), Number(parent));
    } catch {
      // The process has ended meanwhile.
    }
  }
  const childrenOf = (pid: number): number[] =>
    [...parents].flatMap(([child, parent]) => (parent === pid ? [child, ...childrenOf(child)] : []));
  const first = childrenOf(process.pid).find((pid) =>
    readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(profileFolderOf(program.userDataFolder)),
  )!;
  return [first, ...childrenOf(first)];
}

describe('signed in', () => {
  beforeEach(start);
  afterEach(end);

  test('after a night’s sleep the calendar marks the new day', async () => {
    await program.signIn('lin');
    const page = program.firstPage;
    await page.getByRole('link', { name: '行事曆', exact: true }).click();
    const today = page.locator('[data-date][aria-current=date]');
    const before = await today.getAttribute('data-date');

    const asleep = browserProcesses();
    for (const pid of asleep) process.kill(pid, 'SIGSTOP');
    for (const pid of asleep.toReversed()) process.kill(pid, 'SIGCONT');
    await turnClocks(24 * HOUR);
    const next = new Date(Date.parse(before!) + 24 * HOUR).toISOString().slice(0, 10);
    await expect.poll(() => today.getAttribute('data-date')).toBe(next);
  });

  test('a renewal of the sign-in without a response blocks no window, and signs nobody out', async () => {
    await program.signIn('lin');
    const page = program.firstPage;
    await see('workspace-route-content');
    // The site has renewed the sign-in, and refuses the old refresh token 30 seconds later.
    const dead = site.hold(tokenEndpoints.issue, { at: 'response' });
    const deadAgain = site.hold(tokenEndpoints.issue, { at: 'response', times: 100 });
    const listsRead = () => site.askedFor(notificationEndpoints.list).length;
    await turnClocks(HOUR - 4 * 60_000);
    const before = listsRead();
    await page.getByRole('button', { name: /^通知/ }).click();
    await dead.arrived();
    // The renewal is given up and sent again. The notifications are read with the old token, and do not wait for that.
    await deadAgain.arrived();
    expect(listsRead()).toBeGreaterThan(before);

    const opening = program.nextPage();
    await page.evaluate(() => velmoraDesktop.programWindows.openAnother());
    await see('workspace-route-content', await opening);

    turned += 60_000;
    dead.release();
    deadAgain.release();
    await see('workspace-route-content');
    expect(await page.getByTestId('login-button').count()).toBe(0);
  });

  test.for([
    [
      'the site no longer accepts the build',
      (): void => void (site.settings.minimumBuild = 26),
      'Velmora 需要更新才能繼續',
      'update-required-screen',
    ],
    [
      'the site asks for a verified phone',
      (): void => void site.tables.people.patch('lin', { phoneVerificationRequired: true }),
      '需要先驗證手機才能繼續',
      'verify-phone-screen',
    ],
  ] as const)(
    'an unfinished message stays on the screen until 繼續 is pressed when %s',
    async ([, refuse, reason, screen]) => {
      await program.signIn('lin');
      const page = program.firstPage;
      const box = page.getByRole('main').getByRole('textbox');
      await box.click();
      await page.keyboard.insertText('寫到一半');
      refuse();
      await page.getByRole('button', { name: /^通知/ }).click();

      await page.getByText(reason).waitFor();
      expect(await box.inputValue()).toBe('寫到一半');
      await page.getByRole('button', { name: '繼續', exact: true }).click();
      await see(screen);
    },
  );
});

// Each of these ends at the Login Screen, where the next one can begin.
describe('signed out', () => {
  sharedByTests(start, end);

  test('without a keyring the Login Screen says why nobody can sign in, and the site keeps no sign-in', async () => {
    program.controls.setSecretStore(false);
    await program.signIn('lin');
    await program.firstPage.getByRole('alert').filter({ hasText: '鑰匙圈' }).waitFor();
    await expect.poll(() => site.tables.signIns.where({ clientId: 'velmora-desktop' })).toEqual([]);
    program.controls.setSecretStore(true);
  });

  async function openWithHalfAMessageInAnotherWindow() {
    await program.signIn('lin');
    const first = program.firstPage;
    await see('workspace-route-content');
    const opening = program.nextPage();
    await first.evaluate(() => velmoraDesktop.programWindows.openAnother());
    const second = await opening;
    const box = second.getByRole('main').getByRole('textbox');
    await box.click();
    await second.keyboard.insertText('寫到一半');
    return { first, second, box };
  }

  test('when the site ends the sign-in, half a message in another window stays until 繼續 is pressed there', async () => {
    const { first, second, box } = await openWithHalfAMessageInAnotherWindow();
    await endAtTheSite();
    await second.getByText('登入已經結束，需要重新登入').waitFor();
    await first.getByText('另一個視窗還有內容沒有存起來').waitFor();
    expect(await box.inputValue()).toBe('寫到一半');
    // This closes the window, sometimes before the click has been acknowledged.
    const press = second.getByRole('button', { name: '繼續', exact: true }).click();
    await press.catch(() => {});
    await see('login-button', first);
    expect(second.isClosed()).toBe(true);
  });

  test('登出 asks once about half a message in another window', async () => {
    const { first, second, box } = await openWithHalfAMessageInAnotherWindow();
    const asked = first.waitForEvent('dialog');
    await signOutInTheFirstWindow();
    const question = await asked;
    expect(question.message()).toContain('另一個視窗還有沒儲存的內容');
    await question.dismiss();
    expect(await box.inputValue()).toBe('寫到一半');

    first.once('dialog', (again) => void again.accept());
    await signOutInTheFirstWindow();
    await see('login-button', first);
    expect(second.isClosed()).toBe(true);
  });

  test('a sign-out takes effect even if the program is closed at once, and the next start deletes the rest', async () => {
    await program.signIn('lin');
    await program.firstPage.getByRole('button', { name: '附加檔案' }).waitFor();
    const clears = site.hold({ path: '/api/message/token' });
    await signOutInTheFirstWindow();
    await expect.poll(() => readdir(program.userDataFolder)).not.toContain('sign-in.bin');
    program = await program.startAgain();
    clears.release();
    await see('login-button');
  });
});
