import { PageServicesContext, usePageServices } from '@velmora/hooks/page/page-services-context';
import { aiConversationIdOf, aiSiteRows } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { expect, onTestFinished, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import AiAgentApp from '../ai-agent-app';

const attached = page.getByRole('list', { name: '附件' }).getByRole('listitem');

async function pastePicture(box: Locator) {
  const clipboardData = new DataTransfer();
  clipboardData.items.add(await pictureFile('現場.png'));
  (await box.findElement()).dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  await expect.element(attached).toBeVisible();
}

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

test('a message sent before the database is open waits in the list, and is then sent once', async () => {
  const { site, box, button, send, messagesWith, openDatabase } = await openBeforeTheDatabase();
  const script = await site.services.agent.script([{ hold: 'start' }, { say: '你好' }]);
  await send('早安');
  await userEvent.keyboard('今天');
  await expect.element(page.getByTestId('unsent-message')).toHaveTextContent('早安 等待送出');

  openDatabase();
  await script.reached('start');
  await expect.element(box).toHaveValue('今天');
  await expect.poll(() => messagesWith('早安')).toHaveLength(1);
  // The sender's picture is shown from the start.
  expect(messagesWith('早安')[0]!.querySelector('img')?.src).toContain('lin.svg');

  await script.release('start');
  await expect.element(button('重新產生')).toBeVisible();
  await expect.poll(() => messagesWith('你好')).toHaveLength(1);
  expect(messagesWith('早安')).toHaveLength(1);
});

test.each([
  ['chat', ['看這張']],
  ['task', ['看這張', '左邊要改', '右邊也是']],
])(
  'in a %s, a message leaves the box while its picture is still being uploaded, and what follows keeps its order',
  async (mode, lines) => {
    const data = aiSiteRows({ title: '植栽提案', says: ['寫提案'], row: { mode } });
    const at = `/ai-agent/conversation/${aiConversationIdOf(1)}`;
    const { site, box } = await openAiChat({ app: AiAgentApp, data, at });
    await expect.element(page.getByText('寫提案').last()).toBeVisible();
    const upload = await site.hold({ method: 'PUT' });
    await box.click();
    await pastePicture(box);
    await userEvent.keyboard(`${lines.join('{Enter}')}{Enter}還有`);
    await expect.element(box).toHaveValue('還有');
    await expect.element(page.getByRole('main')).toHaveTextContent(new RegExp(lines.join('.*等待送出.*')));
    await upload.release();
    const sent = async () =>
      (await site.tables.ai_messages.where({ sender_id: 'lin' })).map(({ content }) => content).slice(1);
    await expect.poll(sent).toEqual(lines);
    const metadata = async () => (await site.tables.ai_messages.where({ content: '看這張' }))[0]!.metadata;
    await expect.poll(metadata).toContain('現場.png');
    await expect.element(page.getByRole('main')).not.toHaveTextContent('等待送出');
  },
);

test('messages that wait for a picture while their conversation is deleted are offered for copying', async () => {
  const data = aiSiteRows({ title: '植栽提案', says: ['寫提案'], row: { mode: 'task' } });
  const at = `/ai-agent/conversation/${aiConversationIdOf(1)}`;
  const { site, box, button, copied, expectError } = await openAiChat({ app: AiAgentApp, data, at });
  await expect.element(page.getByText('寫提案').last()).toBeVisible();
  const upload = await site.hold({ method: 'PUT' });
  await box.click();
  await pastePicture(box);
  await userEvent.keyboard('{Enter}左邊要改{Enter}');
  await expect.element(page.getByRole('main')).toHaveTextContent(/等待送出.*左邊要改.*等待送出/);
  let isMisled = false;
  const watch = new MutationObserver(() => {
    isMisled ||= document.body.textContent.includes('訊息還在原對話裡');
  });
  watch.observe(document.body, { subtree: true, childList: true });
  onTestFinished(() => watch.disconnect());
  await site.tables.ai_conversations.remove(aiConversationIdOf(1));
  for (const lost of ['左邊要改', '現場.png']) {
    await expect.element(page.getByText('「植栽提案」已經刪除')).toBeVisible();
    await button('複製訊息').click();
    await expect.poll(() => copied).toContain(lost);
    await expect.element(button('複製訊息')).not.toBeInTheDocument();
    await upload.release();
  }
  await expectError('找不到這段對話。');
  expect(isMisled).toBe(false);
});

test.each(['uploaded', 'refused'])(
  'another new chat has its own send box while the first message of one waits for its picture, which is then %s',
  async (outcome) => {
    const { site, box, button, router, expectError } = await openAiChat({
      app: AiAgentApp,
      seed: ['aiAgent', 'agents'],
    });
    if (outcome === 'refused') await site.disturb({ method: 'PUT', answer: { status: 500 }, times: 1 });
    const upload = await site.hold({ method: 'PUT' });
    await box.click();
    await pastePicture(box);
    await userEvent.keyboard('看這張{Enter}左邊');
    await expect.element(box).toHaveValue('左邊');
    await button('開啟 AI 對話').click();
    await expect.element(box).toHaveValue('');
    await userEvent.keyboard('右邊');
    await upload.release();

    if (outcome === 'refused') {
      await expectError('A picked file could not upload:');
      await expectError('Error in AI stream');
      await expect.element(page.getByTestId('unsent-message')).toHaveTextContent('看這張');
      await userEvent.keyboard('呢');
      await expect.element(box).toHaveValue('左邊\n右邊呢');
      await expect.element(page.getByText('訊息還在原對話裡')).not.toBeInTheDocument();
      return;
    }
    await expect.poll(() => site.tables.ai_messages.where({ content: '看這張' })).toHaveLength(1);
    await expect.element(box).toHaveValue('右邊');
    const [first] = await site.tables.ai_messages.where({ content: '看這張' });
    await router.navigate(`/ai-agent/conversation/${first!.conversation_id}`);
    await expect.element(box).toHaveValue('左邊');
  },
);

test('text that is typed while a missing conversation is looked for moves to the draft, where typing continues', async () => {
  const { box, path, openDatabase, visitAgainAt } = await openBeforeTheDatabase();
  await box.click();
  await userEvent.keyboard('舊的草稿');
  await visitAgainAt(`/ai-agent/conversation/${aiConversationIdOf(999)}`);
  await expect.element(box).toHaveValue('');
  await box.click();
  await userEvent.keyboard('請帶早');
  await pastePicture(box);

  openDatabase();
  await expect.poll(path).toBe('/ai-agent/conversation');
  await userEvent.keyboard('餐來');
  await expect.element(box).toHaveValue('舊的草稿\n請帶早餐來');
  await expect.element(attached).toBeVisible();
});
