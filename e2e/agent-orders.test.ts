import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import {
  answerTaskToolApproval,
  saveTaskMessage,
  stopTaskWork,
} from '@velmora/core/ai-agent/requests/task-requests';
import { call } from '@velmora/core/http/endpoint';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { expect, onTestFinished, test } from 'vitest';
import { openAgent } from '../practice-site/src/features/ai-agent/testing/open-agent';
import { temporaryFolder } from '../src/main/work-folder/testing/temporary-folder';
import { pidsIn, stillRunning, THREE_PROCESSES } from '../src/main/work-folder/testing/test-host';
import { runProgram } from './program/running-program';

test('the practice agent uses files, commands, a web page and a screen recording through the real program', async () => {
  const path = temporaryFolder({ 'README.md': '# 筆記\nTODO 量尺寸\n' });
  const { site, http, startTask, question, contents, jobsEnded } = await openAgent();
  const program = await runProgram({ siteAddress: site.address });
  onTestFinished(() => program.remove());
  await program.signIn('lin');
  const computerId = await site.services.computers.whenReported('lin');

  program.controls.boxes.answerNext(path);
  await program.firstPage.evaluate(() => velmoraDesktop.folderPicking.pick());
  const { data: folder } = await call(http, createEnvironmentEndpoint, {
    body: {
      name: '筆記',
      path,
      computer_key: site.tables.computerReports.get(computerId)!.key,
    },
    look: async () => null,
  });
  const id = await startTask('列出檔案', { work_folder_id: folder.id, browser_computer_id: computerId });

  const reply = async () => (await jobsEnded(), contents(id).at(-1));
  const order = async (content: string, { isAsked = false } = {}) => {
    await saveTaskMessage(http, id, { content, clientId: crypto.randomUUID() });
    if (isAsked)
      await answerTaskToolApproval(
        http,
        id,
        (await question(id)).params.messageId,
        { decision: 'approve' },
        async () => false,
      );
  };
  const replyTo = async (...given: Parameters<typeof order>) => (await order(...given), reply());

  expect(await reply()).toContain('`README.md`');
  expect(await replyTo('讀取 README.md')).toContain('# 筆記\nTODO 量尺寸');
  expect(await replyTo('搜尋 TODO')).toContain('README.md:2');
  expect(await replyTo('把 README.md 裡的「TODO」改成「完成」', { isAsked: true })).toContain('1 處');
  expect(await replyTo('執行 cat README.md', { isAsked: true })).toContain('完成 量尺寸');
  expect(await replyTo('開啟網頁', { isAsked: true })).toContain('海港散文讀書會');

  // The recording is stopped only once its file holds something, because on a busy machine one second of it can be
  // empty.
  const fileEndingIn = (ending: string) => readdirSync(path).find((name) => name.endsWith(ending));
  await order('錄製螢幕 120 秒', { isAsked: true });
  await expect.poll(() => statSync(`${path}/${fileEndingIn('.part')}`).size).toBeGreaterThan(3_000);
  await stopTaskWork(http, id);
  await expect
    .poll(() => readFileSync(`${path}/${fileEndingIn('.mp4')}`).toString('latin1', 4, 8))
    .toBe('ftyp');
  await jobsEnded();

  await order(`執行 ${THREE_PROCESSES}`, { isAsked: true });
  const pids = await pidsIn(path);
  await stopTaskWork(http, id);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});
