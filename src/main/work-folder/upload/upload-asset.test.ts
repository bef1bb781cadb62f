import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';
import { CANCELLED, done, failed, refused } from '../../signed-requests/request-answers';
import { createGit } from '../git/create-git';
import { quietWarnings } from '../testing/quiet-warnings';
import { temporaryFolder } from '../testing/temporary-folder';
import { createTestHost } from '../testing/test-host';
import { ask, testPlace } from '../testing/test-place';
import { uploadAsset } from './upload-asset';

const VIDEO = randomBytes(300_000);

async function open(respond = (response: ServerResponse): unknown => response.end('stored')) {
  const received: { method?: string | undefined; headers: IncomingHttpHeaders; body: Buffer }[] = [];
  const storage = createServer((request, response) => {
    void buffer(request).then((body) => {
      received.push({ method: request.method, headers: request.headers, body });
      respond(response);
    });
  });
  await once(storage.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => storage.close().closeAllConnections());
  const url = `http://127.0.0.1:${(storage.address() as AddressInfo).port}/file`;
  const place = testPlace(temporaryFolder({ video: VIDEO, empty: '', '.git/config': '' }));
  const upload = { id: 'u1', url, headers: { 'x-tag': 'a', 'content-length': '1' } };
  const send = (args: object, signal?: AbortSignal) =>
    ask(
      uploadAsset(fetch, createGit({ host: createTestHost() })),
      place,
      { path: 'video', upload, ...args },
      signal,
    );
  return { received, upload, send };
}

it.each([
  ['video', VIDEO],
  ['empty', Buffer.alloc(0)],
])('uploads the file "%s" with its length', async (path, bytes) => {
  const { send, received } = await open();
  expect(await send({ path, most_bytes: VIDEO.length })).toEqual(
    done({ upload_id: 'u1', bytes: bytes.length }),
  );
  expect(received).toMatchObject([
    { method: 'PUT', headers: { 'x-tag': 'a', 'content-length': String(bytes.length) } },
  ]);
  expect(received[0]!.body.equals(bytes)).toBe(true);
});

it("uploads no folder, no file that is too large or git's own, and nothing for invalid arguments", async () => {
  const { send, received, upload } = await open();
  expect(await send({ most_bytes: VIDEO.length - 1 })).toEqual(refused('too_large'));
  expect(await send({ path: '.git/config' })).toEqual(refused('git_folder'));
  expect(await send({ path: '.' })).toEqual(refused('not_a_file'));
  for (const wrong of [
    { url: 'http://localhost.example/' },
    { url: 'file:///a' },
    { url: 'x' },
    { id: ' ' },
    { headers: { a: 1 } },
  ]) {
    expect(await send({ upload: { ...upload, ...wrong } })).toEqual(failed('bad_arguments'));
  }
  expect(received).toEqual([]);
});

it.each<[string, (response: ServerResponse) => unknown]>([
  ['refuses the file', (response) => response.writeHead(403).end()],
  ['sends it elsewhere', (response) => response.writeHead(303, { location: '/elsewhere' }).end()],
  ['hangs up', (response) => response.destroy()],
])('reports an error if the storage %s', async (_, respond) => {
  const warnings = quietWarnings();
  const { send, received } = await open(respond);
  expect([await send({}), received.length, warnings.length]).toEqual([refused('upload_failed'), 1, 1]);
});

it('is reported as cancelled, and not as failed, if the request is stopped during the PUT', async () => {
  const stop = new AbortController();
  const { send } = await open(() => stop.abort());
  expect(await send({}, stop.signal)).toEqual(CANCELLED);
});
