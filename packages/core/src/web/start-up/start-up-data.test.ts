/*
 * Sends made-up responses through the real endpoint definition to check its shape. Optional values
 * that are missing or malformed fall back to defaults, whereas a malformed required value makes
 * the whole call reject.
 */
import { expect, test } from 'vitest';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { startUpDataEndpoint } from './start-up-data';

/**
 * The smallest response used here that is accepted; the project's extra color must survive, since
 * additional project fields are kept.
 */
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
  // Lists differ in how they treat a bad item: features loses only the 7, but pictureAddresses
  // falls back to an empty list as a whole. The text "true" and the number 1 do not count as
  // booleans, so both flags stay false.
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

// Each change breaks one required value. An undefined currentProjectId is refused although null is
// accepted.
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
