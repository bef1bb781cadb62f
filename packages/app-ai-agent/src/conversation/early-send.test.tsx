import { PageServicesContext, usePageServices } from '@velmora/hooks/page/page-services-context';
import { aiConversationIdOf } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import AiAgentApp from '../ai-agent-app';

async function openBeforeTheDatabase() {
  let openDatabase = () => {};
  let drawnAt = '';
  let beginVisit = () => {};
  const database = new Promise<void>((resolve) => (openDatabase = resolve));
  function SlowApp() {
    const services = usePageServices();
    const [slow] = useState({ ...services, localChatStore: () => database.then(services.localChatStore) });
    const { pathname } = useLocation();
    const [visit, setVisit] = useState(0);
    useEffect(() => {
      drawnAt = pathname;
      beginVisit = () => setVisit(visit + 1);
    });
    return (
      <PageServicesContext value={slow}>
        <AiAgentApp key={visit} />
      </PageServicesContext>
    );
  }
  const opened = await openAiChat({ app: SlowApp, seed: ['aiAgent', 'agents'] });
  async function visitAgainAt(address: string) {
    await opened.router.navigate(address);
    await expect.poll(() => drawnAt).toBe(address);
    beginVisit();
  }
  return { ...opened, openDatabase, visitAgainAt };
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

test('text that is typed while a missing conversation is looked for moves to the draft, where typing continues', async () => {
  const { box, path, openDatabase, visitAgainAt } = await openBeforeTheDatabase();
  await box.click();
  await userEvent.keyboard('舊的草稿');
  await visitAgainAt(`/ai-agent/conversation/${aiConversationIdOf(999)}`);
  await expect.element(box).toHaveValue('');
  await box.click();
  await userEvent.keyboard('請帶早');
  const clipboardData = new DataTransfer();
  clipboardData.items.add(await pictureFile('現場.png'));
  (await box.findElement()).dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  const attached = page.getByRole('list', { name: '附件' }).getByRole('listitem');
  await expect.element(attached).toBeVisible();

  openDatabase();
  await expect.poll(path).toBe('/ai-agent/conversation');
  await userEvent.keyboard('餐來');
  await expect.element(box).toHaveValue('舊的草稿\n請帶早餐來');
  await expect.element(attached).toBeVisible();
});
