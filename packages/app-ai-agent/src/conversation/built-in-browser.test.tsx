import { describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { aiConversationRow, aiMessageRow } from '@velmora/test-kit/ai-agent/ai-rows';
import { createHandBrowser } from '@velmora/test-kit/ai-agent/hand-browser';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';

import AiAgentApp from '../ai-agent-app';

const TASK = 'b0000000-0000-4000-8000-000000000001';
const CHAT = 'b0000000-0000-4000-8000-000000000002';

// Gets the focus back when the menu closes.
const sendBox = page.getByRole('textbox', { name: '輸入訊息' });
const item = (name: string) => page.getByTestId(`browser-menu-${name}`);
const openConversation = (title: string) =>
  page.getByRole('button', { name: new RegExp(`^${title}`) }).click();

async function openTask(browserComputerId: string | null) {
  const browser = createHandBrowser();
  const computer = (id: string, name: string) => ({ id, name, user_id: 'lin', platform: 'windows' });
  const opened = await openApp({
    app: AiAgentApp,
    at: `/ai-agent/conversation/${TASK}`,
    data: {
      computers: [computer('here', '這台'), computer('laptop', '筆電')],
      ai_conversations: [
        aiConversationRow(TASK, { title: '查價', mode: 'task', browser_computer_id: browserComputerId }),
        aiConversationRow(CHAT, { title: '閒聊' }),
      ],
    },
    platform: {
      builtInBrowser: browser,
      thisComputer: { id: async () => 'here', subscribe: () => () => {} },
    },
  });
  await expect.element(item('toggle')).toBeVisible();

  /** Adds a waiting question, and returns its row's id once it is on the screen. */
  async function ask(request: { reason: string; [field: string]: unknown }, expiresInMs = 600_000) {
    const id = crypto.randomUUID();
    const tool_approval = {
      status: 'pending',
      expires_at: new Date(Date.now() + expiresInMs).toISOString(),
      requests: [{ id, name: 'browser', ...request }],
    };
    await opened.site.tables.ai_messages.put(
      aiMessageRow(id, TASK, { metadata: JSON.stringify({ tool_approval }) }),
    );
    await expect.element(page.getByText(request.reason)).toBeVisible();
    return id;
  }
  return { ...opened, browser, ask };
}

describe('the Browser Menu', () => {
  test('moves the browser to this computer, and offers that again after another device has undone it', async () => {
    const { site, browser } = await openTask('laptop');
    browser.available.mockResolvedValue('no_chrome');
    await item('toggle').click();
    await expect.element(item('message')).toHaveTextContent('「筆電」');

    await site.disturb({
      method: 'PUT',
      path: `/api/message/ai/conversations/${TASK}`,
      answer: { status: 422, body: { message: '現在不行' } },
      times: 1,
    });
    await item('use-this-computer').click();
    await expect.element(item('refusal')).toHaveTextContent('現在不行');

    await site.sync.hold();
    await item('use-this-computer').click();
    await expect.element(item('get-chrome')).toBeVisible();

    await site.tables.ai_conversations.patch(TASK, { browser_computer_id: null });
    await site.sync.release();
    await expect.element(item('use-this-computer')).toHaveTextContent('在這台電腦使用瀏覽器');

    await openConversation('閒聊');
    await expect.element(item('toggle')).not.toBeInTheDocument();
  });

  test('opens a site to sign in, and brings a tab to the front', async () => {
    const { browser } = await openTask('here');
    browser.showTabs({ shop: '五金行的價目表', blank: '', empty: null });
    browser.openWebsite.mockResolvedValueOnce({ ok: false, reason: 'too_many_tabs' });
    await item('toggle').click();
    await expect.element(item('sign-in-url')).toHaveFocus();
    await userEvent.keyboard(' shop.example {Enter}');
    await expect.element(item('sign-in-error')).toHaveTextContent('上限');
    await expectAccessible(page.getByTestId('browser-menu'));

    // The person types the next address while the browser is still opening the first one.
    const opening = Promise.withResolvers<{ ok: true }>();
    browser.openWebsite.mockReturnValueOnce(opening.promise);
    await item('sign-in').click();
    await item('sign-in-url').fill('next.example');
    opening.resolve({ ok: true });
    await expect.element(item('sign-in')).toBeEnabled();
    await expect.element(item('sign-in-url')).toHaveValue('next.example');
    // The typed address is still there when the menu is closed and opened again.
    await userEvent.keyboard('{Escape}');
    await expect.element(sendBox).toHaveFocus();
    await item('toggle').click();
    await userEvent.keyboard('/login');
    await expect.element(item('sign-in-url')).toHaveValue('next.example/login');

    await item('sign-in').click();
    await expect.element(page.getByTestId('browser-menu')).not.toBeInTheDocument();
    expect(browser.openWebsite).toHaveBeenLastCalledWith(TASK, 'next.example/login');

    await item('toggle').click();
    await item('tab').filter({ hasText: 'https://blank.example/' }).click();
    expect(browser.focus.mock.calls).toEqual([[TASK, 'blank']]);
  });

  test('says that clearing failed, and allows another attempt', async () => {
    const { browser } = await openTask('here');
    const question = page.getByTestId('browser-clear-profile');
    browser.clearProfile.mockRejectedValueOnce(new Error('EBUSY'));
    await item('toggle').click();
    await item('clear-profile').click();
    await expect.element(page.getByTestId('browser-clear-profile-cancel')).toHaveFocus();

    await page.getByTestId('browser-clear-profile-confirm').click();
    await expect.element(question.getByRole('alert')).toHaveTextContent('登入狀態可能還在');
    await page.getByTestId('browser-clear-profile-confirm').click();
    await expect.element(question).not.toBeInTheDocument();
    await expect.element(sendBox).toHaveFocus();
  });
});

describe('the Browser Window', () => {
  test("comes to the front for the agent's first page, and then once for each waiting question", async () => {
    const { browser, ask } = await openTask('here');
    await ask({ reason: '還沒有分頁', site: 'a.example' });
    browser.showTabs({ first: '' }, 'first');
    browser.showTabs({ first: '' }, 'first');
    browser.showTabs({ first: '', second: '' }, 'second');
    await ask({ reason: '已經過期', site: 'a.example' }, -1);
    await ask({ reason: '分頁不在了', takeover: true, browser_tab_id: 'gone' });
    await ask({ reason: '請登入', takeover: true, browser_tab_id: 'second' });

    await openConversation('閒聊');
    await openConversation('查價');
    await expect.poll(() => browser.takeoverWaits).toHaveBeenCalledTimes(3);
    expect(browser.focus.mock.calls).toEqual([
      [TASK, 'first'],
      [TASK, undefined],
      [TASK, 'second'],
    ]);
  });

  test('is told when the agent works or waits for a Takeover and when that ends, but only on the computer that runs the browser', async () => {
    const { site, browser, ask } = await openTask('laptop');
    await site.tables.ai_conversations.patch(TASK, { task_awake_since: new Date().toISOString() });
    const questionId = await ask({ reason: '請登入', takeover: true, browser_tab_id: 'tab' });
    expect([browser.takeoverWaits.mock.calls, browser.workGoesOn.mock.calls]).toEqual([[], []]);

    await site.tables.ai_conversations.patch(TASK, { browser_computer_id: 'here' });
    await expect
      .poll(() => browser.takeoverWaits.mock.calls)
      .toEqual([[{ conversationId: TASK, tabId: 'tab' }]]);
    await expect.poll(() => browser.workGoesOn.mock.calls).toEqual([[TASK]]);

    await site.tables.ai_messages.patch(questionId, { metadata: '{}' });
    await expect.poll(() => browser.takeoverEnds.mock.calls).toEqual([[TASK]]);
    expect(browser.workEnds).not.toHaveBeenCalled();

    await openConversation('閒聊');
    await expect.poll(() => browser.workEnds.mock.calls).toEqual([[TASK]]);
  });
});
