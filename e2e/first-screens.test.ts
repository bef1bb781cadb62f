import { readdir } from 'node:fs/promises';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';

// A busy machine takes its time.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

/** What the page engine says of every refusal, and the start of one that told nothing of the person. */
const REFUSALS = /the server responded with a status of|\[start\] the start stopped/;

let site: PracticeSite;
let program: RunningProgram;

beforeAll(async () => {
  site = await startPracticeSite();
  program = await runProgram({ siteAddress: site.address, system: 'windows', expects: REFUSALS });
});
afterAll(async () => {
  await program.remove();
  await site.close();
});
beforeEach(() => see('login-button'));
afterEach(async () => {
  await program.firstPage.evaluate(() => velmoraDesktop.tokenVault.clear());
  await program.firstPage.reload();
  expect(program.complaints).toEqual([]);
});

const see = (testId: string) => program.firstPage.getByTestId(testId).waitFor();
const startAgain = () => program.firstPage.reload();

/** Starts the page with a sign-in that was kept earlier. */
async function startAs(personId: string, accessSeconds = 3600): Promise<void> {
  const { access_token: accessToken, refresh_token: refreshToken } = site.tokens.signIn(personId);
  const expiresAt = Date.now() + accessSeconds * 1000;
  const kept = JSON.stringify({ accessToken, refreshToken, expiresAt, ownerId: personId });
  await program.firstPage.evaluate((text) => velmoraDesktop.tokenVault.write(text), kept);
  site.asked.length = 0;
  await startAgain();
}

test('a build that the site serves no more keeps its sign-in, and the next one opens with it', async () => {
  site.settings.minimumBuild = 26;
  // The access token has run out, so what is refused first is its renewal.
  await startAs('lin', 0);
  await see('update-required-screen');
  expect(site.asked.map(({ path }) => path)).toEqual(['/oauth/token']);
  await program.firstPage.getByRole('button', { name: '前往下載頁' }).click();
  await expect.poll(() => program.hand.told.openedOutside).toEqual([`${site.address}/download`]);
  await see('update-required-screen');
  expect(await readdir(program.userDataFolder)).toContain('sign-in.bin');

  site.settings.minimumBuild = 1;
  await startAgain();
  await see('workspace-route-content');
});

test('a sign-in that the site accepts no more ends on the Login Screen', async () => {
  await startAs('lin');
  await see('workspace-route-content');
  const { authorization = '' } = site.asked.findLast(({ headers }) => headers.authorization)!.headers;
  site.tokens.revoke(authorization.replace('Bearer ', ''));
  await startAgain();
  await see('login-button');
  await expect.poll(() => readdir(program.userDataFolder)).not.toContain('sign-in.bin');
});

test('a fault of the site signs nobody out', async () => {
  const mend = site.disturb({ path: '/workspace/api/start-up', answer: { status: 500, body: {} } });
  await startAs('lin');
  await program.firstPage.getByText('需要連線').waitFor();
  mend();
  await program.firstPage.getByRole('button', { name: '重新整理' }).click();
  await see('workspace-route-content');
});
