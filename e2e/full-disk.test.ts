import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { expect, test } from 'vitest';
import { SEEDED_CHATS as CHATS } from '../practice-site/src/features/conversation/seed/seeded-chats';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { runProgram } from './program/running-program';

test('while the disk is full, the chats stay on the screen, and what was written meanwhile appears afterwards', async () => {
  const site = await startPracticeSite({ seeds: ['conversation', 'aiAgent'] });
  const program = await runProgram({ siteAddress: site.address, expects: /QuotaExceeded/ });
  const page = program.firstPage;
  const row = (name: RegExp) => page.getByRole('list', { name: '對話列表' }).getByRole('button', { name });
  const goTo = (app: string) => page.getByRole('link', { name: app, exact: true }).click();
  await program.signIn('lin');
  await goTo('對話');
  await row(/陳柏翰/).click();

  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  const said = Array.from({ length: 20 }, (_, number) => `磁碟滿了的第 ${number} 句`);
  for (const content of said)
    site.services.chat.post({
      conversationId: CHATS.withChen,
      senderType: USER_PARTICIPANT_TYPE,
      senderId: 'chen',
      content,
    });
  const trouble = page.getByText('這台電腦存不下新資料');
  await trouble.waitFor();

  await goTo('AI Agent');
  await page.getByRole('list', { name: 'AI 對話' }).getByRole('button').first().waitFor();
  await goTo('對話');
  await row(/中庭改造/).click();

  await session.send('Storage.overrideQuotaForOrigin', { origin });
  await trouble.waitFor({ state: 'detached' });
  await row(/陳柏翰/).click();
  await page.locator('[data-message-id]', { hasText: said.at(-1)! }).waitFor();
  expect(await trouble.count()).toBe(0);
  await program.remove();
  await site.close();
});
