import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SEEDED_CHATS as CHATS } from '../practice-site/src/features/conversation/seed/seeded-chats';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

declare const raised: Notification[];

let site: PracticeSite;
let program: RunningProgram;

sharedByTests(
  async () => {
    site = await startPracticeSite({ seeds: ['conversation'] });
    program = await runProgram({ siteAddress: site.address, system: 'windows' });
  },
  async () => {
    await program.remove();
    await site.close();
  },
);

/** Records the real notifications that the page creates. */
function noteNotifications(page: Page) {
  return page.evaluate(() => {
    const raised: Notification[] = [];
    class Noted extends Notification {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        raised.push(this);
      }
    }
    Object.assign(globalThis, { raised, Notification: Noted });
  });
}

const alertsOf = (page: Page) => page.evaluate(() => raised.map(({ title, body }) => `${title}：${body}`));
const overlays = () => program.windows.map((window) => program.controls.overlayOf(window));

test('a new message alerts once for all windows and counts on the taskbar until it is read', async () => {
  const first = program.firstPage;
  await program.signIn('lin');
  // On a busy machine, the workspace may take half a minute to open.
  await first.getByTestId('workspace-route-content').waitFor();
  await expect.poll(overlays).toEqual(['5 則未讀訊息']);
  await first.getByRole('link', { name: '對話', exact: true }).click();
  await first.getByRole('button', { name: /中庭改造/ }).click();
  await first
    .getByRole('button', { name: /陳柏翰/ })
    .first()
    .click();
  await first.getByRole('tab', { name: '客戶' }).click();
  await first.getByRole('button', { name: /Kevin Tsai/ }).click();
  await expect.poll(overlays).toEqual([undefined]);

  const opening = program.nextPage();
  await first.evaluate(() => velmoraDesktop.programWindows.openAnother());
  const second = await opening;
  await second.getByRole('link', { name: '行事曆' }).click();
  await Promise.all([first, second].map(noteNotifications));

  const postAsChen = (content: string) => {
    const chen = { senderType: USER_PARTICIPANT_TYPE, senderId: 'chen' };
    site.services.chat.post({ conversationId: CHATS.withChen, ...chen, content });
  };
  const alerts = async () => [await alertsOf(first), await alertsOf(second)];

  // If the new window does not watch for messages yet, the old one still shows the notification.
  postAsChen('在嗎？');
  await expect.poll(async () => (await alerts()).flat()).toEqual(['陳柏翰：在嗎？']);
  await expect.poll(() => second.evaluate(() => velmoraDesktop.programWindows.isAlerting())).toBe(true);
  const before = await alerts();

  postAsChen('報價單好了');
  await expect.poll(overlays).toEqual(['2 則未讀訊息', '2 則未讀訊息']);
  await expect.poll(alerts).toEqual([before[0], [...before[1]!, '陳柏翰：報價單好了']]);
  expect(await second.evaluate(() => raised.at(-1)!.icon)).toMatch(/^data:image\/png;/);

  await second.evaluate(() => raised.at(-1)!.dispatchEvent(new Event('click')));
  await second.getByTestId('message-list-scroll').getByText('報價單好了').waitFor();
  await expect.poll(overlays).toEqual([undefined, undefined]);
  expect((await alerts()).flat()).toHaveLength(2);
});
