/*
 * Checks the browser implementations of several platform services without real dialogs, downloads
 * or connections. Each service receives a substitute through its factory: a mocked function,
 * timers that are moved by hand, or a fake request. For uploads, the test plays the part of the
 * browser, by setting the status of the fake request and calling the handlers that the upload code
 * has assigned to it.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { createBrowserAskToConfirm } from './browser-ask-to-confirm';
import { createBrowserClipboard } from './browser-clipboard';
import { createBrowserFileDownload } from './browser-file-download';
import { isNetworkFailure } from '../../http/request-failures';
import { createBrowserFileUpload } from './browser-file-upload';
import { createBrowserLocalMemory } from './browser-local-memory';

test('without a storage, nothing is remembered', () => {
  const memory = createBrowserLocalMemory(null);
  memory.write('a', '1');
  // Neither writing nor forgetting may throw when the storage is null.
  memory.forget('a');
  expect([memory.read('a'), memory.keys()]).toEqual([null, []]);
});

test('writing to the clipboard returns false if the browser refuses', async () => {
  expect(await createBrowserClipboard(() => Promise.reject(new Error('not in focus'))).writeText('a')).toBe(
    false,
  );
  expect(await createBrowserClipboard(async () => {}).writeText('a')).toBe(true);
});

test('the address of a saved file stays valid after the click', async () => {
  // Time passes only through `timers.pass`, so the moment of the release can be checked to the
  // millisecond.
  const timers = createHandTimers();
  const saveLink = vi.fn();
  const urls = { createObjectURL: vi.fn<(blob: Blob) => string>(() => 'blob:1'), revokeObjectURL: vi.fn() };
  const download = createBrowserFileDownload(saveLink, urls as unknown as typeof URL, timers);

  void download.save({ name: 'a.csv', type: 'text/csv', text: '一' });
  const saved = urls.createObjectURL.mock.calls[0]![0];
  expect([saved.type, await saved.text()]).toEqual(['text/csv', '一']);
  // There is no third argument here, because a blob address does not need a new window, unlike the
  // address at the end of this test.
  expect(saveLink.mock.lastCall).toEqual(['blob:1', 'a.csv']);
  // The address is kept for 1000 ms: after 999 it must still be valid, and one more millisecond
  // releases it.
  await timers.pass(999);
  expect(urls.revokeObjectURL).not.toHaveBeenCalled();
  await timers.pass(1);
  expect(urls.revokeObjectURL).toHaveBeenCalledWith('blob:1');

  void download.saveAddress({ address: 'https://files.example/a', name: 'a' });
  expect(saveLink.mock.lastCall).toEqual(['https://files.example/a', 'a', '_blank']);
});

/** The part of XMLHttpRequest that an upload uses. */
function fakeRequest() {
  const headers: Record<string, string> = {};
  return {
    headers,
    upload: {} as { onprogress(event: { loaded: number; total: number }): void },
    status: 0,
    response: '' as unknown,
    // These empty handlers are replaced when the upload code assigns its own.
    onload() {},
    onerror() {},
    onabort() {},
    onloadend() {},
    open: vi.fn(),
    send: vi.fn(),
    setRequestHeader: (name: string, value: string) => void (headers[name] = value),
    // A real request also reports `abort` before `loadend`. The handlers are looked up through
    // `this` at the time of the call, so the assigned ones run.
    abort() {
      this.onabort();
      this.onloadend();
    },
  };
}

test('an upload reports its progress and ends with the complete size', async () => {
  const request = fakeRequest();
  const upload = createBrowserFileUpload(() => request as unknown as XMLHttpRequest);
  const told: number[][] = [];
  const file = new Blob(['12345']);
  const sent = upload.send({ url: 'https://disk.example/1', headers: { 'x-amz-acl': 'private' } }, file, {
    onProgress: (...progress) => told.push(progress),
  });
  expect(request.open).toHaveBeenCalledWith('PUT', 'https://disk.example/1');
  expect(request.headers).toEqual({ 'x-amz-acl': 'private' });
  // A total of 0 means that the length is unknown. The size of the file, 5, is reported instead.
  request.upload.onprogress({ loaded: 2, total: 0 });
  request.status = 204;
  // A status of 204 is within 200 to 299, so this reports 5 of 5 and resolves the upload.
  request.onload();
  await sent;
  expect(told).toEqual([
    [2, 5],
    [5, 5],
  ]);
});

test('an upload distinguishes a refusal, a lost connection, a deleted file and a cancellation', async () => {
  let request = fakeRequest();
  // The request is created while `send` runs, so `request` is already the new one when `send`
  // returns, and its handlers can be called at once.
  const upload = createBrowserFileUpload(() => (request = fakeRequest()) as unknown as XMLHttpRequest);
  const send = (signal?: AbortSignal, file = new Blob(['1'])) =>
    upload.send({ url: '', headers: {} }, file, { signal });

  const refused = send();
  Object.assign(request, { status: 403, response: 'expired' }).onload();
  await expect(refused).rejects.toMatchObject({ status: 403, answer: 'expired' });

  const lost = send();
  request.onerror();
  // The rejection is turned into the answer of `isNetworkFailure`. An upload that succeeded would
  // give undefined and fail the test.
  expect(await lost.catch(isNetworkFailure)).toBe(true);

  const deleted = new Blob(['1']);
  // After a network error, the upload code reads the first byte through `slice`. Making that read
  // fail imitates a file that is gone.
  deleted.slice = () => Object.assign(new Blob(), { arrayBuffer: () => Promise.reject(new Error('gone')) });
  const unreadable = send(undefined, deleted);
  request.onerror();
  await expect(unreadable).rejects.toMatchObject({ words: expect.stringContaining('檔案讀不到了') });

  const stop = new AbortController();
  const stopped = send(stop.signal);
  stop.abort();
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });
  // With a signal that is already aborted, no request may be created, so `request` must still be
  // the same object afterwards.
  const last = request;
  await expect(send(stop.signal)).rejects.toMatchObject({ name: 'AbortError' });
  expect(request).toBe(last);
});

test("the browser's own dialog shows invisible characters of a name, and is shortened so that its buttons stay visible", async () => {
  const confirm = vi.fn(() => true);
  const { ask } = createBrowserAskToConfirm(confirm);
  // U+202E reverses the display of the text after it, so this name would appear to end in
  // "exe.pdf".
  await ask('確定刪除「報價單\u202Efdp.exe」？');
  expect(confirm).toHaveBeenLastCalledWith('確定刪除「報價單[U+202E]fdp.exe」？');
  // One repetition has four UTF-16 units, as the emoji takes two, so the text has about 40,000.
  // The beginning and the end of the question must both remain around the "…".
  await ask(`確定刪除「${'很長😀'.repeat(9999)}」？`);
  expect(confirm).toHaveBeenLastCalledWith(expect.stringMatching(/^確定刪除「(很長😀)+.*….*(很長😀)+」？$/u));
});
