/*
 * Tests the screen for choosing a project in a browser, with a fake HTTP client in place of the
 * site. Each test calls setUp with the routes that it wants to answer differently, then works with
 * the returned locators, mocks and request log. Several tests hold an answer back with a promise,
 * or change a variable that a route reads, to control what the screen sees and when. The order of
 * the steps therefore matters: a held answer must be released only after its request has been
 * sent.
 */
import { systemTimers } from '@velmora/core/time/timers';
import { writeAtOnce } from '@velmora/test-kit/write-at-once';
import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { lateResults } from '@velmora/core/workspace/late-result';
import type { Toast } from '@velmora/core/workspace/toast';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { WorkspaceProviders } from '../services/workspace-providers';
import { ChooseAProjectScreen } from './choose-a-project-screen';

/**
 * The keys are a method and a path without its query, such as 'GET /project/api/projects/search'.
 * The function runs again for each request, so a test can change the answer between two requests.
 */
type Answers = Record<string, () => unknown>;

/** The person's projects, which are read before a new one is created. */
const NO_PROJECTS = {
  outcome: 'page',
  table: { columns: [], filters: [] },
  data: [],
  meta: { total: 0, per_page: 20, current_page: 1, last_page: 1 },
  state: {},
};

/**
 * One project of each kind: the first can be joined directly with the button 加入, the second needs
 * the owner's consent and has the button 申請加入. Tests pick the project by the name of its button.
 */
const HITS = [
  { id: 'a', name: '設計組', instantJoin: true },
  { id: 'b', name: '門市營運', instantJoin: false },
];

/**
 * Renders the screen with answers for the reads it makes. A test's own answers are spread last, so
 * they replace the defaults with the same key.
 */
async function setUp(answers: Answers = {}) {
  const asked: string[] = [];
  const site: Answers = {
    'GET /project/api/my-join-requests': () => ({ data: [], emailDomain: 'shop.example' }),
    'GET /project/api/my-invitations': () => ({ data: [] }),
    'GET /project/api/projects/search': () => ({ data: HITS }),
    'GET /settings/api/projects': () => NO_PROJECTS,
    ...answers,
  };
  const http: HttpClient = {
    async send(path, { method = 'GET', json } = {}) {
      // Noted before the answer is looked up, so failed requests count too. A request with a body
      // becomes a line such as 'POST /project/api/projects/join {"project_id":"b"}'; without a
      // body, the line ends after the path.
      asked.push([method, path, json && JSON.stringify(json)].filter(Boolean).join(' '));
      // The query is cut off for the lookup only, so a search for any words finds the same route,
      // while the log keeps its words.
      const answer = site[`${method} ${path.split('?')[0]}`];
      if (!answer) throw new HttpError(500, 'no such route');
      // An answer may be a value or a promise, and one that throws makes the request fail. A route
      // that returns nothing is answered with null, because Response.json cannot serialize
      // undefined.
      return Response.json((await answer()) ?? null);
    },
    json: async (path, options) => (await http.send(path, options)).json(),
    timers: systemTimers,
  };
  const on = { onEntered: vi.fn(), onSkip: vi.fn(), onSignOut: vi.fn() };
  // Refuses whatever is asked, so an unexpected question would also stop the action that follows
  // it.
  const ask = vi.fn(() => Promise.resolve(false));
  const { unmount } = await render(
    <WorkspaceProviders http={http} platform={{ askToConfirm: { ask } }}>
      <ChooseAProjectScreen {...on} />
    </WorkspaceProviders>,
  );
  return {
    ...on,
    ask,
    leave: unmount,
    // Finds requests by a part of their line, which can be the method, the path or the body.
    asked: (word: string) => asked.filter((line) => line.includes(word)),
    search: page.getByRole('searchbox'),
    name: page.getByLabelText('專案名稱 · Project name', { exact: true }),
    build: page.getByRole('button', { name: /^建立/ }),
  };
}

test('the search waits for a pause in typing, and shows nothing before its first response', async () => {
  const { asked, search } = await setUp();
  // Waits until the screen has sent its first read, so that the missing text below is not just the
  // sign of an empty page.
  await expect.poll(() => asked('my-join-requests')).toHaveLength(1);
  expect(page.getByText('找不到符合的專案。').query()).toBeNull();
  const input = (await search.findElement()) as HTMLInputElement;
  // Both texts are written without a pause between them, so only the second may be searched for.
  for (const text of ['設計', '設計組']) writeAtOnce(input, text);
  await expect.element(page.getByText('你的信箱網域（shop.example）符合，可直接加入')).toBeVisible();
  expect(asked('search')).toEqual([
    `GET /project/api/projects/search?${new URLSearchParams({ q: '設計組' })}`,
  ]);
});

test('before the response, the screen does not say that nothing matches, and a failed search is reported', async () => {
  const answer = vi.fn(() => Promise.resolve({ data: [] as typeof HITS }));
  const { search } = await setUp({ 'GET /project/api/projects/search': answer });
  await search.fill('門市');
  await expect.element(page.getByText('找不到符合的專案。')).toBeVisible();
  const later = Promise.withResolvers<{ data: typeof HITS }>();
  // Holds back only the next search, so the state between the request and its response can be
  // looked at.
  answer.mockReturnValueOnce(later.promise);
  await search.fill('設計');
  await expect.element(page.getByText('搜尋中…')).toBeVisible();
  expect(page.getByText('找不到符合的專案。').query()).toBeNull();
  later.reject(new HttpError(503, 'no'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('搜尋專案失敗');
  answer.mockResolvedValue({ data: HITS });
  await page.getByRole('button', { name: '再試一次' }).click();
  await expect.element(page.getByText('設計組')).toBeVisible();
});

test('a request to join that the owner must accept is listed here, and one that is accepted at once opens the workspace', async () => {
  // The join route adds to this list. The first read has already been answered with an empty one,
  // so the project can only appear if the screen reads its requests again.
  const waiting: { projectName: string }[] = [];
  let result = 'requested';
  const { onEntered, asked, search } = await setUp({
    'GET /project/api/my-join-requests': () => ({ data: waiting, emailDomain: '' }),
    'POST /project/api/projects/join': () => {
      waiting.push({ projectName: '門市營運' });
      return { result, project: { id: 'b', name: '門市營運' } };
    },
  });
  await search.fill('門');
  await page.getByRole('button', { name: '申請加入' }).click();
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('已送出加入「門市營運」的申請，請等待專案擁有者同意。');
  await expect.element(page.getByText('等待同意的申請：門市營運')).toBeVisible();
  expect(onEntered).not.toHaveBeenCalled();

  result = 'already-member';
  // The exact name is needed, because 申請加入 on the other project contains 加入 too.
  await page.getByRole('button', { name: '加入', exact: true }).click();
  await expect.poll(() => onEntered.mock.calls).toHaveLength(1);
  // The brace in the search word leaves out the reads of my-join-requests, whose lines contain
  // 'join' as well.
  expect(asked('join {')).toEqual([
    'POST /project/api/projects/join {"project_id":"b"}',
    'POST /project/api/projects/join {"project_id":"a"}',
  ]);
});

test('a project is created with its trimmed name, and the typed name stays if the site refuses it', async () => {
  // Does nothing until the POST route has run and replaced it with the reject function of its
  // promise. That is why the test waits for the POST in the log before it calls this.
  let refuse: (error: Error) => void = () => {};
  const { onEntered, onSkip, asked, name, build } = await setUp({
    'POST /project/api/projects': () => new Promise((_resolve, reject) => (refuse = reject)),
  });
  await name.fill('   ');
  await expect.element(build).toBeDisabled();
  await name.fill(' 設計組 ');
  await build.click();
  await expect.element(build).toHaveTextContent('建立中…');
  await expect.element(build).toBeDisabled();
  // Continuing to the private space must remain possible while the creation is still waiting for
  // its response.
  await page.getByRole('button', { name: '先用私人空間' }).click();
  expect(onSkip).toHaveBeenCalledTimes(1);

  await expect.poll(() => asked('POST')).toHaveLength(1);
  refuse(new HttpError(422, 'no', { message: 'no', errors: { name: ['已經有這個專案了。'] } }));
  await expect.element(page.getByRole('alert')).toHaveTextContent('已經有這個專案了。');
  await expect.element(name).toHaveValue(' 設計組 ');
  // The field still holds ' 設計組 ' with its spaces, but the request carries the name without them.
  expect(asked('POST')).toEqual([expect.stringContaining('POST /project/api/projects {"name":"設計組"')]);
  expect(onEntered).not.toHaveBeenCalled();
});

test('a typed name is no unsaved work that 加入 or 登出 would ask about', async () => {
  const { onEntered, onSignOut, ask, search, name } = await setUp({
    'POST /project/api/projects/join': () => ({ result: 'joined', project: HITS[0] }),
  });
  await name.click();
  await userEvent.keyboard('設計組');
  await search.click();
  await userEvent.keyboard('設');
  await page.getByRole('button', { name: '加入', exact: true }).click();
  await expect.poll(() => onEntered.mock.calls).toHaveLength(1);
  // onEntered is only a mock here, so the screen and the text in both boxes are still there after
  // joining.
  expect(pageUnsavedWork.isLostBy('close')).toBe(false);
  await page.getByRole('button', { name: '登出' }).click();
  await expect.poll(() => onSignOut.mock.calls).toHaveLength(1);
  expect(ask).not.toHaveBeenCalled();
});

test('a person who has continued to the private space is offered the reload after a slow join', async () => {
  const joined = Promise.withResolvers<unknown>();
  const { onEntered, search, leave } = await setUp({
    'POST /project/api/projects/join': () => joined.promise,
  });
  const toasts: Toast[] = [];
  // The handler is shared by the whole module, so it is taken away again when the test ends, even
  // if it fails.
  lateResults.handler = { showToast: (toast) => toasts.push(toast), openAddress() {} };
  onTestFinished(() => void (lateResults.handler = null));
  await search.fill('設');
  await page.getByRole('button', { name: '加入', exact: true }).click();
  // Unmounting stands for the person moving on. The join is still waiting and is answered only on
  // the next line.
  await leave();
  joined.resolve({ result: 'joined', project: HITS[0] });
  await expect.poll(() => toasts).toHaveLength(1);
  expect(onEntered).not.toHaveBeenCalled();
  // The offer holds the same callback that the screen would have called itself, and runs it only
  // when the person chooses it.
  toasts[0]!.action!.run();
  expect(onEntered).toHaveBeenCalledTimes(1);
});

test('a second Enter does not create a second project, not even while the first one is being opened', async () => {
  const { onEntered, asked, name } = await setUp({
    'POST /project/api/projects': () => ({ id: 'c', name: '設計組' }),
  });
  await name.fill('設計組');
  const { form } = (await name.findElement()) as HTMLInputElement;
  // Two submits in a row leave no time for a render between them, and requestSubmit does not go
  // through the button. Disabling the button would therefore not be enough to stop the second one.
  form?.requestSubmit();
  form?.requestSubmit();
  await expect.poll(() => onEntered.mock.calls).toHaveLength(1);
  // By now the creation has succeeded, so this submit checks that the lock stays closed after a
  // success.
  form?.requestSubmit();
  // Gives a wrongly sent request the time to reach the log before it is counted.
  await new Promise((sent) => setTimeout(sent));
  expect(asked('POST')).toHaveLength(1);
});

const invitation = (id: string, name: string) => ({
  id,
  project: { id, name },
  invited_by_name: '陳柏翰',
});

test('an invitation is accepted at once, but only declined after a question', async () => {
  let mayAccept = false;
  let open = [invitation('1', '甲'), invitation('2', '乙')];
  const { onEntered, asked } = await setUp({
    'GET /project/api/my-invitations': () => ({ data: open }),
    'DELETE /project/api/my-invitations/1': () => {
      // The first DELETE removes the invitation and still fails, as if only its response were
      // lost. Another one would find it gone and get a 404. In both cases the row has to
      // disappear.
      const isThere = open.length === 2;
      open = open.filter(({ id }) => id !== '1');
      throw isThere ? new HttpError(504, 'its response was lost') : new HttpError(404, 'gone');
    },
    'POST /project/api/my-invitations/2/accept': () => {
      if (!mayAccept) throw new HttpError(500, 'no');
    },
  });
  await page.getByRole('button', { name: '忽略' }).first().click();
  await page.getByRole('button', { name: '取消' }).click();
  await page.getByRole('button', { name: '忽略' }).first().click();
  // The first question was cancelled and the second is still open, so nothing may have been sent
  // yet.
  expect(asked('DELETE')).toEqual([]);
  await page.getByRole('button', { name: '確定' }).click();
  await expect.element(page.getByText('陳柏翰邀請你加入「甲」')).not.toBeInTheDocument();

  // With 甲 gone, a single invitation is left, so this name matches one button.
  const accept = page.getByRole('button', { name: '加入' });
  await accept.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('加入專案失敗');
  expect(onEntered).not.toHaveBeenCalled();
  mayAccept = true;
  await accept.click();
  await expect.poll(() => onEntered.mock.calls).toHaveLength(1);
});

test('a declined invitation stays away although a read that began before is answered later', async () => {
  let open = [invitation('1', '甲'), invitation('2', '乙')];
  const older = Promise.withResolvers<void>();
  let reads = 0;
  const { asked } = await setUp({
    async 'GET /project/api/my-invitations'() {
      // Taken before the wait, so a delayed read answers with the list as it was when the read
      // began, with 乙 still in it.
      const data = open;
      // The first read comes from opening the screen. The second follows the failed DELETE of 甲
      // and is held until the test releases it.
      if (++reads === 2) await older.promise;
      return { data };
    },
    'DELETE /project/api/my-invitations/1': () => {
      throw new HttpError(504, 'its response was lost');
    },
    'DELETE /project/api/my-invitations/2': () => void (open = open.slice(0, 1)),
  });
  const ignore = async (row: number) => {
    await page.getByRole('button', { name: '忽略' }).nth(row).click();
    await page.getByRole('button', { name: '確定' }).click();
  };
  await ignore(0);
  await expect.poll(() => asked('GET /project/api/my-invitations')).toHaveLength(2);
  // 甲 is still listed, because its DELETE failed without removing it, so 乙 is in the second row.
  await ignore(1);
  const second = page.getByText('陳柏翰邀請你加入「乙」');
  await expect.element(second).not.toBeInTheDocument();
  older.resolve();
  // The old answer needs time to arrive and be drawn; checking at once would pass even if it
  // brought 乙 back.
  await new Promise((answered) => setTimeout(answered, 100));
  expect(second.query()).toBeNull();
});
