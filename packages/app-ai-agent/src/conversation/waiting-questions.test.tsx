/*
 * Checks how a question that waits for a person's consent is announced, found, answered and
 * withdrawn, in the chat and in other apps. The tests put messages with approval metadata into the
 * site's tables, or let a scripted agent ask, and then follow the toast, the card and the mark in
 * the conversation list. Several hold the sync, lose a response or refuse an answer, to separate
 * what the page knows itself from what the rows say.
 */
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { taskEndpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import { aiConversationIdOf, aiMessageRow, aiSiteRows, saveReply } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { watchNotifications } from '@velmora/test-kit/watch-notifications';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import app from '../ai-agent-app';

const TASK = aiConversationIdOf(1);
const data = aiSiteRows(
  { title: '整理照片', says: ['請整理照片'] },
  { title: '植栽清單', says: ['種什麼好？'] },
);
/**
 * The rows keep their metadata as a JSON string. The last test replaces the text
 * `"expires_at":null` in it, so that field must stay null here and the string must be written
 * without spaces.
 */
const metadataOf = (status: string) =>
  JSON.stringify({
    tool_approval: {
      status,
      requests: [{ id: '1', name: 'run', label: '執行指令', reason: '刪除重複的照片', arguments: {} }],
      expires_at: null,
    },
  });

test('a person in another app learns what a task waits for, and reaches its card with one press', async () => {
  // Watching starts before the app opens, so that no notification is missed.
  const alerts = watchNotifications();
  const { site, router, button, messageList, pageServices } = await openAiChat({
    app,
    data,
    at: `/ai-agent/conversation/${aiConversationIdOf(2)}`,
    apps: { document: () => <h1>文檔</h1> },
  });
  await expect.element(messageList).toHaveTextContent('種什麼好？');
  // The page only notifies of questions that sync after it has begun to watch for them.
  const { chatBackground } = pageServices;
  await chatBackground.ensureReady((await chatBackground.start())!);
  await router.navigate('/document');
  await site.tables.ai_conversations.patch(TASK, { mode: 'task' });
  const asked = { content: '我來執行這個指令。', metadata: metadataOf('pending') };
  // All times count from one moment. The question is at 0 and the long message 5 seconds later, so
  // the message certainly sorts after the question.
  const now = Date.now();
  const at = (seconds: number) => ({ created_at: new Date(now + seconds * 1000).toISOString() });
  await saveReply(site.tables, 'asks', TASK, { ...asked, ...at(0) });
  const toast = page.getByText('等你同意：執行指令，刪除重複的照片');
  await expect.element(toast).toBeVisible();
  await expect.poll(() => alerts.map(({ body }) => body)).toContain('等你同意：執行指令，刪除重複的照片');

  const later = { content: `說明\n\n${'很長的說明。\n\n'.repeat(40)}`, ...at(5) };
  // The 40 repeated paragraphs push the card away from the end of the chat. Merely opening the
  // conversation at its newest message would therefore not pass the next check.
  await site.tables.ai_messages.put(aiMessageRow('later', TASK, later));
  await button('查看').click();
  const card = page.getByTestId('tool-approval-card');
  await expect.element(card).toBeInViewport();
  await expect.element(page.getByText('AI 對話「整理照片」')).not.toBeInTheDocument();
  await expect.element(button(/^整理照片/)).toHaveTextContent('等你同意');

  // The list may still be bringing the card into view.
  await expect
    .poll(() => {
      // Scrolls again at each attempt, because the list may undo a single scroll. The huge offset
      // is cut to the end of the list, and a bottom edge below 0 means that the whole card is
      // above the window.
      page.getByTestId('message-list-scroll').element().scrollTo({ top: 1e6 });
      return card.element().getBoundingClientRect().bottom;
    })
    .toBeLessThan(0);
  // The toast is gone by now, so this button belongs to the chat itself and leads back to the
  // card.
  await button('查看').click();
  await expect.element(card).toBeInViewport();

  // Approval arrives through the row alone, without a press here, and must clear both the mark in
  // the list and the button.
  await site.tables.ai_messages.patch('asks', { metadata: metadataOf('approved') });
  await expect.element(button(/^整理照片/)).not.toHaveTextContent('等你同意');
  await expect.element(button('查看')).not.toBeInTheDocument();
});

test('an answered question does not wait in any app, although its row has not synced, unless the answer was refused', async () => {
  const { site, router, button, messageList, send, expectError } = await openAiChat({
    app,
    data,
    at: `/ai-agent/conversation/${aiConversationIdOf(2)}`,
    apps: { document: () => <h1>文檔</h1> },
  });
  await expect.element(messageList).toHaveTextContent('種什麼好？');
  const tool = { name: 'send_mail', label: '寄信', arguments: {}, approval: { reason: '會寄出詢價信。' } };
  // The hold at the end keeps the reply running after 寄出了。, so the checks below see an answered
  // question in an unfinished reply.
  const script = await site.services.agent.script([{ tool }, { say: '寄出了。' }, { hold: 'end' }]);
  await send('幫我詢價');
  const row = button(/^植栽清單/);
  await expect.element(row).toHaveTextContent('等你同意');

  // From here on no row can tell the page that the question is answered. It has to rely on its own
  // answer.
  await site.sync.hold();
  const { path } = replyStreamEndpoints.toolApproval;
  // Only the first answer is refused. The question must then wait again, so that the second press
  // can succeed.
  await site.disturb({ path, answer: { status: 422 }, times: 1 });
  await button('同意').click();
  await expectError('Error in AI stream');
  await expect.element(row).toHaveTextContent('等你同意');
  await button('同意').click();
  await expect.element(messageList).toHaveTextContent('寄出了。');
  await expect.element(row).not.toHaveTextContent('等你同意');
  await router.navigate('/document');
  // Waits for the other app to be shown first. The missing words would prove little while the
  // navigation is still going on.
  await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
  await expect.element(page.getByText(/等你同意/)).not.toBeInTheDocument();
  await script.release('end');
  await site.sync.release();
});

test("the answer to a task's question is sent once, and not refused, if its response was lost", async () => {
  const { site, button, messageList } = await openAiChat({
    app,
    data,
    at: `/ai-agent/conversation/${TASK}`,
  });
  await site.tables.ai_conversations.patch(TASK, { mode: 'task' });
  await site.tables.ai_messages.put(aiMessageRow('asks', TASK, { metadata: metadataOf('pending') }));
  const { answerToolApproval } = taskEndpoints;
  // The site takes the answer but the page never gets the response, so it cannot tell this from a
  // failure by the request alone.
  await site.disturb({ path: answerToolApproval.path, loseResponse: true, times: 1 });
  await button('同意').click();
  await expect.element(button('同意')).not.toBeInTheDocument();
  await expect.element(messageList).toHaveTextContent('收到你的決定了。');
  await expect.element(button(/^整理照片/)).not.toHaveTextContent('等你同意');
  // Exactly one request: the page must find out that the answer was taken without sending it a
  // second time.
  expect(await site.askedFor(answerToolApproval)).toHaveLength(1);
});

test("a question's buttons don't move when the task's status has fewer lines", async () => {
  const { site, button, messageList } = await openAiChat({
    app,
    data,
    at: `/ai-agent/conversation/${TASK}`,
  });
  // The conversation counts as being worked on, which adds status lines near the question.
  // Clearing both fields later takes them away.
  const awake = { task_awake_since: new Date().toISOString(), metadata: '{"is_ai_processing":true}' };
  await site.tables.ai_conversations.patch(TASK, { mode: 'task', ...awake });
  await expect.element(messageList).toHaveTextContent('正在規劃下一步');
  await site.tables.ai_messages.put(aiMessageRow('asks', TASK, { metadata: metadataOf('pending') }));
  await expect.element(button('同意')).toBeEnabled();
  const topOfButton = () => button('同意').element().getBoundingClientRect().top;
  // Measured once the button is enabled, when the card has its final form. The later comparison is
  // exact, so even a shift of one pixel fails.
  const before = topOfButton();
  await site.tables.ai_conversations.patch(TASK, { task_awake_since: null, metadata: '{}' });
  await expect.element(messageList).not.toHaveTextContent('正在');
  expect(topOfButton()).toBe(before);
});

test('several questions have one toast, which leads to the newest and then to the next', async () => {
  const { site, router, button } = await openAiChat({
    app,
    data,
    at: '/document',
    apps: { document: () => <h1>文檔</h1> },
  });
  const asks = { metadata: metadataOf('pending') };
  await site.tables.ai_messages.put(aiMessageRow('first', TASK, asks));
  // An exact match, because the text for several questions begins in the same way and goes on with
  // 另有 1 件事在等你。
  const first = page.getByText('AI 對話「整理照片」', { exact: true });
  await expect.element(first).toBeVisible();

  // One second later than now makes this question the newest, so the toast must name 植栽清單 and
  // count the other as 1 more.
  const created_at = new Date(Date.now() + 1000).toISOString();
  await site.tables.ai_messages.put(aiMessageRow('second', aiConversationIdOf(2), { ...asks, created_at }));
  await expect.element(page.getByText('AI 對話「植栽清單」。另有 1 件事在等你。')).toBeVisible();
  await expect.element(first).not.toBeInTheDocument();
  await button('查看').click();
  // With the second conversation open, its question needs no toast any more, so the toast goes
  // back to the first one.
  await expect.element(first).toBeVisible();
  expect(router.state.location.pathname).toContain(aiConversationIdOf(2));
});

test('a question that has expired does not wait any more', async () => {
  const { site, messageList } = await openAiChat({
    app,
    data,
    at: `/ai-agent/conversation/${aiConversationIdOf(2)}`,
  });
  await expect.element(messageList).toHaveTextContent('種什麼好？');
  await site.tables.ai_messages.put(aiMessageRow('asks', TASK, { metadata: metadataOf('pending') }));
  const toast = page.getByText('等你同意：執行指令，刪除重複的照片');
  await expect.element(toast).toBeVisible();
  // The toast is already visible when the limit arrives, and the limit is 2 seconds ahead. No
  // further row follows, so the toast has to go as time passes.
  const expires_at = new Date(Date.now() + 2000).toISOString();
  await site.tables.ai_messages.patch('asks', {
    metadata: metadataOf('pending').replace('"expires_at":null', `"expires_at":"${expires_at}"`),
  });
  await expect.element(toast).not.toBeInTheDocument();
});
