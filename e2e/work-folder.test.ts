import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test } from 'vitest';
import { serveSigningSite } from '../src/main/work-folder/testing/serve-signing-site';
import { temporaryFolder } from '../src/main/work-folder/testing/temporary-folder';
import { pidsIn, stillRunning, THREE_PROCESSES } from '../src/main/work-folder/testing/test-host';
import { runProgram } from './program/running-program';

test('a page works in the folder that the person picked, and its work ends with the page or the program', async () => {
  const folder = temporaryFolder({ 'notes.md': '第一行\n找到了', 'server/': '' });
  const site = await serveSigningSite();
  const program = await runProgram({ siteAddress: site.address });
  onTestFinished(() => program.remove());
  const page = program.firstPage;
  await page.getByTestId('login-button').waitFor();

  program.controls.boxes.answerNext(folder);
  expect(await page.evaluate(() => velmoraDesktop.folderPicking.pick())).toMatchObject({ path: folder });
  const { key } = await page.evaluate(() => velmoraDesktop.computer.describe());
  const request = (kind: string, args: object) =>
    page.evaluate(
      (signed) => velmoraDesktop.folderRunner.carryOut(signed),
      site.sign({
        id: randomUUID(),
        computer_key: key,
        expires_at: '2099-01-01T00:00:00Z',
        kind,
        arguments: args,
        folder_path: folder,
      }),
    );

  // The built search worker does the matching.
  expect(await request('search_files', { query: '找到' })).toEqual({
    outcome: 'done',
    result: { matches: [{ path: 'notes.md', line: 2, text: '找到了' }], more: false },
  });

  await request('start_background', { command: THREE_PROCESSES, folder: 'server', conversation_id: 'c' });
  const inTheBackground = await pidsIn(`${folder}/server`);
  // The reload of the page below ends this request, so it never gets an answer.
  request('run_command', { command: THREE_PROCESSES }).catch(() => {});
  const ofTheRequest = await pidsIn(folder);

  await page.evaluate(() => history.pushState(null, '', '/document'));
  await request('list_files', {});
  expect(stillRunning(ofTheRequest)).toEqual(ofTheRequest);

  await page.reload();
  await expect.poll(() => stillRunning(ofTheRequest)).toEqual([]);
  expect(stillRunning(inTheBackground)).toEqual(inTheBackground);

  program.shell.program.quit();
  await expect.poll(() => stillRunning(inTheBackground)).toEqual([]);
});
