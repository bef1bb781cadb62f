import { PageServicesContext, usePageServices } from '@velmora/hooks/page/page-services-context';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { aiConversationIdOf } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import AiAgentApp from '../ai-agent-app';

const attached = page.getByRole('list', { name: '附件' }).getByRole('listitem');

/** Finds only the toasts themselves. For a second, the page also has a copy of their text for screen readers. */
const toastsWith = (words: string) =>
  page.getByRole('region', { name: /^訊息/ }).getByRole('listitem').filter({ hasText: words });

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
  const opened = await openAiChat({
    app: SlowApp,
    apps: { document: () => <h1>文檔</h1> },
    seed: ['aiAgent', 'agents'],
  });
  async function visitAgainAt(address: string) {
    await opened.router.navigate(address);
    await expect.poll(() => drawnAt).toBe(address);
    beginVisit();
  }
  return { ...opened, openDatabase, visitAgainAt };
}

test('Enter does nothing before the database is open, and the text stays in the box', async () => {
  const { site, box, button, messagesWith, openDatabase } = await openBeforeTheDatabase();
  await site.services.agent.script([{ say: '你好' }]);
  await box.click();
  await userEvent.keyboard('早安{Enter}');
  await expect.element(button('送出')).toBeDisabled();
  openDatabase();
  await expect.element(button('送出')).toBeEnabled();
  await userEvent.keyboard('！{Enter}');
  await expect.element(button('重新產生')).toBeVisible();
  expect([messagesWith('早安！').length, messagesWith('你好').length]).toEqual([1, 1]);
  await expect.element(box).toHaveValue('');
});

test('a person in another app is told once that the site has refused the first message of a new chat', async () => {
  const { site, send, router, expectError } = await openAiChat({
    app: AiAgentApp,
    apps: { document: () => <h1>文檔</h1> },
    seed: ['aiAgent', 'agents'],
  });
  const answer = { status: 422, body: { message: '點數不足。' } };
  await site.disturb({ path: replyStreamEndpoints.firstMessage.path, answer, times: 1 });
  const held = await site.hold(replyStreamEndpoints.firstMessage);
  await send('早安');
  await held.arrived();
  await router.navigate('/document');
  await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
  await held.release();
  await expectError('Error in AI stream');
  await expect.element(page.getByText('訊息還在原對話裡')).toBeVisible();
  expect(toastsWith('點數不足。').elements()).toHaveLength(1);
});

test.each(['saved', 'refused'])(
  'another new chat has its own send box while the first message of one is on its way, which is then %s',
  async (outcome) => {
    const { site, box, button, send, messagesWith, router, expectError } = await openAiChat({
      app: AiAgentApp,
      seed: ['aiAgent', 'agents'],
    });
    const { path } = replyStreamEndpoints.firstMessage;
    if (outcome === 'refused') await site.disturb({ path, answer: { status: 422 }, times: 1 });
    const held = await site.hold(replyStreamEndpoints.firstMessage);
    await send('看這張');
    await userEvent.keyboard('左邊{Enter}');
    await expect.element(box).toHaveValue('左邊');
    await button('開啟 AI 對話').click();
    await expect.element(box).toHaveValue('');
    expect(messagesWith('看這張')).toEqual([]);
    await userEvent.keyboard('右邊');
    await held.release();

    if (outcome === 'refused') {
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

test('a new chat that is opened from the list before its first response keeps what is typed there, and what was typed behind its first message', async () => {
  const { site, send, box, path } = await openAiChat({ app: AiAgentApp, seed: ['aiAgent', 'agents'] });
  await site.services.agent.script([{ say: '你好' }]);
  const held = await site.hold(replyStreamEndpoints.firstMessage, { at: 'response' });
  await send('早安');
  await userEvent.keyboard('第二句');
  const first = () => site.tables.ai_messages.find({ content: '早安' });
  await expect.poll(first).toBeTruthy();
  const id = (await first())!.conversation_id!;
  const row = () => document.querySelector(`li[data-row-id="${id}"] button`);
  await expect.poll(row).not.toBeNull();
  await page.elementLocator(row()!).click();
  await expect.poll(path).toContain(id);
  await expect.element(box).toHaveValue('');
  await userEvent.keyboard('第三句');
  await held.release();
  await expect.element(box).toHaveValue('第二句\n第三句');
  await userEvent.keyboard('！');
  await expect.element(box).toHaveValue('第二句\n第三句！');
});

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

describe('if a proxy holds back the events of the reply, the first message of a new chat', () => {
  /** Delivers nothing of a reply but `event`. */
  function holdEventsBack(event?: string): void {
    const real = window.fetch;
    vi.spyOn(window, 'fetch').mockImplementation(async (...request) => {
      const response = await real(...request);
      if (!response.headers.get('content-type')?.startsWith('text/event-stream')) return response;
      // The site would take a stream that nobody reads for cut off.
      response.text().catch(() => {});
      return new Response(event ?? new ReadableStream(), response);
    });
    onTestFinished(() => void vi.restoreAllMocks());
  }

  test('opens its conversation with the reply', async () => {
    const { site, send, path, messagesWith } = await openAiChat({ app: AiAgentApp, seed: ['agents'] });
    holdEventsBack();
    await site.services.agent.script([{ say: '你好' }]);
    await send('早安');
    await passTimeUntil(() => path() !== '/ai-agent/conversation');
    await expect.poll(() => messagesWith('你好')).toHaveLength(1);
    expect(messagesWith('早安')).toHaveLength(1);
  });

  test('opens as the task that it has become', async () => {
    const { site, send, path } = await openAiChat({ app: AiAgentApp, seed: ['agents'] });
    holdEventsBack();
    await site.services.agent.script([{ subtask: '量尺寸', steps: [{ hold: 'for ever' }] }]);
    await send('規劃中庭');
    await passTimeUntil(() => path() !== '/ai-agent/conversation');
    await expect.element(page.getByTestId('work-status')).toHaveTextContent('量尺寸');
  });

  test('opens after 中止回覆, as soon as it has synced', async () => {
    const { site, send, path, button, messagesWith } = await openAiChat({
      app: AiAgentApp,
      seed: ['agents'],
    });
    holdEventsBack();
    await site.services.agent.script([{ hold: 'for ever' }]);
    await site.sync.hold();
    await send('早安');
    await button('中止回覆').click();
    await expect.element(button('送出')).toBeVisible();
    expect(messagesWith('早安')).toHaveLength(1);
    await site.sync.release();
    await expect.poll(path).not.toBe('/ai-agent/conversation');
    await expect.poll(() => messagesWith('早安')).toHaveLength(1);
  });

  test('shows why the site has refused it', async () => {
    const { send } = await openAiChat({ app: AiAgentApp, seed: ['agents'] });
    holdEventsBack('event: error\ndata: {"message":"點數不足，請先儲值。"}\n\n');
    await send('早安');
    await expect.element(page.getByTestId('unsent-message')).toHaveTextContent(/早安.*點數不足，請先儲值。/);
  });
});
