/*
 * Runs the credential form flow against a practice site with seeded data. A form is put together
 * from the ports, a permission draft and the flow, much as a page would do it, and the tests then
 * look at the requests the site received and at its tables. Tests change the tables after the form
 * was opened to imitate another window, so the order of opening, changing and submitting matters.
 */
import { agentChoiceEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import type { CredentialBody } from '@velmora/core/credentials/credential-form-records';
import { CREDENTIAL_LIST_ADDRESS, credentialEndpoints } from '@velmora/core/credentials/credential-requests';
import { CREDENTIAL_EDIT_ACT } from '@velmora/core/credentials/credential-row-acts';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { EMPTY_LIST_QUERY } from '@velmora/core/list-table/list-query';
import { readList } from '@velmora/core/list-table/list-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { SEEDED_CREDENTIALS } from '../../../../practice-site/src/features/credentials/seeded-credentials';
import { SEEDED_CUSTOM_AGENTS } from '../../../../practice-site/src/features/ai-agent/settings/agents/seeded-agents';
import { createPermissionDraftStore } from '../permission/permission-draft-store';
import { createCredentialFormFlow } from './credential-form-flow';
import { newCredentialFormPorts, savedCredentialFormPorts } from './credential-form-ports';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';

const { publisher } = SEEDED_CREDENTIALS;
const SECRET = 'sk-very-secret';

const openCredentials = () => openSite({ seeds: ['credentials', 'workflow', 'custom-agents'] });

async function openForm(http: HttpClient, id: string | null, payload: CredentialBody) {
  const ports =
    id === null ? newCredentialFormPorts(http, await readSaveTo(http)) : await savedPorts(http, id);
  const permission = createPermissionDraftStore(ports);
  // The draft must be loaded before the flow is used, because `submit` takes the permission fields
  // and the question about a move from it.
  await permission.getState().load(ports.isNew);
  const flow = createCredentialFormFlow({
    isNew: ports.isNew,
    save: ports.save,
    // The payload is fixed, so the values of the first pane never change within a test. The flow
    // adds the permission fields to it.
    buildBody: () => ({ ok: true, payload }),
    permission: permission.getState,
    // The flow swallows this rejection, so a `true` from `submit` or `confirmMove` also shows that
    // an unreadable list does not turn a finished save into a failure.
    afterSave: () => Promise.reject(new Error('The list cannot be read.')),
  });
  // `permission` is the getter and not a state, so a test has to call it again after a change to
  // see the new draft.
  return { ...flow, permission: permission.getState };
}

const readSaveTo = async (http: HttpClient) => (await call(http, credentialEndpoints.places)).saveTo;

async function savedPorts(http: HttpClient, id: string) {
  const page = await readList(http, CREDENTIAL_LIST_ADDRESS, EMPTY_LIST_QUERY);
  if (page.outcome !== 'page') throw new Error('The list was refused.');
  // The row's values are a snapshot from this moment. A later change of the table reaches the form
  // only if the port reads the row again while saving.
  const calls = page.data.find((row) => row.id === id)!._calls;
  return savedCredentialFormPorts(
    http,
    calls.find(({ key }) => key === CREDENTIAL_EDIT_ACT)!,
  );
}

test('a credential whose response was lost is created once, in the selected place', async () => {
  const { site, http } = await openCredentials();
  const payload = { name: '金鑰', type: 'gemini', data: { key: SECRET } };
  const { submit, permission } = await openForm(http, null, payload);
  expect(permission().grants.map(({ name }) => name)).toEqual(['所有私人 AI Agent', '所有私人工作流']);

  permission().pickPlace(SEEDED_PROJECTS.atrium);
  // Choosing a place drops the grants the form began with, so the agent added next is the only
  // grant that gets saved.
  expect(permission().grants).toEqual([]);
  permission().add({ kind: 'agent', id: SEEDED_CUSTOM_AGENTS.quotes, name: '估價助理', words: ['view'] });
  // The first POST gets no response. The port gives `callAt` a lookup by name in the credential
  // list, through which the finished creation can be found.
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  expect(await submit()).toBe(true);

  const made = site.tables.credentials.where({ name: '金鑰' });
  // `toMatchObject` also compares the length of arrays, so a second credential with this name
  // would fail here.
  expect(made).toMatchObject([{ projectId: SEEDED_PROJECTS.atrium, data: { key: SECRET } }]);
  // The port uses the place to choose the address and leaves it out of the body.
  expect(site.askedFor(credentialEndpoints.create).at(-1)!.body).not.toHaveProperty('place');
  const offered = async (id: string) =>
    (await call(http, agentChoiceEndpoints.modelKeys, { params: { id } })).gemini?.map(({ name }) => name);
  expect(await offered(SEEDED_CUSTOM_AGENTS.quotes)).toContain('金鑰');
  expect(await offered(SEEDED_CUSTOM_AGENTS.weekly)).toEqual([]);
});

test('changing the name does not restore permissions that were removed meanwhile, and keeps the stored secret', async () => {
  const { site, http } = await openCredentials();
  const { submit } = await openForm(http, publisher, { name: '出版社' });
  const { data } = site.tables.credentials.get(publisher)!;
  // The draft was loaded earlier and still holds the old grants. Nobody edited them in this form,
  // so `changedPermissionFields` adds nothing and the body is just the name.
  site.tables.grantLists.put({ id: `credential:${publisher}`, grants: [] });
  expect(await submit()).toBe(true);
  expect(site.askedFor(credentialEndpoints.save).map(({ body }) => body)).toEqual([{ name: '出版社' }]);
  expect(site.tables.grantLists.get(`credential:${publisher}`)!.grants).toEqual([]);
  expect(site.tables.credentials.get(publisher)).toMatchObject({ name: '出版社', data });
});

test('a name that was not changed in the form is sent as another window has saved it', async () => {
  const { site, http } = await openCredentials();
  const opened = site.tables.credentials.get(publisher)!.name;
  const { submit } = await openForm(http, publisher, { name: opened });
  // The form still knows the opened name. Since the payload equals that old value, the port counts
  // the name as unchanged, reads the row again and sends the name found there.
  site.tables.credentials.patch(publisher, { name: '改過的名稱' });
  expect(await submit()).toBe(true);
  expect(site.askedFor(credentialEndpoints.save).map(({ body }) => body)).toEqual([{ name: '改過的名稱' }]);
});

test('moving a credential to another place empties its Grant List, and nothing is sent until the person agrees', async () => {
  const { site, http } = await openCredentials();
  const form = await openForm(http, publisher, { name: '出版社' });
  form.permission().pickPlace('private');
  // False means here that a question is waiting, not that a request failed.
  expect(await form.submit()).toBe(false);
  expect(form.store.getState().waiting?.question).toMatchObject({
    destination: '私人',
    losers: { agent: ['所有專案 AI Agent'], workflow: ['所有專案工作流'] },
  });
  // Cancelling drops the question but keeps the chosen place in the draft, so the next `submit`
  // asks again.
  form.cancelMove();
  expect(form.permission().place?.value).toBe('private');
  expect(site.askedFor(credentialEndpoints.save)).toEqual([]);

  await form.submit();
  expect(await form.confirmMove()).toBe(true);
  // The empty `grants` are sent with the place because choosing it changed both fields of the
  // draft.
  expect(site.askedFor(credentialEndpoints.save).map(({ body }) => body)).toEqual([
    { name: '出版社', place: 'private', grants: [] },
  ]);
  expect(site.tables.credentials.get(publisher)).toMatchObject({ ownerId: 'lin', projectId: null });
});
