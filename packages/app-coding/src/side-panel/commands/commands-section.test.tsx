/*
 * Runs the whole coding app in a browser against example data and checks the command part of the
 * Side Panel. The tests cover paging and its retry, a command started by the agent, a command that
 * ended unnoticed, and the loss of connection or permission. They steer the simulated site by
 * seeding records, changing its tables and making chosen endpoints fail, then read the result from
 * the page. The expected counts build on the four records that the example conversation already
 * has.
 */
import { commandRecordEndpoints } from '@velmora/core/coding/command-records';
import { sandboxEndpoints } from '@velmora/core/coding/sandbox-endpoints';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import type { OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import app from '../../coding-app';

// The Cloud Environment of the example data, its conversation with four records, and the one with none.
const [ENVIRONMENT, SHIPPING, QUESTION] = [1, 2, 3].map((n) => `c0d10000-0000-4000-8000-00000000000${n}`) as [
  string,
  string,
  string,
];

/**
 * Locators search the page again at each use, so they can be declared once here, before an app is
 * open.
 */
const section = page.getByTestId('commands');
const rows = section.getByTestId('command-row');
const count = section.getByTestId('section-count');
const stopButton = section.getByRole('button', { name: '停止', exact: true });
const confirmButton = page.getByRole('button', { name: '停止背景指令' });
const recordWindow = page.getByTestId('command-record-view');

/**
 * The fields in `more` come last and override the defaults. The start in 2020 puts these records
 * at the bottom of the newest-first list, where the tests find them with rows.last().
 */
const record = (id: string, more: object = {}) => ({
  id,
  conversationId: SHIPPING,
  kind: 'foreground',
  command: `echo ${id}`,
  folder: '.',
  command_id: null,
  state: 'ended' as const,
  exit_code: 0,
  output: null,
  output_cut: false,
  reason: null,
  started_at: '2020-01-01T00:00:00Z',
  ended_at: null,
  ...more,
});
/**
 * A live command without a record. Its start time is the present, so its row comes first.
 */
const server = {
  id: 'server',
  conversationId: SHIPPING,
  command: 'npm run dev',
  folder: 'web',
  startedAt: new Date().toISOString(),
  lastLines: ['ready in 312 ms', '開發伺服器已經在 http://localhost:5173/ 等候連線，按 h 顯示說明'],
};

function openCommands(conversationId: string, options: Partial<OpenAppOptions> = {}) {
  return openAiChat({ app, at: `/coding/conversation/${conversationId}`, seed: ['coding'], ...options });
}

test('records are read page by page, and one opens with its output', async () => {
  // 17 records and the 4 of the example data make 21: a first page of 20 and a second page with
  // one.
  const older = Array.from({ length: 17 }, (_, at) =>
    record(`old-${at}`, { state: 'timed_out', exit_code: 137, output_cut: true }),
  );
  const { button, site } = await openCommands(SHIPPING, { data: { commandRecords: older } });
  await expect.element(count).toHaveTextContent('21');
  await expect.element(rows).toHaveLength(20);
  await expect.element(rows.last()).not.toHaveTextContent('背景');
  // Only the next read of the list fails, so the retry below gets the real second page.
  await site.disturb({ path: commandRecordEndpoints.list.path, times: 1, answer: { status: 500 } });
  await button('顯示更多').click();
  await expect.element(section).toHaveTextContent('讀不到指令紀錄');
  await button('再試一次').click();
  await expect.poll(() => rows.elements()).toHaveLength(21);
  await expect.element(button('顯示更多')).not.toBeInTheDocument();

  await rows.filter({ hasText: '結束代碼 1' }).getByRole('button').click();
  await expect.element(page.getByTestId('command-record-output')).toHaveTextContent('AssertionError');
  await expectAccessible();
  await userEvent.keyboard('{Escape}');
  await rows.last().getByRole('button').click();
  await expect.element(recordWindow).toHaveTextContent(/逾時 · 結束代碼 137.*（沒有輸出）輸出太長，中間省略/);
});

test('a command that the agent starts appears automatically, and stops only after a question', async () => {
  const { site, send } = await openCommands(QUESTION, {
    prepare: (prepared) => prepared.tables.work_folders.patch(ENVIRONMENT, { allow_commands: 1 }),
  });
  // This conversation starts without records, so the count is 0 and the empty text is shown.
  await expect.element(section).toHaveTextContent('指令0這段對話還沒有執行過指令。');
  await send('背景執行 npm run dev');
  await expect.element(rows).toHaveTextContent(/npm run dev背景.*執行中 · 已跑 \d+ 秒.*不會真的執行/);

  await stopButton.click();
  await page.getByRole('button', { name: '取消' }).click();
  // Cancelling must not have sent a stop request. This is checked before the confirmed stop, which
  // does send one.
  expect(await site.askedFor(sandboxEndpoints.stopBackgroundCommand)).toEqual([]);
  await stopButton.click();
  await confirmButton.click();
  await expect.element(rows.getByTestId('command-state')).toHaveTextContent('已停止');
  await expect.element(stopButton).not.toBeInTheDocument();
});

test('a command that has ended is shown as ended in its row and its window, and stopping it then shows a message', async () => {
  // The record says running, but no live command has its id, so the list must treat it as ended.
  // Its command holds a character that reverses the text direction, which must appear as a code.
  const gone = record('gone', {
    kind: 'background',
    command: 'cat a.txt # \u202E; rm b.txt',
    command_id: 'gone',
    state: 'running',
    exit_code: null,
  });
  const { site } = await openCommands(SHIPPING, {
    data: { commandRecords: [gone], sandboxCommands: [server] },
  });
  // Four example records, `gone` and the live server make 6.
  await expect.element(count).toHaveTextContent('6');
  await expect.element(rows.first()).toHaveTextContent(/npm run dev背景web.*ready in 312 ms/);
  await expect.element(rows.first().getByTestId('command-record')).not.toBeInTheDocument();
  await expect.element(rows.last()).toHaveTextContent(/cat a\.txt # \[U\+202E\]; rm b\.txt.*已結束/);
  await rows.last().getByRole('button').click();
  await expect
    .element(recordWindow)
    .toHaveTextContent(/# \[U\+202E\]; rm b\.txt.*狀態已結束.*這裡只有 agent 讀過的輸出。/);
  await userEvent.keyboard('{Escape}');

  await stopButton.click();
  // The command disappears while the question is open, so the confirmed stop is refused and the
  // message appears.
  await site.tables.sandboxCommands.remove(server.id);
  await confirmButton.click();
  await expect.element(page.getByText('這個背景指令已經停了。').first()).toBeVisible();
  // The server had no record, so its row vanishes completely and 6 becomes 5.
  await expect.element(count).toHaveTextContent('5');
});

test('offline no record is shown and no command can be stopped; a failed read shows a message, and without permission to read there is no 指令 part', async () => {
  const { site } = await openCommands(SHIPPING, {
    data: { sandboxCommands: [server] },
    // The first read of the records fails once. The read after the connection returns can then
    // succeed.
    prepare: (prepared) =>
      prepared.disturb({ path: commandRecordEndpoints.list.path, times: 1, answer: { status: 500 } }),
  });
  // The live command and the error appear together: a failed read of the records does not hide
  // what is running.
  await expect.element(section).toHaveTextContent(/npm run dev.*讀不到指令紀錄/);
  await stopButton.click();
  setOnline(false);
  // The question was opened while online, so the dialog itself must react to the lost connection.
  await expect.element(confirmButton).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  // The anchors in the pattern prove that neither a count nor a row is left beside the message.
  await expect.element(section).toHaveTextContent(/^指令需要連線才能查看$/);
  setOnline(true);
  await expect.element(count).toHaveTextContent('5');

  // Without `times` the refusal is not limited to one read. Folding and unfolding the part makes
  // it read again and meet the 403.
  await site.disturb({ path: commandRecordEndpoints.list.path, answer: { status: 403 } });
  await section.getByTestId('section-fold').click();
  await section.getByTestId('section-fold').click();
  await expect.element(section).not.toBeInTheDocument();
});
