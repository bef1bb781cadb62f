/*
 * Tests the practice site from outside, over real HTTP and WebSocket connections: signing in,
 * outdated builds, disturbances, and who may connect. Each test gets its own site, whose time
 * comes from a clock variable that the test moves by hand. The sign-in helpers build on each
 * other: codeFor picks a person and returns a code, and token trades it or renews what came of it.
 * The last test starts a second site that keeps its data in a folder, and asks it from processes
 * of other users.
 */
import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { pickPerson } from '@velmora/test-kit/site/pick-person';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { WebSocket } from 'ws';
import { startPracticeSite, type PracticeSite } from './practice-site';
import { SEEDED_PROJECTS } from './features/people/seeded-projects';

let site: PracticeSite;
let clock = 0;
beforeEach(async () => {
  // Set again before each test, because the sign-in test moves it forward. The site reads it
  // through the function below, so a later change reaches the running site.
  clock = Date.UTC(2026, 6, 15);
  site = await startPracticeSite({ now: () => clock });
});
afterEach(() => site.close());

const RETURN = 'http://127.0.0.1:5000/oauthredirect';
const VERIFIER = 'v'.repeat(64);

/**
 * Signs in as a person and returns the code from the address that the site sends the browser back
 * to, or null if that address has none. The site receives only the hash of VERIFIER; the verifier
 * itself follows when the code is traded.
 */
async function codeFor(person: string): Promise<string | null> {
  const query = new URLSearchParams({
    client_id: 'velmora-desktop',
    redirect_uri: RETURN,
    response_type: 'code',
    scope: 'workspace',
    state: 'mine',
    code_challenge: createHash('sha256').update(VERIFIER).digest('base64url'),
    code_challenge_method: 'S256',
  });
  const back = new URL(await pickPerson(`${site.address}/oauth/authorize?${query}`, person));
  expect(back.searchParams.get('state')).toBe('mine');
  return back.searchParams.get('code');
}

/**
 * Returns the raw response, so that tests can check refusals as well as tokens. The fields of body
 * come last and would replace the client_id.
 */
const token = (body: object) =>
  fetch(`${site.address}/oauth/token`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ client_id: 'velmora-desktop', ...body }),
  });

test('a code can be traded once, with its verifier, and a used refresh token still works for thirty seconds', async () => {
  const trade = { grant_type: 'authorization_code', redirect_uri: RETURN, code_verifier: VERIFIER };
  // The later code_verifier replaces the one from trade. This attempt uses a code of its own, so
  // it cannot affect the successful trade below.
  expect((await token({ ...trade, code: await codeFor('lin'), code_verifier: 'x'.repeat(64) })).status).toBe(
    400,
  );

  const code = await codeFor('lin');
  const first = (await (await token({ ...trade, code })).json()) as Record<string, string>;
  expect((await token({ ...trade, code })).status).toBe(400);

  // All three renewals send the first refresh token, never a newer one. The first use happens at 0
  // seconds, the second at 20, within the thirty, and the third at 20 + 11 = 31, just beyond them.
  const renewal = { grant_type: 'refresh_token', refresh_token: first.refresh_token };
  expect((await token(renewal)).status).toBe(200);
  clock += 20_000;
  expect((await token(renewal)).status).toBe(200);
  clock += 11_000;
  expect((await token(renewal)).status).toBe(400);

  // The access token from the first trade still works after the renewals, until the DELETE below
  // ends it and the same request gets 401.
  const bearer = { headers: { authorization: `Bearer ${first.access_token}` } };
  const startUp = await fetch(`${site.address}/workspace/api/start-up`, bearer);
  expect(await startUp.json()).toMatchObject({
    currentUser: { id: 'lin' },
    currentProjectId: SEEDED_PROJECTS.atrium,
  });
  await fetch(`${site.address}/api/message/token`, { method: 'DELETE', ...bearer });
  expect((await fetch(`${site.address}/workspace/api/start-up`, bearer)).status).toBe(401);

  expect(await codeFor('nobody')).toBeNull();
});

test('an outdated build gets a refusal that its page may read, but never on Linux', async () => {
  site.settings.minimumBuild = 30;
  // Build 25 is below the minimum of 30 on both platforms, so the platform alone decides between
  // 426 and 204.
  const ask = (platform: string) =>
    fetch(`${site.address}/up`, {
      headers: { 'x-client-platform': platform, 'x-client-build': '25', origin: 'app://velmora' },
    });
  const answer = await ask('macos');
  expect(answer.status).toBe(426);
  // Without this header a browser would keep the answer from the page, which could then not show
  // the update address.
  expect(answer.headers.get('access-control-allow-origin')).toBe('app://velmora');
  expect(await answer.json()).toMatchObject({ minimumBuild: 30, updateUrl: `${site.address}/download` });
  expect((await ask('linux')).status).toBe(204);
});

test('a disturbance answers in the place of the site, and unknown requests are listed', async () => {
  const end = site.disturb({ except: '/oauth/*', answer: { status: 503 } });
  expect((await fetch(`${site.address}/up`)).status).toBe(503);
  expect((await token({ grant_type: 'refresh_token', refresh_token: 'none' })).status).toBe(400);
  end();
  expect((await fetch(`${site.address}/nowhere`)).status).toBe(404);
  // splice compares the list and empties it in one step.
  expect(site.unknown.splice(0)).toEqual(['GET /nowhere']);
});

test('a developer can disturb the site by hand while using the program', async () => {
  // Without a body, JSON.stringify gives undefined, so the DELETE request is sent with none.
  const disturb = (method: string, body?: object) =>
    fetch(`${site.address}/practice/disturb`, {
      method,
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    }).then(({ status }) => status);
  expect(await disturb('POST', { answer: { status: 503 } })).toBe(204);
  expect((await fetch(`${site.address}/up`)).status).toBe(503);
  // A disturbance that the site does not understand is refused with 422 instead of being ignored.
  expect(await disturb('POST', { late: 100 })).toBe(422);
  expect(await disturb('DELETE')).toBe(204);
  expect((await fetch(`${site.address}/up`)).status).toBe(204);
});

test('web pages cannot use the site, neither by a request nor by a socket, nor under a host name of their own', async () => {
  // Uses get from node:http because the test must choose the Host header itself.
  const statusFor = (headers: Record<string, string>) =>
    new Promise((resolve) => get(`${site.address}/up`, { headers }, (answer) => resolve(answer.statusCode)));
  const { port } = new URL(site.address);
  for (const origin of ['app://velmora', 'http://velmora.localhost', site.address])
    expect(await statusFor({ origin })).toBe(204);
  expect(await statusFor({ host: `localhost:${port}` })).toBe(204);
  // Browsers send the origin 'null' for pages without a real one, such as sandboxed frames. The
  // last origin merely begins with localhost, so comparing only the start of the name would let it
  // in.
  for (const origin of ['https://web.example', 'null', 'http://localhost.example'])
    expect(await statusFor({ origin })).toBe(403);
  // Covers a foreign host name that leads to this computer: the connection arrives, but the Host
  // header still carries the foreign name.
  expect(await statusFor({ host: `web.example:${port}` })).toBe(403);

  const socketFor = (origin: string) =>
    new Promise((resolve) => {
      // Replaces only the first 'http', which turns the scheme into ws. A refused handshake
      // arrives as an error event, an accepted one as open.
      const socket = new WebSocket(`${site.address.replace('http', 'ws')}/app/practice`, { origin });
      socket.once('error', () => resolve('refused'));
      socket.once('open', () => {
        socket.close();
        resolve('open');
      });
    });
  expect(await socketFor('app://velmora')).toBe('open');
  expect(await socketFor('https://web.example')).toBe('refused');
});

// Only root may start processes as other users, which the test needs. getuid does not exist on
// Windows, hence the optional call.
test.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
  'another user of the computer cannot use a site that keeps its data, except the one as whom a root user runs the browser',
  async () => {
    const path = mkdtempSync(join(tmpdir(), 'velmora-site-'));
    onTestFinished(() => rmSync(path, { recursive: true, force: true }));
    const kept = await startPracticeSite({ dataFolder: { path, say: () => {} } });
    onTestFinished(() => kept.close());
    // A small script for the child process. It prints the status, or 'refused' when the connection
    // fails, and then exits.
    const ask = `const say = (words) => process.exit(console.log(words));
      require('http').get('${kept.address}/up', (answer) => say(String(answer.statusCode))).on('error', () => say('refused'));`;
    // Starts in the root folder because another user may not be allowed to enter the current one.
    const answerTo = async (uid: number) =>
      (await promisify(execFile)(process.execPath, ['-e', ask], { uid, cwd: '/' })).stdout.trim();
    // Root and user 65534, the one meant for the browser, get an answer; user 1 stands for
    // everybody else and gets no connection.
    expect(await Promise.all([0, 65534, 1].map(answerTo))).toEqual(['204', '204', 'refused']);
  },
);
