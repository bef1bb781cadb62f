/*
 * Tests the actions of a cloud sandbox and the words shown for their refusals, against a scripted
 * `fetch` instead of a site. Each test lists the responses in order, runs an action, and checks
 * the answer, the requests made or the final words. Much of it concerns the difference between a
 * step that failed and one whose outcome is unknown.
 */
import { describe, expect, test } from 'vitest';
import { createHttpClient, HttpError } from '../http/http-client';
import type { LocalFolderRefusal } from '../platform/local-folder-answer';
import { systemTimers } from '../time/timers';
import { cloudEnvironmentActions } from './cloud-environment-actions';
import { refusalOf } from './cloud-environment-answer';
import { folderRefusalWords } from './local-folder-words';

const FOLDER = { path: '/workspace' };

/**
 * The actions of a sandbox to which the site responds in the given order, and then like the last time. Pauses take no
 * time.
 */
function sandboxThatAnswers(...responses: [status: number, body?: object][]) {
  const asked: string[] = [];
  const http = createHttpClient({
    baseUrl: '',
    tokens: { token: () => null, ensure: async () => null },
    async fetch(address, request) {
      // Records the method and the path after the sandbox prefix, so the tests can compare short
      // texts such as "GET files?path=".
      asked.push(
        `${request?.method} ${(address as string).replace('/ai-agent/api/conversations/c1/sandbox/', '')}`,
      );
      // The last response is kept rather than removed, so repeated requests still get an answer.
      const [status, body] = responses.length > 1 ? responses.shift()! : responses[0]!;
      return new Response(JSON.stringify(body), { status });
    },
  });
  let time = 0;
  const timers = {
    ...systemTimers,
    // Each reading of the clock moves it on by a minute, so a limit on elapsed time is reached
    // without real waiting.
    now: () => (time += 60_000),
    after: (_: number, work: () => void) => systemTimers.after(0, work),
  };
  return { actions: cloudEnvironmentActions(http, 'c1', timers), asked };
}

test.each([[{ state: 'starting', data: { entries: [], more: false } }], [{}], [undefined]])(
  'a 202 with the body %j means that the sandbox is starting',
  async (body) => {
    const { actions, asked } = sandboxThatAnswers([202, body]);
    expect(await actions.listLevel(FOLDER, '')).toEqual({ ok: false, reason: 'environment_starting' });
    // A single request shows that the 202 is returned as a refusal and not repeated.
    expect(asked).toEqual(['GET files?path=']);
  },
);

describe('a push', () => {
  const started = [200, { data: { run_id: 'a/b' } }] as [number, object];

  test('reads the state of its run until it has ended, however long that takes, even if a request fails', async () => {
    // After the start come 23 reads: 20 that say pushing, two failed ones and the final state. The
    // slash in the run id must arrive encoded, as a%2Fb.
    const { actions, asked } = sandboxThatAnswers(
      started,
      ...Array<[number, object]>(20).fill([200, { state: 'pushing' }]),
      [502],
      [503],
      [200, { state: 'pushed', data: 'origin/main' }],
    );
    expect(await actions.push(FOLDER)).toEqual({ ok: true, value: 'origin/main' });
    expect(asked).toEqual(['POST push', ...Array(23).fill('GET push-runs/a%2Fb')]);
  });

  // The first row ends with a state and data that do not amount to a pushed branch. The second is
  // a refusal with status 422, whose message is added to the words.
  test.each([
    [200, { state: 'lost', data: 7 }, 'git 沒有完成。'],
    [422, { reason: 'git_failed', message: 'non-fast-forward' }, 'git 沒有完成：non-fast-forward'],
  ])('fails if the state of its run is %i %j', async (status, body, words) => {
    const answer = await sandboxThatAnswers(started, [status, body]).actions.push(FOLDER);
    expect(folderRefusalWords(answer as LocalFolderRefusal)).toBe(words);
  });

  // The push has already started here, so a 500 on reading its run leaves the result open.
  test('is not reported as failed if the site cannot read its run', async () => {
    const answer = await sandboxThatAnswers(started, [500]).actions.push(FOLDER);
    expect(folderRefusalWords(answer as LocalFolderRefusal)).toBe('沒有收到回應，可能已經完成。');
  });
});

test.each([null, '4f2a9c1', { current: 'main' }])(
  'a step is done whatever the site sends with it: %j',
  async (data) => {
    const { actions } = sandboxThatAnswers([200, { data }]);
    expect(await actions.switchBranch(FOLDER, 'main')).toEqual({ ok: true, value: null });
    // The text sent with a commit becomes the value; null or an object gives an empty text
    // instead, and the commit still counts as done.
    expect(await actions.commitAll(FOLDER, '改標題')).toEqual({
      ok: true,
      value: typeof data === 'string' ? data : '',
    });
  },
);

test('a step whose response was lost is not reported as failed', async () => {
  const { actions } = sandboxThatAnswers([504]);
  const wordsOf = async (answer: Promise<unknown>) =>
    folderRefusalWords((await answer) as LocalFolderRefusal);
  expect(await wordsOf(actions.commitAll(FOLDER, '改標題'))).toBe('沒有收到回應，可能已經完成。');
  expect(await wordsOf(actions.stopBackgroundCommand('c1', '7'))).toBe('沒有收到回應，可能已經完成。');
  // A read changes nothing, so the same 504 only asks for a connection.
  expect(await wordsOf(actions.changes(FOLDER))).toBe('需要連線才能查看');
  // For a commit, unlike the read of a push run, a 500 counts as a failure.
  const refused = sandboxThatAnswers([500]).actions;
  expect(await wordsOf(refused.commitAll(FOLDER, '改標題'))).toBe('git 沒有完成。');
});

// A status of 409 allows only the two sandbox reasons, so git_failed there loses its message. With
// 422, a reason the site never sends becomes git_failed but keeps the message, and a size that is
// not a number is dropped.
test.each([
  [409, { reason: 'no_sandbox' }, '這段對話還沒有開始工作。'],
  [409, { reason: 'no_sandbox', message: '資料夾已經刪除。' }, '資料夾已經刪除。'],
  [409, { reason: 'environment_unavailable', message: '額度用完了' }, '這個環境無法啟動：額度用完了'],
  [409, { reason: 'git_failed', message: '內部的話' }, 'git 沒有完成。'],
  [422, { reason: 'needs_connection', message: '不行' }, 'git 沒有完成：不行'],
  [422, { reason: 'no_remote', message: '不行' }, '這個環境沒有 origin。'],
  [422, { reason: 'too_large', size: 1_000_001, most: 1e6 }, '這個檔案有 1.01 MB，超過 1 MB，不顯示內容。'],
  [422, { reason: 'too_large', size: '9', most: 1 }, '這個檔案太大，不顯示內容。'],
  [500, { reason: 'no_remote', message: '內部的話' }, 'git 沒有完成。'],
])('the message for the refusal %i %j is %s', (status, body, words) => {
  expect(folderRefusalWords(refusalOf(new HttpError(status, '', body)))).toBe(words);
});
