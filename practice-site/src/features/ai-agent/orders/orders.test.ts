/*
 * Runs the agent's orders through the site's endpoints, while the test itself plays the Computer:
 * it takes a request that a job sent and answers it by hand. `openTask` sets up the agent, the
 * Computer, an Environment and a started task, and returns helpers bound to that task. A job waits
 * for each decision and each answer, so a test must give them in the order in which the job asks.
 * The last message is read only after the jobs have ended.
 */
import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import { defaultEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/default-environment';
import { taskEndpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import { saveTaskMessage, stopTaskWork } from '@velmora/core/ai-agent/requests/task-requests';
import { call } from '@velmora/core/http/endpoint';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { reportHandComputer } from '../../computer/testing/hand-computer';
import { SEEDED_AGENTS } from '../agent-directory/seeded-agents';
import { openAgent } from '../testing/open-agent';
import { matching } from './order';

async function openTask(words: string) {
  const opened = await openAgent();
  const { http } = opened;
  const computer = await reportHandComputer(http);
  const place = { computer_key: computer.key, path: '/home/lin/notes', name: '筆記' };
  const { data: folder } = await call(http, createEnvironmentEndpoint, {
    body: place,
    look: async () => null,
  });
  const id = await opened.startTask(words, { work_folder_id: folder.id, browser_computer_id: computer.id });
  // Answers the question that is open now and returns the first request it held, so that a test
  // can also check what the person was asked to allow.
  const decide = async (body: { decision: 'approve' | 'reject'; allow_folder?: true }) => {
    const { params, requests } = await opened.question(id);
    await call(http, taskEndpoints.answerToolApproval, { params, body, look: async () => null });
    return requests[0];
  };
  const lastWords = async () => {
    await opened.jobsEnded();
    return opened.contents(id).at(-1);
  };
  return { ...opened, id, computer, place, folder, decide, lastWords };
}

test('every Starter Prompt is an order, a plain sentence is none, and a later order comes first', async () => {
  const { agent } = await openAgent();
  // Takes the first order whose `read` returns a job, so the place in the list decides between two
  // that match.
  const orderOf = (words: string) => agent.orders().find((order) => order.read(words, { id: '' }))?.example;
  for (const prompt of Object.values(SEEDED_AGENTS).flatMap(({ starterPrompts }) => starterPrompts))
    expect(orderOf(prompt)).toBe(prompt);
  // `?? []` drops sentences that no order reads, so a failure shows the example of the order that
  // wrongly matched.
  expect(
    ['執行一下這個計畫', '請不要執行 rm', '搜尋引擎是什麼'].flatMap((words) => orderOf(words) ?? []),
  ).toEqual([]);

  // This pattern also matches 執行 ls, which a built-in order reads too. The title 新的 below
  // therefore shows which of the two was tried first.
  agent.addOrder({
    example: '',
    does: '',
    read: matching(/^執行/, () => ({ title: '新的', run: async () => {} })),
  });
  expect(agent.jobFor('執行 ls', { id: '' }).title).toBe('新的');
});

test('a command is sent only once it is approved, and not asked about again where it is allowed', async () => {
  const { http, id, computer, folder, decide, lastWords } = await openTask('執行 rm -r x');
  // No request is taken from the Computer here: after a rejection the job ends without sending the
  // command.
  await decide({ decision: 'reject' });
  expect(await lastWords()).toContain('沒有同意');

  await saveTaskMessage(http, id, { content: '執行 `ls`', clientId: 'second' });
  // `allow_folder` also stores the allowance on the Environment, which is why the third command
  // below needs no decision.
  expect(await decide({ decision: 'approve', allow_folder: true })).toMatchObject({
    arguments: { command: 'ls' },
    folder_allowance: 'commands',
    work_folder_id: folder.id,
  });
  const { request, answer } = await computer.take('folder');
  expect(request).toMatchObject({
    kind: 'run_command',
    arguments: { command: 'ls' },
    folder_path: folder.path,
  });
  // The output holds a run of three backticks, so `codeBlock` needs a fence of 3 + 1 = 4. It also
  // drops the one newline at the end, which gives the text expected below.
  await answer({ outcome: 'done', result: { exit_code: 0, output: '```\n# a\n', timed_out: false } });
  expect(await lastWords()).toContain('````\n```\n# a\n````');

  await saveTaskMessage(http, id, { content: '執行 sleep 600', clientId: 'third' });
  // Taking the request without a call to `decide` is the check that nobody was asked: a job with
  // an open question would not have sent it.
  const sleeping = await computer.take('folder');
  expect(await stopTaskWork(http, id)).toMatchObject({ value: expect.stringContaining('中止') });
  await sleeping.answer({ outcome: 'failed', reason: 'cancelled' });
  // The sentence said before the command is still the last one, so the stopped job added no
  // failure message.
  expect(await lastWords()).toBe('我來執行這個指令。');
});

test('a refusal of the Computer fails the Subtask with its reason', async () => {
  const { site, computer, lastWords } = await openTask('讀取 ../secret');
  await (await computer.take('folder')).answer({ outcome: 'refused', reason: 'outside_folder' });
  expect(await lastWords()).toContain('資料夾外面');
  expect(site.tables.ai_task_subtasks.all()).toMatchObject([{ state: 'failed' }]);
});

test('stopping the work ends its recording and its background commands', async () => {
  const { http, id, computer, decide } = await openTask('錄製螢幕 600 秒');
  expect(await decide({ decision: 'approve' })).toMatchObject({ folder_allowance: 'recordings' });
  // This answer fits what the job expects of a started recording, so the job goes on to its wait
  // of 600 seconds and is stopped during it.
  await (await computer.take('folder')).answer({ outcome: 'done', result: { path: 'a.mp4' } });
  await stopTaskWork(http, id);
  const kinds = [await computer.take('folder'), await computer.take('folder')].map(
    ({ request }) => request.kind,
  );
  // Compared as sets, because the two requests may arrive in either order.
  expect(new Set(kinds)).toEqual(new Set(['stop_background', 'stop_recording']));
});

test('a page that leads to another website is asked about again before it is read', async () => {
  const { id, computer, decide, lastWords } = await openTask('開啟網頁 a.example/x');
  expect(await decide({ decision: 'approve' })).toMatchObject({ site: 'a.example' });
  const opening = await computer.take('browser');
  expect(opening.request).toMatchObject({ conversation_id: id, arguments: { url: 'https://a.example/x' } });
  // The approval covered a.example, but the tab ended up on b.example, so a second question must
  // come before the page's text is requested.
  await opening.answer({ outcome: 'done', result: { tab: 't1', url: 'https://b.example/', title: '乙' } });

  expect(await decide({ decision: 'approve' })).toMatchObject({ site: 'b.example' });
  await (await computer.take('browser')).answer({ outcome: 'done', result: { text: '內文' } });
  expect(await lastWords()).toContain('內文');
});

test('a folder is one Environment, and nobody else can work in it', async () => {
  const { site, http, place, folder, lastWords } = await openTask('你好');
  // `openTask` has already made an Environment of this Computer and path, so the same place is
  // refused the second time.
  await expect(
    call(http, createEnvironmentEndpoint, { body: place, look: async () => null }),
  ).rejects.toThrow('已經是');
  const byDefault = () =>
    call(http, defaultEnvironmentEndpoint, { body: { ...place, path: '/home/lin/Velmora' } });
  // Calls the endpoint twice and expects one id: asking again for the default Environment finds
  // the first one and makes no second.
  expect(await byDefault()).toEqual({ data: { id: (await byDefault()).data.id, name: '預設環境' } });

  const stranger = (await signInOn(site, 'chen')).http;
  const form = { mode: 'task' as const, client_id: 'theirs', message: '列出檔案', work_folder_id: folder.id };
  await expect(call(stranger, taskEndpoints.start, { form, look: async () => null })).rejects.toThrow(
    '找不到這個環境',
  );
  await expect(call(stranger, defaultEnvironmentEndpoint, { body: place })).rejects.toThrow('不認得這台電腦');
  // Waits for the job that `openTask` started, so that it does not outlive the test.
  await lastWords();
});
