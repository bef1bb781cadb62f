import { PageServicesContext, usePageServices } from '@velmora/hooks/page/page-services-context';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import AiAgentApp from '../ai-agent-app';

async function openBeforeTheDatabase() {
  let openDatabase = () => {};
  const opened = new Promise<void>((resolve) => (openDatabase = resolve));
  function SlowApp() {
    const services = usePageServices();
    const [slow] = useState({ ...services, localChatStore: () => opened.then(services.localChatStore) });
    return (
      <PageServicesContext value={slow}>
        <AiAgentApp />
      </PageServicesContext>
    );
  }
  return { ...(await openAiChat({ app: SlowApp, seed: ['aiAgent', 'agents'] })), openDatabase };
}

test('a message sent before the database is open waits in the send box, and is then sent once', async () => {
  const { site, box, button, send, messagesWith, openDatabase } = await openBeforeTheDatabase();
  const script = await site.services.agent.script([{ hold: 'start' }, { say: '你好' }]);
  await send('早安');
  await expect.element(button('送出')).toBeDisabled();
  await expect.element(box).toHaveValue('早安');

  openDatabase();
  await script.reached('start');
  await expect.element(box).toHaveValue('');
  await expect.poll(() => messagesWith('早安')).toHaveLength(1);
  // The sender's picture is shown from the start.
  expect(messagesWith('早安')[0]!.querySelector('img')?.src).toContain('lin.svg');

  await script.release('start');
  await expect.element(button('重新產生')).toBeVisible();
  await expect.poll(() => messagesWith('你好')).toHaveLength(1);
  expect(messagesWith('早安')).toHaveLength(1);
});

test('text that is changed while it waits is not sent', async () => {
  const { box, button, send, openDatabase } = await openBeforeTheDatabase();
  await send('早安');
  await userEvent.keyboard('!');
  await expect.element(button('送出')).toBeEnabled();

  openDatabase();
  await expect.element(page.getByText('植栽要花多少錢')).toBeVisible();
  await expect.element(box).toHaveValue('早安!');
});
