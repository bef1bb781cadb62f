import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { CONVERSATION_NOT_FOUND } from '@velmora/core/conversation/conversation-not-found';
import { createQuickStart } from '@velmora/core/workspace/quick-start';
import { aiConversationIdOf, aiSiteRows } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import app from './ai-agent-app';

const [BUDGET, PLANTS, OLD] = [1, 2, 3].map(aiConversationIdOf) as [string, string, string];
const LIST = '/ai-agent/conversation';

const data = aiSiteRows(
  { title: '預算草案', says: ['桂花要多少錢？', '一株 850 元。'], row: { unread_count: 2 } },
  {
    title: '植栽清單',
    says: ['先記下 <b>預算</b> 上限', ...Array.from({ length: 59 }, (_, at) => `第 ${at} 種植物`)],
    row: { is_starred: 1 },
  },
  { title: '去年的尾牙', row: { is_archived: 1 } },
);

const rows = page.getByRole('list', { name: 'AI 對話' }).getByRole('button');
const titles = () => rows.elements().map((row) => row.querySelector('.truncate')?.textContent);
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

describe('addresses', () => {
  test('a short address is redirected with its query and hash, and `/ai-agent` keeps the frame on the screen', async () => {
    const { router, path } = await openAiChat({ app, data, at: `/ai-agent/${BUDGET}/?q=1#h` });
    await expect.element(heading('預算草案')).toBeVisible();
    expect(path() + location.search + location.hash).toBe(`${LIST}/${BUDGET}?q=1#h`);

    await page.getByPlaceholder('搜尋對話...').fill('預算');
    await router.navigate('/ai-agent');
    await expect.element(heading('新對話')).toBeVisible();
    expect(path()).toBe(LIST);
    await expect.element(page.getByPlaceholder('搜尋對話...')).toHaveValue('預算');
  });

  test('an unknown address shows nothing', async () => {
    const { router, box } = await openAiChat({ app });
    await expect.element(box).toBeVisible();
    await router.navigate(`${LIST}/new`);
    await expect.element(box).not.toBeInTheDocument();
  });

  test('a conversation that is not on the device waits for the connection, and if it does not exist the draft opens', async () => {
    const { router, path } = await openAiChat({ app, data });
    await expect.poll(titles).toHaveLength(2);
    setOnline(false);
    await router.navigate(`${LIST}/${aiConversationIdOf(9)}`);
    await expect.element(page.getByTestId('awaiting-connection')).toHaveTextContent('需要連線才能查看');

    setOnline(true);
    await expect.poll(path).toBe(LIST);
    await expect.element(heading('新對話')).toBeVisible();
    await expect.element(page.getByText(CONVERSATION_NOT_FOUND)).toBeVisible();
  });

  test('changing the tab with the keyboard keeps the focus, and after a click on 對話 the send box has it', async () => {
    const { path, box } = await openAiChat({ app });
    const tab = (name: string, selected?: boolean) => page.getByRole('tab', { name, selected });
    await tab('對話').click();
    await userEvent.keyboard('one ');
    await tab('排程工作').click();
    await expect.poll(path).toBe('/ai-agent/scheduled-work');
    await expect.element(tab('排程工作', true)).toHaveFocus();
    await userEvent.keyboard('{ArrowLeft}');
    await expect.element(tab('對話')).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.poll(path).toBe(LIST);
    await expect.element(tab('對話', true)).toHaveFocus();

    await tab('排程工作').click();
    await expect.element(tab('排程工作', true)).toHaveFocus();
    await tab('對話').click();
    await userEvent.keyboard('two');
    await expect.element(box).toHaveValue('one two');
  });

  test('a quick start fills the send box', async () => {
    const quickStart = createQuickStart({ initMessage: '幫我排行程' });
    const { box } = await openAiChat({ app, page: { quickStart } });
    await expect.element(box).toHaveValue('幫我排行程 ');
  });
});

test('text for a conversation that is deleted on another device is offered for copying', async () => {
  const { site, button, box, copied } = await openAiChat({ app, data, at: `${LIST}/${BUDGET}` });
  await expect.element(heading('預算草案')).toBeVisible();
  await box.click();
  await userEvent.keyboard('桂花改成');
  await site.tables.ai_conversations.remove(BUDGET);
  await expect.element(page.getByText('「預算草案」已經刪除')).toBeVisible();
  await expect.element(heading('新對話')).toBeVisible();
  await expect.element(box).toHaveValue('');
  await button('複製訊息').click();
  await expect.poll(() => copied).toEqual(['桂花改成']);
});

describe('the list of conversations', () => {
  test('opens a conversation, stars it and archives it', async () => {
    const { button, path, box, messageList } = await openAiChat({ app, data });
    await expect.poll(titles).toEqual(['植栽清單', '預算草案']);
    await expectAccessible();

    await button(/^預算草案 2 則未讀/).click();
    await expect.element(messageList).toHaveTextContent('一株 850 元。');
    expect(path()).toBe(`${LIST}/${BUDGET}`);
    await expect.element(button(/則未讀 \d/)).not.toBeInTheDocument();
    await expectAccessible();

    await button('加上星號').click();
    await expect.element(button('移除星號')).toBeVisible();
    await button('封存對話').click();
    await expect.poll(titles).toEqual(['植栽清單']);
    await expect.poll(path).toBe(LIST);

    await button('篩選對話').click();
    await page.getByRole('menuitemradio', { name: '已封存' }).click();
    await expect.poll(titles).toEqual(['預算草案', '去年的尾牙']);
    await button(/^去年的尾牙/).click();
    await expect.element(messageList).toHaveTextContent('開始對話吧！');
    expect(path()).toBe(`${LIST}/${OLD}`);

    await button('開啟 AI 對話').click();
    await expect.element(heading('AI 助理')).toBeVisible();
    await expect.element(box).toBeVisible();
    expect(path()).toBe(LIST);
  });

  test('finds titles on the device and texts on the site, and opens a result at its message', async () => {
    const { site, button, path, messageList } = await openAiChat({ app, data });
    const hits = page.getByRole('region', { name: '對話內容' });
    const search = page.getByPlaceholder('搜尋對話...');
    await expect.poll(titles).toHaveLength(2);

    const held = await site.hold(aiConversationEndpoints.searchContents);
    await search.fill('沒有這個');
    await held.arrived();
    await expect.element(hits.getByRole('status', { name: '搜尋中' })).toBeVisible();
    await held.release();
    await expect.element(page.getByText('沒有符合條件的對話')).toBeVisible();

    await search.fill('預算');
    await expect.element(hits.getByRole('button')).toHaveTextContent('先記下 <b>預算</b> 上限');
    expect(titles()).toEqual(['預算草案']);
    await hits.getByRole('button').click();
    await expect.element(messageList.getByText(/先記下/)).toBeInViewport();
    expect(document.querySelector('[data-highlighted]')?.textContent).toContain('先記下');
    expect(path()).toBe(`${LIST}/${PLANTS}`);

    await button('清除搜尋').click();
    await expect.poll(titles).toHaveLength(2);
    setOnline(false);
    await search.fill('植栽');
    await expect.element(hits).toHaveTextContent('需要連線才能查看');
    expect(titles()).toEqual(['植栽清單']);
  });

  test('搜尋訊息 scrolls to the chosen message', async () => {
    const { button, messageList } = await openAiChat({ app, data, at: `${LIST}/${PLANTS}` });
    await expect.element(messageList.getByText('第 58 種植物')).toBeInViewport();
    await button('搜尋訊息').click();
    await userEvent.keyboard('上限');
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /林怡君.*上限/ })
      .click();
    await expect.element(messageList.getByText(/先記下/)).toBeInViewport();
  });
});
