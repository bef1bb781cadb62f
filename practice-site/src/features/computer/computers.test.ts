/*
 * Tests the path of a request from `ask` to its answer, with the site's services on one side and
 * HTTP calls in the Computer's place on the other. `openComputer` gives each test a new site with
 * one reported Computer. The tests then check who may take a request and how often, that it
 * outlasts a brief failure, and how it ends when no Computer answers.
 */
import { call } from '@velmora/core/http/endpoint';
import type { SignedEnvelope } from '@velmora/core/platform/signed-request';
import {
  browserRequestEndpoints,
  folderRequestEndpoints as wire,
  siteKeyEndpoint,
} from '@velmora/core/work-folder/computer-endpoints';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { createPublicKey, verify } from 'node:crypto';
import { expect, test } from 'vitest';
import { reportHandComputer } from './testing/hand-computer';

async function openComputer() {
  const { site, http } = await openSite();
  const { computers } = site.services;
  // Starts waiting before the report is sent, so the id arrives through the change of the table.
  const reported = computers.whenReported('lin');
  const computer = await reportHandComputer(http);
  const listing = {
    computerId: await reported,
    folderPath: '/work',
    kind: 'list_files',
    arguments: {},
  } as const;
  return { site, http, computers, computer, listing };
}

test('a request is signed with the published key, handed out once, and only to its own person and runner', async () => {
  const { site, http, computers, computer, listing } = await openComputer();
  expect((await reportHandComputer(http)).id).toBe(computer.id);
  // Not awaited yet, because it settles only with the answer further down. The request is already
  // open when `ask` returns its promise.
  const answered = computers.ask({ ...listing, id: 'r1' });
  const params = { id: 'r1' };
  const stranger = (await signInOn(site, 'chen')).http;

  // These attempts by the wrong person, runner and key must not mark the request as taken, or the
  // real take below would get null.
  expect(await call(stranger, wire.take, { params })).toEqual({ data: null });
  expect(await call(http, browserRequestEndpoints.take, { params })).toEqual({ data: null });
  expect(await call(http, wire.waiting, { query: { computer_key: 'another' } })).toEqual({ data: [] });
  const { payload, signature } = JSON.parse(
    (await call(http, wire.take, { params })).data!,
  ) as SignedEnvelope;
  expect(await call(http, wire.take, { params })).toEqual({ data: null });

  // A JWK holds its key as base64url, while the endpoint sends plain base64.
  const x = Buffer.from((await call(http, siteKeyEndpoint)).public_key, 'base64').toString('base64url');
  const key = createPublicKey({ format: 'jwk', key: { kty: 'OKP', crv: 'Ed25519', x } });
  // Ed25519 has its hash built in, hence the null. The signature covers the exact payload string,
  // so it is checked before parsing.
  expect(verify(null, Buffer.from(payload), key, Buffer.from(signature, 'base64'))).toBe(true);
  expect(JSON.parse(payload)).toMatchObject({ id: 'r1', computer_key: computer.key, folder_path: '/work' });

  // Must be ignored. Otherwise `answered` would settle as failed before the real answer arrives.
  await call(stranger, wire.answer, { params, body: { outcome: 'failed' } });
  await call(http, wire.answer, { params, body: { outcome: 'done', result: { entries: [] } } });
  expect(await answered).toEqual({ outcome: 'done', result: { entries: [] } });
});

test('a request that waits while the site restarts is taken afterwards', async () => {
  const { site, http, computers, listing } = await openComputer();
  void computers.ask({ ...listing, id: 'r1' });
  // One take meets a 503, so the test passes only if the call is tried again and the request is
  // still there, untaken.
  site.disturb({ path: wire.take.path, times: 1, answer: { status: 503 } });
  expect((await call(http, wire.take, { params: { id: 'r1' } })).data).not.toBeNull();
});

test('a request ends without its Computer when it is cancelled early, expires, or the Computer is offline', async () => {
  const { site, http, computers, computer, listing } = await openComputer();
  const cancelled = computers.ask({ ...listing, id: 'r1' });
  computers.cancel('r1');
  expect(await cancelled).toMatchObject({ reason: 'cancelled' });
  expect(await call(http, wire.take, { params: { id: 'r1' } })).toEqual({ data: null });
  // The expiry timer is due at -60 × 1000 + 2000 = -58000 ms, so this ends without a real wait.
  expect(await computers.ask({ ...listing, seconds: -60 })).toMatchObject({ reason: 'expired' });
  // Comes last, because from here on the Computer counts as offline for each further `ask`.
  site.tables.computers.patch(computer.id, { reported_at: site.ago(3) });
  expect(await computers.ask(listing)).toMatchObject({ reason: 'computer_offline' });
});
