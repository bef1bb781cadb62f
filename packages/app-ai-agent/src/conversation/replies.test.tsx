import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { AI_CONVERSATIONS_PATH } from '@velmora/core/ai-agent/requests/ai-conversation-path';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { REPLY_STOP_WAIT_MS } from '@velmora/hooks/ai-agent/chat/streams/running-streams';
import { aiConversationIdOf, aiSiteRows, saveReply } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTime } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { setOnline } from '@velmora/test-kit/set-online';
import { watchNotifications } from '@velmora/test-kit/watch-notifications';
import { describe, expect, onTestFinished, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import app from '../ai-agent-app';

const BUDGET = aiConversationIdOf(1);
const data = aiSiteRows(
  { title: '預算草案', says: ['桂花要多少錢？', '一株 850 元。'] },
  { title: '植栽清單', says: ['種什麼好？'] },
);

async function openBudget(options: Partial<Parameters<typeof openAiChat>[0]> = {}) {
  const chat = await openAiChat({ app, data, at: `/ai-agent/conversation/${BUDGET}`, ...options });
  await expect.element(chat.messageList).toHaveTextContent('一株 850 元。');
  return chat;
}

/** Calls `look` after every change of the page, until the test ends. */
function watchThePage(look: () => void): void {
  const watch = new MutationObserver(look);
  watch.observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true });
  onTestFinished(() => watch.disconnect());
}

const spinners = () =>
  document.querySelectorAll('main .animate-spin, aside .animate-spin, [data-test=typing-dots]');

describe('a reply', () => {
  test("to an Agent's Starter Prompt streams in, and its conversation gets a name, a row and an address", async () => {
    const { site, button, box, path, messageList, messagesWith } = await openAiChat({
      app,
      seed: ['agents'],
    });
    await expect.element(page.getByText('尚無對話，點擊下方按鈕開始新對話')).toBeVisible();
    await button(/^檔案小幫手/).click();
    await button(/^檔案小幫手/).click();
    await expect.element(page.getByRole('group', { name: '範例提問' })).not.toBeInTheDocument();
    await button(/^導覽員/).click();
    await button('示範一則完整的回覆').click();
    await expect.element(box).toHaveValue('示範一則完整的回覆');
    await expectAccessible();

    const steps = [
      { say: '前半，' },
      { hold: 'middle' },
      { tool: { name: 'count', label: '計算' }, result: { total: '<i>7640</i>' } },
      { say: '後半。' },
    ];
    const script = await site.services.agent.script(steps, { title: '中庭的預算' });
    await userEvent.keyboard('{Enter}');
    await expect.element(messageList).toHaveTextContent(/導覽員.*前半，.*AI 正在回覆中/);
    await expect.element(page.getByRole('img', { name: '正在回覆' })).toBeVisible();
    // The site has the message, so closing the window loses nothing.
    expect(pageUnsavedWork.isLostBy('close')).toBe(false);
    await script.release('middle');

    await expect.element(page.getByRole('heading', { name: '中庭的預算' })).toBeVisible();
    await expect.element(button('重新產生')).toBeInTheDocument();
    const [conversation] = await site.tables.ai_conversations.all();
    expect(path()).toBe(`/ai-agent/conversation/${conversation!.id}`);
    expect(messagesWith('後半。')).toHaveLength(1);

    await button(/計算/).click();
    await expect.element(messageList).toHaveTextContent('<i>7640</i>');
    await expectAccessible();
  });

  test('that arrives one byte at a time, with a broken line and no line feed at the end, is shown once and ends', async () => {
    const { site, send, button, messagesWith } = await openBudget();
    deliverStreamsByTheByte();
    await site.services.agent.script([
      { say: '中' },
      { write: 'event: text\ndata: {"text": \n\nevent: unheard_of\ndata: {}\n\n' },
      { say: '文' },
    ]);
    // The sync is paused, so only the stream can deliver the text and its end.
    await site.sync.hold();
    await send('請用漢字');

    await expect.poll(() => messagesWith('中文').length).toBe(1);
    await expect.element(button('送出')).toBeVisible();
    expect(messagesWith('中文')[0]!.textContent).toMatch(/\d中文\s*$/);
    await expect.poll(spinners).toHaveLength(0);

    await site.sync.release();
    await expect.element(button('編輯')).toBeInTheDocument();
    await expect
      .poll(() => messagesWith('中文')[0]?.querySelector('[data-test=ai-message-toolbar]'))
      .toBeTruthy();
    expect(messagesWith('中文')).toHaveLength(1);
  });

  test('that is interrupted leaves no spinner, and says so until the saved row arrives', async () => {
    const { site, send, button, messageList, messagesWith, expectError } = await openBudget();
    const script = await site.services.agent.script([
      { say: '寫到一半' },
      { hold: 'seen' },
      { cut: true },
      { hold: 'cut' },
      { say: '，寫完了' },
    ]);
    await site.sync.hold();
    await send('再說一次');
    await expect.element(messageList).toHaveTextContent('寫到一半');
    await script.release('seen');
    await expectError('Error in AI stream');
    await expect.element(button('送出')).toBeVisible();
    await expect.poll(spinners).toHaveLength(0);
    expect(messagesWith('連線中斷，不確定回覆寫完了沒有。')).toHaveLength(1);

    await script.release('cut');
    await site.sync.release();
    await expect.element(messageList).toHaveTextContent('寫到一半，寫完了');
    expect(messagesWith('連線中斷')).toHaveLength(0);
  });

  test("that fails shows the site's reason under its question, until it is asked again", async () => {
    const { site, send, button, messageList, messagesWith } = await openBudget();
    await site.services.agent.script([{ fail: '點數不足' }]);
    await send('再算一次');
    await expect.poll(() => messagesWith('再算一次')[0]?.querySelector('[aria-label=重新產生]')).toBeTruthy();
    await expect.element(messageList).toHaveTextContent('點數不足');
    expect(messagesWith('點數不足')[0]!.querySelector('.text-danger-ink')).not.toBeNull();
    await site.services.agent.script([{ say: '又來了' }, { fail: '忙線中' }]);
    await send('那下一題');
    await expect.element(messageList).toHaveTextContent(/再算一次.*點數不足.*那下一題.*忙線中/s);

    await site.services.agent.script([{ say: '這次好了' }]);
    await button('重新產生').click();
    await expect.element(messageList).toHaveTextContent('這次好了');
    await expect.element(messageList).not.toHaveTextContent('忙線中');
    await expect.element(messageList).toHaveTextContent('點數不足');
  });

  test('that never ends is stopped by 中止回覆, which only its own conversation shows', async () => {
    const { site, send, button, messageList } = await openBudget();
    await site.services.agent.script([{ say: '說不完的話' }, { hold: 'for ever' }]);
    await send('說下去');
    await expect.element(messageList).toHaveTextContent('說不完的話');

    await button(/^植栽清單/).click();
    await expect.element(button('送出')).toBeVisible();
    await button(/^預算草案/).click();
    await button('中止回覆').click();
    await expect.element(button('送出')).toBeVisible();
    await expect.poll(spinners).toHaveLength(0);
    await expect.element(messageList).toHaveTextContent('說不完的話');
  });

  test('that the site does not stop is not taken for stopped, however late its refusal comes', async () => {
    const { site, send, button, messageList, expectError } = await openBudget();
    await site.services.agent.script([{ say: '說不完的話' }, { hold: 'for ever' }]);
    await send('說下去');
    await expect.element(messageList).toHaveTextContent('說不完的話');
    await site.disturb({ path: replyStreamEndpoints.stop.path, answer: { status: 500 } });
    const held = await site.hold(replyStreamEndpoints.stop);
    await button('中止回覆').click();
    await held.arrived();
    await passTime(REPLY_STOP_WAIT_MS);
    await expect.element(button('送出')).toBeVisible();
    await held.release();
    await expectError('stopping an AI reply');
    await expect.element(page.getByText('無法中止回覆，AI 可能還在繼續。')).toBeVisible();
  });

  test('continues to stream while the person uses another app', async () => {
    const { site, send, button, router, messageList } = await openBudget({
      apps: { document: () => <h1>文檔</h1> },
    });
    const script = await site.services.agent.script([
      { say: '離開前，' },
      { hold: 'away' },
      { say: '離開時，' },
      { hold: 'back' },
      { say: '回來後。' },
    ]);
    await send('慢慢寫');
    await expect.element(messageList).toHaveTextContent('離開前，');

    await router.navigate('/document');
    await expect.element(messageList).not.toBeInTheDocument();
    await script.release('away');
    await script.reached('back');

    await router.navigate('/ai-agent');
    await button('預算草案 正在回覆').click();
    await expect.element(messageList).toHaveTextContent('離開前，離開時，');
    await expect.element(button('中止回覆')).toBeVisible();
    await script.release('back');
    await expect.element(messageList).toHaveTextContent('離開前，離開時，回來後。');
  });

  test('can be opened from its notification, even from another app', async () => {
    const alerts = watchNotifications();
    const { site, router, messageList } = await openBudget({ apps: { document: () => <h1>文檔</h1> } });
    // The page only notifies of replies that sync after it has begun to watch for them, so the first may be too early.
    let sent = 0;
    const replyAgain = async () => {
      const reply = { content: '種桂花吧。', created_at: new Date().toISOString() };
      await saveReply(site.tables, `news-${++sent}`, aiConversationIdOf(2), reply);
      return alerts.length;
    };
    await expect.poll(replyAgain, { interval: 3000 }).toBeGreaterThan(0);

    await router.navigate('/document');
    await expect.element(messageList).not.toBeInTheDocument();
    alerts[0]!.press();
    await expect.element(messageList).toHaveTextContent('種桂花吧。');
  });
});

/** While the list is still being drawn, the page ignores a click on what has just moved under the pointer. */
async function pressByKey(button: Locator): Promise<void> {
  await expect.element(button).toBeVisible();
  ((await button.findElement()) as HTMLElement).focus();
  // An Enter just after the one that has sent the message would be ignored as its second press, so this is Space.
  await userEvent.keyboard(' ');
}

describe('a prompt', () => {
  test('whose row syncs before its two pictures always shows them, and is never shown twice', async () => {
    const { site, store, send, box, button, messagesWith } = await openBudget();
    const database = await store.openLocal();
    const clipboardData = new DataTransfer();
    for (const name of ['東側.png', '西側.png']) clipboardData.items.add(await pictureFile(name));
    (await box.findElement()).dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );

    const seen = new Set<string>();
    const picturesOf = () =>
      messagesWith('看這兩張').map((row) => [...row.querySelectorAll<HTMLImageElement>('button img')]);
    watchThePage(() => {
      const pictures = picturesOf();
      if (pictures.length > 0 || seen.size > 0)
        seen.add(pictures.map(({ length }) => `${length} pictures`).join());
    });

    const releasePictures = await site.services.chat.holdAttachments();
    await site.services.agent.script([{ say: '看到了' }]);
    await send('看這兩張');
    await expect.poll(() => database.getAll('SELECT id FROM ai_messages')).toHaveLength(5);
    await expect.element(button('送出')).toBeVisible();
    const shownFirst = picturesOf()[0]!;
    await expect.poll(() => shownFirst.every((picture) => picture.naturalWidth > 0)).toBe(true);

    await releasePictures();
    await expect.element(button('編輯')).toBeInTheDocument();
    expect([...seen]).toEqual(['2 pictures']);
    // If a picture were mounted again, it would be blank until it has loaded.
    expect(picturesOf()[0]!.map((picture) => shownFirst.includes(picture))).toEqual([true, true]);

    await page.getByRole('img', { name: '東側.png' }).click();
    await userEvent.keyboard('{ArrowRight}');
    await expect.element(page.getByRole('dialog', { name: '西側.png' })).toBeVisible();
  });

  test('that the site does not accept stays in the list, and can be taken back', async () => {
    const { site, send, box, button, messageList, expectError } = await openBudget();
    await site.disturb({ path: `${AI_CONVERSATIONS_PATH}/${BUDGET}/stream`, answer: { status: 500 } });
    await send('不要弄丟我');
    await expectError('Error in AI stream');
    await expect.element(messageList).toHaveTextContent(/不要弄丟我\s*訊息未送出，請再試一次/);
    await expect.element(box).toHaveValue('');
    await button('放回輸入框').click();
    await expect.element(box).toHaveValue('不要弄丟我');
    await expect.element(messageList).not.toHaveTextContent('不要弄丟我');
  });

  test('that is edited replaces the last turn', async () => {
    const { site, send, button, box, messageList } = await openBudget();
    await pressByKey(button('編輯'));
    await expect.element(box).toHaveValue('桂花要多少錢？');
    await site.services.agent.script([{ say: '一株 180 元。' }]);
    await send('山蘇要多少錢？');
    await expect.element(messageList).toHaveTextContent(/山蘇要多少錢？.*一株 180 元。/);
    await expect.element(button('重新產生')).toBeInTheDocument();
    await expect.element(messageList).not.toHaveTextContent(/桂花|850/);
  });

  test('that is edited is sent as a new one if another window has asked meanwhile, and the box says so', async () => {
    const { site, send, button, messageList } = await openBudget();
    await pressByKey(button('編輯'));
    await expect.element(page.getByText('修改提問，送出後取代它和後面的回答')).toBeVisible();
    const [prompt] = await site.tables.ai_messages.where({ content: '桂花要多少錢？' });
    const asked = { id: crypto.randomUUID(), content: '另一個視窗問的', created_at: await site.time() };
    await site.tables.ai_messages.put({ ...prompt!, ...asked });
    await expect.element(page.getByText('送出後成為新的提問')).toBeVisible();
    await site.services.agent.script([{ say: '一株 180 元。' }]);
    await send('山蘇要多少錢？');
    await expect.element(messageList).toHaveTextContent(/850.*另一個視窗問的.*山蘇要多少錢？.*一株 180 元。/);
  });

  test('keeps its picture when its text is edited', async () => {
    const { site, send, button, box, messagesWith } = await openBudget();
    const clipboardData = new DataTransfer();
    clipboardData.items.add(await pictureFile('東側.png'));
    (await box.findElement()).dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
    await expect.element(button('移除「東側.png」')).toBeInTheDocument();
    await site.services.agent.script([{ say: '看到了' }]);
    await send('這是什麼術？');
    await pressByKey(button('編輯'));
    await expect.element(button('移除「東側.png」')).toBeInTheDocument();

    await site.services.agent.script([{ say: '是桂花' }]);
    await send('這是什麼樹？');
    await expect.poll(() => messagesWith('這是什麼樹？')[0]?.querySelectorAll('button img')).toHaveLength(1);
    await expect.element(button('編輯')).toBeInTheDocument();
    const metadata = async () =>
      (await site.tables.ai_messages.where({ content: '這是什麼樹？' }))[0]?.metadata;
    await expect.poll(metadata).toContain('東側.png');
  });

  test('whose edit fails still replaces the last turn when it is sent again', async () => {
    const { site, button, box, messageList, expectError } = await openBudget();
    await pressByKey(button('編輯'));
    await expect.element(box).toHaveValue('桂花要多少錢？');
    await site.disturb({ path: replyStreamEndpoints.askAgain.path, answer: { status: 500 }, times: 1 });
    await userEvent.keyboard('一株呢？{Enter}');
    await expectError('Error in AI stream');
    await expect.element(messageList).toHaveTextContent(/850.*桂花要多少錢？一株呢？.*修改先前的提問/);

    await site.services.agent.script([{ say: '一株 180 元。' }]);
    await button('再送一次').click();
    await expect.element(messageList).toHaveTextContent(/一株呢？.*一株 180 元。/);
    await expect.element(button('重新產生')).toBeInTheDocument();
    await expect.element(messageList).not.toHaveTextContent('850');
  });

  test('is sent only once if its response was lost', async () => {
    const { site, send, box, button, messageList, messagesWith } = await openBudget();
    await site.disturb({ path: replyStreamEndpoints.reply.path, loseResponse: true, times: 1 });
    await send('收得到嗎');
    await expect.poll(() => messagesWith('收得到嗎')).toHaveLength(1);
    await expect.element(box).toHaveValue('');
    await expect.element(page.getByText('訊息可能已經送出')).not.toBeInTheDocument();

    await button('開啟 AI 對話').click();
    await site.disturb({ path: replyStreamEndpoints.firstMessage.path, loseResponse: true, times: 1 });
    await site.services.agent.script([{ say: '新的回覆' }], { title: '新的開始' });
    await send('從頭問起');
    await expect.element(page.getByRole('heading', { name: '新的開始' })).toBeVisible();
    await expect.element(messageList).toHaveTextContent(/從頭問起.*新的回覆/);
    await expect.element(box).toHaveValue('');
  });

  test.each([
    ['in an open conversation', replyStreamEndpoints.reply.path, false],
    ['as the first one', replyStreamEndpoints.firstMessage.path, true],
  ])('that is sent again %s before its row has synced is saved only once', async (_, path, isFirst) => {
    const { site, send, box, button, messageList, messagesWith, expectError } = await openBudget();
    if (isFirst) await button('開啟 AI 對話').click();
    await site.sync.hold();
    await site.disturb({ path, loseResponse: true, times: 1 });
    await site.services.agent.script([{ say: '收到了' }]);
    await send('收得到嗎');
    await expectError('Error in AI stream');
    await expect.element(page.getByText('訊息可能已經送出')).toBeInTheDocument();
    await button('再送一次').click();
    await expect.element(box).toHaveValue('');
    await site.sync.release();
    await expect.element(messageList).toHaveTextContent(/收得到嗎.*收到了/);
    expect(messagesWith('收得到嗎')).toHaveLength(1);
    expect(await site.tables.ai_messages.where({ content: '收得到嗎' })).toHaveLength(1);
    await expect.element(messageList).not.toHaveTextContent('連線中斷');
  });

  test('that is half typed is kept during a visit to another app, and an edit ends', async () => {
    const { site, button, box, router, messageList } = await openBudget({
      apps: { document: () => <h1>文檔</h1> },
    });
    const visitDocuments = async () => {
      await router.navigate('/document');
      await expect.element(box).not.toBeInTheDocument();
      await router.navigate(`/ai-agent/conversation/${BUDGET}`);
    };
    await box.click();
    await userEvent.keyboard('打到一半');
    await visitDocuments();
    await expect.element(box).toHaveValue('打到一半');

    await pressByKey(button('編輯'));
    await expect.element(box).toHaveValue('桂花要多少錢？');
    await visitDocuments();
    await expect.element(box).toHaveValue('打到一半');
    await site.services.agent.script([{ say: '一株 180 元。' }]);
    await box.click();
    await userEvent.keyboard('？{Enter}');
    await expect.element(messageList).toHaveTextContent(/850.*打到一半？.*一株 180 元。/);
  });
});

describe('the actions under a reply', () => {
  test('接續對話 opens a new conversation with a link to its source', async () => {
    const { button, path } = await openBudget();
    await button('接續對話').click();
    await expect.element(button('接續自「預算草案」')).toBeVisible();
    expect(path()).not.toContain(BUDGET);
    await button('接續自「預算草案」').click();
    await expect.poll(path).toContain(BUDGET);
  });

  test('接續對話 does not move a person who has opened something else', async () => {
    const { site, button, path } = await openBudget();
    const held = await site.hold(aiConversationEndpoints.continueFrom);
    await button('接續對話').click();
    await held.arrived();
    await button(/^植栽清單/).click();
    await held.release();
    await expect
      .poll(() => page.getByRole('list', { name: 'AI 對話' }).getByRole('button').elements())
      .toHaveLength(3);
    expect(path()).toContain(aiConversationIdOf(2));
  });

  test('the approval card shows the exact input, waits while offline, and lets the turn continue', async () => {
    const { site, send, button, messageList } = await openBudget();
    const tool = {
      name: 'send_mail',
      label: '寄信',
      subject: '園藝行\u202E',
      arguments: { to: '<園藝行>', body: '您好\u202E' },
      approval: { reason: '會寄出\u202E詢價信。' },
    };
    await site.services.agent.script([{ tool }, { say: '寄出了。' }]);
    await send('幫我詢價');
    const card = page.getByTestId('tool-approval-card');
    await expect.element(card).toHaveTextContent('寄信會寄出[U+202E]詢價信。');
    await expect
      .element(button('寄信 · 園藝行[U+202E] 等待核准'))
      .toHaveTextContent('寄信· 園藝行[U+202E]等待核准');
    await expect.element(button('編輯')).toBeInTheDocument();
    await button('顯示詳細內容').click();
    await expect.element(card).toHaveTextContent('"to": "<園藝行>", "body": "您好\\u202e"');
    await expectAccessible();

    setOnline(false);
    await expect.element(button('同意')).toBeDisabled();
    await expect.element(button('重新產生')).toBeDisabled();
    setOnline(true);
    await button('同意').click();
    await expect.element(messageList).toHaveTextContent('寄出了。');
    await expect.element(card.getByTestId('tool-approval-status')).toHaveTextContent('已同意');
  });

  test('a change of the memory is shown, with a link to its settings', async () => {
    const { site, send, button, path, messageList } = await openBudget({
      apps: { settings: () => <h1>設定</h1> },
    });
    const memory_changes = [{ kind: 'added', number: 1, text: '喜歡桂花' }];
    await site.services.agent.script([{ say: '記住了。' }, { metadata: { memory_changes } }]);
    await send('記住這件事');
    await expect.element(messageList).toHaveTextContent('已更新記憶新增喜歡桂花');
    await button('管理記憶').click();
    await expect.poll(path).toBe('/settings/memory');
  });
});

/** Sends the body of every reply stream as single bytes, without the line feeds at its end. */
function deliverStreamsByTheByte(): void {
  const { fetch } = window;
  onTestFinished(() => void (window.fetch = fetch));
  window.fetch = async (...request) => {
    const response = await fetch(...request);
    if (!response.url.endsWith(`${BUDGET}/stream`)) return response;
    const bytes = new TextEncoder().encode((await response.text()).trimEnd());
    const body = new ReadableStream({
      start(stream) {
        for (const byte of bytes) stream.enqueue(Uint8Array.of(byte));
        stream.close();
      },
    });
    return new Response(body, response);
  };
}
