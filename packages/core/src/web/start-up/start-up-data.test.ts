import { expect, test } from 'vitest';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { hasSkippedChooseAProject, rememberChooseAProjectSkip } from './choose-a-project-skip';
import { startUpDataEndpoint } from './start-up-data';

const answer = {
  currentUser: { id: 'lin', name: '林怡君', isSuperAdmin: false, levelLabel: '專業版' },
  capabilities: ['board'],
  projects: [{ id: 'atrium', name: '中庭改造', color: 'teal' }],
  currentProjectId: null,
  broadcast: { key: 'k', wsHost: 'live', wsPort: 443, forceTLS: true, authEndpoint: '/broadcasting/auth' },
  emailVerified: true,
};

const read = (response: unknown) =>
  call({ json: async () => response } as unknown as HttpClient, startUpDataEndpoint);

test('missing optional values get their defaults, and unknown ones are dropped', async () => {
  const rest = {
    belongsToAProject: true,
    phoneVerificationRequired: false,
    features: [],
    pictureAddresses: [],
    siteUrl: null,
    cloudEnvironments: false,
  };
  expect(await read({ ...answer, secret: 'x' })).toEqual({ ...answer, ...rest });
  expect(
    await read({
      ...answer,
      belongsToAProject: false,
      phoneVerificationRequired: 'true',
      features: ['apps', 7],
      pictureAddresses: ['https://pictures', 7],
      siteUrl: 'https://velmora.example:8443/tw/',
      cloudEnvironments: 1,
    }),
  ).toEqual({
    ...answer,
    ...rest,
    belongsToAProject: false,
    features: ['apps'],
    siteUrl: 'https://velmora.example:8443',
  });
  for (const siteUrl of ['ftp://files', 'not an address', 7])
    expect((await read({ ...answer, siteUrl })).siteUrl).toBeNull();
});

test.each([
  [{ currentUser: { id: null, name: '林', isSuperAdmin: false } }],
  [{ currentUser: { id: 'lin', name: '林' } }],
  [{ capabilities: ['board', 7] }],
  [{ projects: [{ id: 'atrium' }] }],
  [{ currentProjectId: undefined }],
  [{ broadcast: { ...answer.broadcast, wsPort: '443' } }],
  [{ emailVerified: 'yes' }],
])('a response with %o is refused', async (change) => {
  await expect(read({ ...answer, ...change })).rejects.toThrow('unexpected response');
});

test('that a person has skipped choosing a project is remembered only for that person, and not at all if the device cannot store it', () => {
  const kept = new Map<string, string>();
  const memory = {
    read: (key: string) => kept.get(key) ?? null,
    write: (key: string, value: string) => void kept.set(key, value),
  };
  rememberChooseAProjectSkip(memory, 'lin');
  expect([hasSkippedChooseAProject(memory, 'lin'), hasSkippedChooseAProject(memory, 'wu')]).toEqual([
    true,
    false,
  ]);

  const blocked = () => {
    throw new Error('blocked');
  };
  rememberChooseAProjectSkip({ write: blocked }, 'lin');
  expect(hasSkippedChooseAProject({ read: blocked }, 'lin')).toBe(false);
});
