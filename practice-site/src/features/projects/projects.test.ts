import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../../practice-site';

let site: PracticeSite;
beforeEach(async () => {
  site = await startPracticeSite();
});
afterEach(() => site.close());

async function ask(method: string, path: string, body?: object): Promise<unknown> {
  const answer = await fetch(site.address + path, {
    method,
    headers: {
      authorization: `Bearer ${site.tokens.signIn('new').access_token}`,
      'content-type': 'application/json',
    },
    body: body && JSON.stringify(body),
  });
  return answer.status === 200 ? answer.json() : answer.status;
}
const projects = async () => {
  const { projects: held } = (await ask('GET', '/workspace/api/start-up')) as {
    projects: { name: string }[];
  };
  return held.map(({ name }) => name);
};

test('a newcomer finds the way into a project: by email domain, by invitation, or by a request', async () => {
  expect(await ask('GET', '/project/api/projects/search?q=')).toEqual({
    data: [
      { id: 'atrium', name: '中庭改造', instantJoin: true },
      { id: 'harbour', name: '港邊書店', instantJoin: false },
    ],
  });
  const join = (id: string) => ask('POST', '/project/api/projects/join', { project_id: id });
  expect(await join('harbour')).toMatchObject({ result: 'requested' });
  expect(await ask('GET', '/project/api/my-join-requests')).toEqual({
    data: [{ projectName: '港邊書店' }],
    emailDomain: 'atrium.example',
  });
  expect(await projects()).toEqual([]);
  expect(await join('atrium')).toMatchObject({ result: 'joined' });
  expect(await join('atrium')).toMatchObject({ result: 'already-member' });

  // Another person's invitation is none of theirs.
  expect(await ask('POST', '/project/api/my-invitations/i1/accept')).toBe(404);
  expect(await ask('POST', '/project/api/my-invitations/i2/accept')).toBe(204);
  expect(await projects()).toEqual(['中庭改造', '港邊書店']);
  expect(await ask('GET', '/project/api/my-join-requests')).toMatchObject({ data: [] });
});
