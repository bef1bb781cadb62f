import { createHash } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from './practice-site';

let site: PracticeSite;
let clock = 0;
beforeEach(async () => {
  clock = Date.UTC(2026, 6, 15);
  site = await startPracticeSite({ now: () => clock });
});
afterEach(() => site.close());

const RETURN = 'http://127.0.0.1:5000/oauthredirect';
const VERIFIER = 'v'.repeat(64);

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
  const page = await (await fetch(`${site.address}/oauth/authorize?${query}`)).text();
  query.set('form_key', /name="form_key" value="([^"]+)"/.exec(page)![1]!);
  query.set('person', person);
  const answer = await fetch(`${site.address}/oauth/authorize`, {
    method: 'POST',
    body: query,
    redirect: 'manual',
  });
  const back = new URL(answer.headers.get('location')!);
  expect(back.searchParams.get('state')).toBe('mine');
  return back.searchParams.get('code');
}

const token = (body: object) =>
  fetch(`${site.address}/oauth/token`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ client_id: 'velmora-desktop', ...body }),
  });

test('a code is traded once, with its verifier, and a refresh token lives on for thirty seconds', async () => {
  const trade = { grant_type: 'authorization_code', redirect_uri: RETURN, code_verifier: VERIFIER };
  expect((await token({ ...trade, code: await codeFor('lin'), code_verifier: 'x'.repeat(64) })).status).toBe(
    400,
  );

  const code = await codeFor('lin');
  const first = (await (await token({ ...trade, code })).json()) as Record<string, string>;
  expect((await token({ ...trade, code })).status).toBe(400);

  const renewal = { grant_type: 'refresh_token', refresh_token: first.refresh_token };
  expect((await token(renewal)).status).toBe(200);
  clock += 20_000;
  expect((await token(renewal)).status).toBe(200);
  clock += 11_000;
  expect((await token(renewal)).status).toBe(400);

  const bearer = { headers: { authorization: `Bearer ${first.access_token}` } };
  const startUp = await fetch(`${site.address}/workspace/api/start-up`, bearer);
  expect(await startUp.json()).toMatchObject({ currentUser: { id: 'lin' }, currentProjectId: 'atrium' });
  await fetch(`${site.address}/api/message/token`, { method: 'DELETE', ...bearer });
  expect((await fetch(`${site.address}/workspace/api/start-up`, bearer)).status).toBe(401);

  expect(await codeFor('nobody')).toBeNull();
});

test('an outdated build is told so in a form that its page may read, but never on Linux', async () => {
  site.settings.minimumBuild = 30;
  const ask = (platform: string) =>
    fetch(`${site.address}/up`, {
      headers: { 'x-client-platform': platform, 'x-client-build': '25', origin: 'app://velmora' },
    });
  const answer = await ask('macos');
  expect(answer.status).toBe(426);
  expect(answer.headers.get('access-control-allow-origin')).toBe('app://velmora');
  expect(await answer.json()).toMatchObject({ minimumBuild: 30, updateUrl: `${site.address}/download` });
  expect((await ask('linux')).status).toBe(204);
});

test('a disturbance answers in the place of the site, and unknown requests are listed', async () => {
  const end = site.disturb({ except: '/oauth/*', answer: { status: 503 } });
  expect((await fetch(`${site.address}/up`)).status).toBe(503);
  expect((await token({})).status).toBe(400);
  end();
  expect((await fetch(`${site.address}/nowhere`)).status).toBe(404);
  expect(site.unknown).toEqual(['GET /nowhere']);
});
