import { PageServicesContext, usePageServices } from '@velmora/hooks/page/page-services-context';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { TASK_SWITCH_TOOL } from '@velmora/core/ai-agent/approval/tool-approval-request';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { aiConversationIdOf, aiSiteRows } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { passTime } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { setOnline } from '@velmora/test-kit/set-online';
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { expect, onTestFinished, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import AiAgentApp from '../ai-agent-app';

const attached = page.getByRole('list', { name: '附件' }).getByRole('listitem');

/** Without the copy of its text that a toast has for screen readers in its first second. */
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
  let failToOpenDatabase: (reason: Error) => void = () => {};
  const database = new Promise<void>((resolve, reject) => {
    openDatabase = resolve;
    failToOpenDatabase = reject;
  });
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
  return { ...opened, openDatabase, failToOpenDatabase, visitAgainAt };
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

test('a first message that was sent before the database failed to open is shown in the next new chat', async () => {
  const { send, button, failToOpenDatabase, expectError } = await openBeforeTheDatabase();
  const unsent = page.getByTestId('unsent-message');
  await send('早安');
  await expect.element(unsent).toHaveTextContent('早安 等待送出');
  await button('開啟 AI 對話').click();
  await expect.element(unsent).not.toBeInTheDocument();
  failToOpenDatabase(new Error('The disk is full.'));
  await expectError('The send box could not hand its message on:');
  await expect.element(unsent).toHaveTextContent(/早安.*訊息未送出/);
});

test('a message sent before the database is open is sent although the person has left the app since', async () => {
  const { site, send, router, openDatabase } = await openBeforeTheDatabase();
  await site.services.agent.script([{ say: '你好' }]);
  await send('早安');
  await expect.element(page.getByTestId('unsent-message')).toHaveTextContent('早安 等待送出');
  await router.navigate('/document');
  await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
  openDatabase();
  await expect.poll(() => site.tables.ai_messages.where({ content: '早安' })).toHaveLength(1);
  await expect.poll(() => pageUnsavedWork.isLostBy('close')).toBe(false);
  // A reply without an end would be logged as lost during a later test that lets 15 minutes pass.
  await expect.poll(() => site.tables.ai_messages.where({ content: '你好' })).toHaveLength(1);
});

test.each([
  ['chat', ['看這張', '左邊要改', '右邊也是']],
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

/**
 * Opens a conversation, and sends messages of which the first has a picture that is still being uploaded. If the agent is
 * working, it has another question to answer.
 */
async function sendWithPicture(
  mode: 'chat' | 'task',
  lines: readonly string[],
  { isRefused = false, isWorking = false } = {},
) {
  const at = `/ai-agent/conversation/${aiConversationIdOf(1)}`;
  const opened = await openAiChat({
    app: AiAgentApp,
    apps: { document: () => <h1>文檔</h1> },
    data: aiSiteRows(
      { title: '植栽提案', says: ['寫提案'], row: { mode } },
      { title: '預算', says: ['多少錢？'] },
    ),
    at,
  });
  const { site, box, button, messageList, router, send } = opened;
  await expect.element(page.getByText('寫提案').last()).toBeVisible();
  if (isWorking) {
    await site.services.agent.script([{ subtask: '量尺寸', steps: [{ hold: 'for ever' }] }]);
    await send('先量尺寸');
    await expect.element(page.getByTestId('work-status')).toHaveTextContent('量尺寸');
  }
  if (isRefused) await site.disturb({ method: 'PUT', answer: { status: 500 }, times: 1 });
  const upload = await site.hold({ method: 'PUT' });
  await box.click();
  await pastePicture(box);
  await userEvent.keyboard(`${lines.join('{Enter}')}{Enter}`);
  await expect
    .element(page.getByRole('main'))
    .toHaveTextContent(new RegExp(`${lines.join('.*等待送出.*')}.*等待送出`));
  await upload.arrived();
  const byThePerson = { sender_id: 'lin', conversation_id: aiConversationIdOf(1) };
  return {
    ...opened,
    upload,
    sent: async () =>
      (await site.tables.ai_messages.where(byThePerson))
        .map(({ content }) => content)
        .slice(isWorking ? 2 : 1),
    async leaveFor(place: string) {
      if (place === 'another app') {
        await router.navigate('/document');
        await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
      } else {
        await button(/^預算/).click();
        await expect.element(messageList).toHaveTextContent('多少錢？');
      }
    },
    comeBack: () => router.navigate(at),
  };
}

test.each([
  ['another conversation', 'chat', ['看這張']],
  ['another conversation', 'task', ['看這張', '左邊要改', '右邊也是']],
  ['another app', 'task', ['看這張', '左邊要改']],
  ['another app', 'task at which the agent is working', ['看這張', '左邊要改']],
] as const)(
  'a person who has left for %s has everything sent that waits for a picture in a %s, once and in order',
  async (place, kind, lines) => {
    const mode = kind === 'chat' ? 'chat' : 'task';
    const { upload, sent, leaveFor, comeBack, messageList } = await sendWithPicture(mode, lines, {
      isWorking: kind !== mode,
    });
    await leaveFor(place);
    for (const way of ['close', 'sign-out'] as const) expect(pageUnsavedWork.isLostBy(way)).toBe(true);
    await upload.release();
    await expect.poll(sent).toEqual(lines);
    await expect.poll(() => pageUnsavedWork.isLostBy('close')).toBe(false);
    await expect.element(page.getByText('訊息還在原對話裡')).not.toBeInTheDocument();
    await comeBack();
    await expect.element(messageList).toHaveTextContent(new RegExp(lines.join('.*')));
    await expect.element(messageList).not.toHaveTextContent('等待送出');
  },
);

test('if the picture is refused after the person has left, they are told once, and the next message is sent all the same', async () => {
  const lines = ['看這張', '左邊要改'];
  const { upload, sent, leaveFor, comeBack, expectError } = await sendWithPicture('task', lines, {
    isRefused: true,
  });
  await leaveFor('another conversation');
  await upload.release();
  await expectError('A picked file could not upload:');
  await expect.element(page.getByText('訊息還在原對話裡')).toBeVisible();
  await expect.poll(sent).toEqual(['左邊要改']);
  expect(toastsWith('「現場.png」上傳失敗').elements()).toHaveLength(1);
  await comeBack();
  await expect.element(page.getByTestId('unsent-message')).toHaveTextContent(/看這張.*上傳失敗/);
});

test.each(['a new chat', 'a chat', 'a task', 'a chat that was left'])(
  'what is sent offline with Enter in %s waits as messages of their own, which are sent in order later',
  async (place) => {
    const isNew = place === 'a new chat';
    const row = { mode: place === 'a task' ? 'task' : 'chat' };
    const { site, box, button, messageList } = await openAiChat({
      app: AiAgentApp,
      data: aiSiteRows({ title: '植栽提案', says: ['寫提案'], row }, { title: '預算', says: ['多少錢？'] }),
      ...(!isNew && { at: `/ai-agent/conversation/${aiConversationIdOf(1)}` }),
    });
    if (!isNew) await expect.element(page.getByText('寫提案').last()).toBeVisible();
    await box.click();
    setOnline(false);
    await userEvent.keyboard('問題一{Enter}問題二{Enter}還有');
    await expect.element(box).toHaveValue('還有');
    await expect.element(messageList).toHaveTextContent(/問題一.*等待送出.*問題二.*等待送出/);
    expect(pageUnsavedWork.isLostBy('close')).toBe(true);
    if (place === 'a chat that was left') {
      await button(/^預算/).click();
      await expect.element(messageList).toHaveTextContent('多少錢？');
    }

    setOnline(true);
    const sent = async () =>
      (await site.tables.ai_messages.where({ sender_id: 'lin' })).filter(({ content }) =>
        content?.startsWith('問題'),
      );
    await expect.poll(sent).toMatchObject([{ content: '問題一' }, { content: '問題二' }]);
    const [first, second] = await sent();
    expect(second!.conversation_id).toBe(first!.conversation_id);
    await expect.element(messageList).not.toHaveTextContent('等待送出');
    await expect.element(page.getByRole('button', { name: /正在回覆|中止回覆/ })).not.toBeInTheDocument();
  },
);

test.each(['another conversation', 'another new chat'])(
  'a new chat that was begun offline and left for %s is in the list, and one press leads back to it',
  async (place) => {
    const { site, box, button, messageList, path } = await openAiChat({
      app: AiAgentApp,
      data: aiSiteRows({ title: '預算', says: ['多少錢？'] }),
    });
    const budget = button(/^預算/);
    await expect.element(budget).toBeVisible();
    await box.click();
    setOnline(false);
    await userEvent.keyboard('早安{Enter}還有');
    await expect.element(messageList).toHaveTextContent('早安 等待送出');
    await (place === 'another new chat' ? button('開啟 AI 對話') : budget).click();
    await expect.element(page.getByTestId('unsent-message')).not.toBeInTheDocument();
    await userEvent.keyboard('別的');
    await expect.element(box).toHaveValue('別的');

    const waiting = button('早安 等待送出');
    await waiting.click();
    await userEvent.keyboard('一件事');
    await expect.element(box).toHaveValue('還有一件事');
    await expect.element(messageList).toHaveTextContent('早安 等待送出');
    await expect.element(waiting).not.toBeInTheDocument();

    await site.services.agent.script([{ say: '你好' }]);
    setOnline(true);
    await expect.element(messageList).toHaveTextContent(/早安.*你好/);
    await expect.poll(path).toMatch(/conversation\/./);
    await expect.element(box).toHaveValue('還有一件事');
    await button('開啟 AI 對話').click();
    await expect.element(box).toHaveValue(place === 'another new chat' ? '別的' : '');
  },
);

test('a new chat that is left before the site has answered its first message is in the list', async () => {
  const { site, box, button, messageList } = await openAiChat({ app: AiAgentApp });
  await site.services.agent.script([{ say: '你好' }]);
  const silence = await site.hold(replyStreamEndpoints.firstMessage);
  await box.click();
  await userEvent.keyboard('早安{Enter}');
  await silence.arrived();
  await button('開啟 AI 對話').click();
  await expect.element(page.getByRole('main')).not.toHaveTextContent('早安');
  await button('早安').click();
  await expect.element(messageList).toHaveTextContent('早安');
  await silence.release();
  await expect.element(messageList).toHaveTextContent(/早安.*你好/);
});

test.each(['a question', '重新產生'])(
  'what is sent with Enter during the reply to %s waits in the list, and goes out after the reply before it has ended or was stopped',
  async (asked) => {
    const { site, box, button, send, messageList } = await openAiChat({
      app: AiAgentApp,
      data: aiSiteRows({ title: '植栽提案', says: ['寫提案', '好的'] }),
      at: `/ai-agent/conversation/${aiConversationIdOf(1)}`,
    });
    await expect.element(button('重新產生')).toBeVisible();
    const { agent } = site.services;
    const first = await agent.script([{ say: '答一' }, { hold: 'half' }, { say: '說完了' }]);
    await agent.script([{ say: '答二' }, { hold: 'for ever' }]);
    await agent.script([{ say: '答三' }]);
    await (asked === '重新產生' ? button(asked).click() : send('問題一'));
    await expect.element(messageList).toHaveTextContent('答一');
    await box.click();
    await userEvent.keyboard('問題二{Enter}問題三{Enter}還有');
    await expect.element(box).toHaveValue('還有');
    await expect.element(messageList).toHaveTextContent(/答一.*問題二 等待送出.*問題三 等待送出放回輸入框$/);

    await first.release('half');
    await expect
      .element(messageList)
      .toHaveTextContent(/答一說完了.*問題二.*答二.*問題三 等待送出放回輸入框$/);
    await button('中止回覆').click();
    await expect.element(messageList).toHaveTextContent(/答一說完了.*問題二.*答二.*問題三.*答三/);
    await expect.element(messageList).not.toHaveTextContent('等待送出');
    await expect.element(box).toHaveValue('還有');
    await expect.element(page.getByRole('button', { name: /正在回覆|中止回覆/ })).not.toBeInTheDocument();
  },
);

test('what waits for a reply can be taken back into the empty box, and what waits behind it goes out', async () => {
  const { agent, site, box, button, send, messageList } = await openInTwoWindows();
  const script = await agent.script([{ say: '答一' }, { hold: 'half' }]);
  await agent.script([{ say: '答三' }]);
  await send('問題一');
  await script.reached('half');
  await box.click();
  await userEvent.keyboard('問題二{Enter}問題三{Enter}還');
  await expect.element(button('放回輸入框').first()).toBeDisabled();
  await userEvent.keyboard('{Backspace}');
  await button('放回輸入框').first().click();
  await expect.element(box).toHaveValue('問題二');
  await userEvent.keyboard('改好');
  await script.release('half');
  await expect.element(messageList).toHaveTextContent(/答一.*問題三.*答三/);
  await expect.element(box).toHaveValue('問題二改好');
  expect(await site.tables.ai_messages.where({ content: '問題二' })).toEqual([]);
});

/** Opens a chat in which another window can ask too. */
async function openInTwoWindows() {
  const opened = await openAiChat({
    app: AiAgentApp,
    data: aiSiteRows({ title: '植栽提案', says: ['寫提案', '好的'] }),
    at: `/ai-agent/conversation/${aiConversationIdOf(1)}`,
  });
  const { site, http, button, messageList } = opened;
  await expect.element(button('重新產生')).toBeVisible();
  return {
    ...opened,
    async askElsewhere(message: string) {
      const ids = { client_id: crypto.randomUUID(), ai_client_id: crypto.randomUUID() };
      await call(http, replyStreamEndpoints.reply, {
        params: { conversationId: aiConversationIdOf(1) },
        form: { message, ...ids, draws_tool_approval: '1' },
        look: async () => null,
      });
      await expect.element(messageList).toHaveTextContent(new RegExp(`${message}.*正在回覆中`));
    },
    agent: site.services.agent,
  };
}

test.each(['ends', 'asks something', 'never ends'])(
  'what is sent while the AI answers another window does not stop that answer, which %s',
  async (end) => {
    const { agent, askElsewhere, box, messageList } = await openInTwoWindows();
    const tool = { name: 'send_mail', label: '寄信', arguments: {}, approval: { reason: '會寄出詢價信。' } };
    const script = await agent.script([
      { say: '答一' },
      { hold: 'half' },
      end === 'ends' ? { say: '說完了' } : { tool },
    ]);
    await agent.script([{ say: '答二' }]);
    await agent.script([{ say: '答三' }]);
    await askElsewhere('問題一');
    await box.click();
    await userEvent.keyboard('問題二{Enter}問題三{Enter}');
    await expect.element(messageList).toHaveTextContent(/問題二 等待送出.*問題三 等待送出/);
    if (end === 'never ends') await passTime(15 * 60_000);
    else await script.release('half');
    if (end === 'asks something')
      await expect
        .element(messageList)
        .toHaveTextContent(/問題二 AI 問了問題，所以還沒送出.*問題三 AI 問了問題，所以還沒送出/);
    else {
      const first = end === 'ends' ? '答一說完了' : '問題一';
      await expect.element(messageList).toHaveTextContent(new RegExp(`${first}.*問題二.*答二.*問題三.*答三`));
    }
  },
);

test('what was sent during a reply that asks something stays in the list until the person sends it', async () => {
  const { agent, box, button, send, messageList } = await openInTwoWindows();
  const tool = { name: 'send_mail', label: '寄信', arguments: {}, approval: { reason: '會寄出詢價信。' } };
  const script = await agent.script([{ hold: 'start' }, { tool }, { say: '寄出了。' }]);
  await agent.script([{ say: '下週' }]);
  await send('幫我詢價');
  await script.reached('start');
  await box.click();
  await userEvent.keyboard('何時好{Enter}多少錢{Enter}');
  await expect.element(messageList).toHaveTextContent(/何時好 等待送出.*多少錢 等待送出放回輸入框$/);
  await script.release('start');
  await expect
    .element(messageList)
    .toHaveTextContent(/何時好 AI 問了問題，所以還沒送出.*多少錢 AI 問了問題，所以還沒送出/);
  await button('同意').click();
  await expect.element(messageList).toHaveTextContent('寄出了。');
  await button('再送一次').first().click();
  await expect.element(messageList).toHaveTextContent(/寄出了。.*何時好.*下週/);
  await expect.element(page.getByRole('button', { name: /正在回覆|中止回覆/ })).not.toBeInTheDocument();
});

test.each(['loses its connection', 'is ended by a question of another window'])(
  'what waits for a reply that %s goes out in its turn once the site has answered all the same',
  async (event) => {
    const { agent, askElsewhere, box, send, messageList, expectError } = await openInTwoWindows();
    const isLost = event === 'loses its connection';
    const rest = [{ hold: 'rest' }, { say: '說完了' }];
    const first = await agent.script([{ say: '答一' }, { hold: 'start' }, { cut: true }, ...rest]);
    const second = isLost ? first : await agent.script([{ say: '答二' }, ...rest]);
    await agent.script([{ say: '答三' }]);
    await agent.script([{ say: '答四' }]);
    await send('問題一');
    await expect.element(messageList).toHaveTextContent('答一');
    await box.click();
    await userEvent.keyboard('問題三{Enter}問題四{Enter}');
    await expect.element(messageList).toHaveTextContent(/問題三 等待送出.*問題四 等待送出/);
    if (isLost) {
      await first.release('start');
      await expectError('Error in AI stream');
    } else await askElsewhere('問題二');
    await second.reached('rest');
    await expect.element(messageList).toHaveTextContent(/問題三 等待送出.*問題四 等待送出/);
    await second.release('rest');
    await expect.element(messageList).toHaveTextContent(/說完了.*問題三.*答三.*問題四.*答四/);
  },
);

test('what waits behind a question whose response was lost does not stop the answer to it', async () => {
  const { agent, site, box, messageList } = await openInTwoWindows();
  const script = await agent.script([{ say: '答一' }, { hold: 'half' }, { say: '說完了' }]);
  await agent.script([{ say: '答二' }]);
  await site.disturb({ path: replyStreamEndpoints.reply.path, loseResponse: true, times: 1 });
  await box.click();
  await userEvent.keyboard('問題一{Enter}問題二{Enter}');
  await script.reached('half');
  await expect.element(messageList).toHaveTextContent(/問題一.*正在回覆中.*問題二 等待送出/);
  await script.release('half');
  await expect.element(messageList).toHaveTextContent(/問題一.*答一說完了.*問題二.*答二/);
});

test('what is sent while the AI changes to the task mode becomes a message of the task', async () => {
  const { agent, site, box, button, send, messageList } = await openInTwoWindows();
  const tool = { name: TASK_SWITCH_TOOL, label: '改用任務模式', arguments: {}, approval: {} };
  const script = await agent.script([{ tool }, { hold: 'half' }, { say: '改好了' }]);
  await send('做一份報告');
  await button('同意').click();
  await script.reached('half');
  await box.click();
  await userEvent.keyboard('要有圖{Enter}');
  await expect.element(messageList).toHaveTextContent('要有圖 等待送出');
  await script.release('half');
  await expect.poll(() => site.tables.ai_messages.where({ content: '要有圖' })).toHaveLength(1);
  await expect.element(page.getByTestId('unsent-message')).not.toBeInTheDocument();
});

test('what waits stands below the answer to what was sent before it, and stays there if the site refuses it', async () => {
  const { site, box, messageList, expectError } = await openAiChat({
    app: AiAgentApp,
    data: aiSiteRows({ title: '植栽提案', says: ['寫提案'] }),
    at: `/ai-agent/conversation/${aiConversationIdOf(1)}`,
  });
  await expect.element(page.getByText('寫提案').last()).toBeVisible();
  const script = await site.services.agent.script([{ hold: 'start' }, { say: '一千元' }, { hold: 'half' }]);
  await box.click();
  setOnline(false);
  await userEvent.keyboard('多少錢{Enter}何時好{Enter}');
  await expect.element(messageList).toHaveTextContent(/多少錢.*等待送出.*何時好.*等待送出/);
  setOnline(true);
  await script.reached('start');
  await expect.element(messageList).toHaveTextContent(/多少錢.*AI.*何時好 等待送出放回輸入框$/);
  await script.release('start');
  await expect.element(messageList).toHaveTextContent(/多少錢.*一千元.*何時好 等待送出放回輸入框$/);

  const answer = { status: 422, body: { message: '點數不足。' } };
  await site.disturb({ path: replyStreamEndpoints.reply.path, answer, times: 1 });
  await script.release('half');
  await expectError('Error in AI stream');
  await expect.element(messageList).toHaveTextContent(/多少錢.*一千元.*何時好 點數不足/);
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

test('what follows the first message of a new task goes to its conversation, although the person has begun another one', async () => {
  const { site, box, button } = await openAiChat({ app: AiAgentApp, seed: ['aiAgent', 'agents'] });
  await button(/^設定：/).click();
  await page.getByTestId('task-mode-toggle').click();
  await userEvent.keyboard('{Escape}');
  const upload = await site.hold({ method: 'PUT' });
  await box.click();
  await pastePicture(box);
  await userEvent.keyboard('看這張{Enter}左邊要改{Enter}');
  await expect.element(page.getByRole('main')).toHaveTextContent(/看這張.*等待送出.*左邊要改.*等待送出/);
  await button('開啟 AI 對話').click();
  await expect.element(page.getByRole('main')).not.toHaveTextContent('等待送出');
  await upload.release();
  const conversationOf = async (content: string) =>
    (await site.tables.ai_messages.where({ content })).map((row) => row.conversation_id);
  await expect.poll(() => conversationOf('左邊要改')).toHaveLength(1);
  expect(await conversationOf('看這張')).toEqual(await conversationOf('左邊要改'));
});

test.each(['open', 'left for another conversation'])(
  'messages that wait for a picture while their conversation is deleted are offered for copying: it is %s',
  async (place) => {
    const { site, button, copied, expectError, upload, leaveFor } = await sendWithPicture('task', [
      '',
      '左邊要改',
    ]);
    if (place !== 'open') await leaveFor(place);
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
  },
);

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
