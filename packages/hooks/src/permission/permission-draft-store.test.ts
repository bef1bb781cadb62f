import type { NamedPerson, PermissionAnswer } from '@velmora/core/permission/permission-answer';
import type { CandidatesAnswer } from '@velmora/core/permission/permission-requests';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { GRANTEE_KINDS, grantOf, permissionAnswerWith } from '@velmora/test-kit/permission-records';
import { describe, expect, test } from 'vitest';
import { changedFor, createFormPermission, newFieldsFor } from './form-permission';
import { createPermissionDraftStore } from './permission-draft-store';

const chen = grantOf('user', 'chen');
const role = grantOf('role', 'chen');
const OFFERED = { kinds: GRANTEE_KINDS, candidates: [grantOf('user', 'lin'), chen, role] };
const sent = ({ kind, id, words }: typeof chen) => ({ kind, id, words });

function handReads() {
  const reads = {
    readPermissions: handCalls<[address?: string], PermissionAnswer>(),
    readCandidates: handCalls<[string], CandidatesAnswer>(),
    findPerson: handCalls<[string, string], NamedPerson | null>(),
  };
  async function answer(more: Partial<PermissionAnswer> = {}) {
    await reads.readPermissions.at(-1).answer(permissionAnswerWith({ grants: [chen, role], ...more }));
    await reads.readCandidates.calls.at(-1)?.answer(OFFERED);
  }
  return { ...reads, answer };
}

describe('the draft of a Grant List', () => {
  async function open(more: Partial<PermissionAnswer> = {}, isNew = false) {
    const reads = handReads();
    const draft = createPermissionDraftStore(reads).getState;
    void draft().load(isNew);
    await reads.answer(more);
    return { draft, reads };
  }

  test('uses only the newest response for the list and the candidates', async () => {
    const { draft, reads } = await open();
    for (let count = 0; count < 3; count++) void draft().load();
    expect(draft().saveFields()).toEqual({});
    await reads.answer({ grants: [role] });
    await reads.readPermissions.at(1).answer(permissionAnswerWith());
    await reads.readPermissions.at(2).fail();
    expect(draft()).toMatchObject({ status: 'ready', grants: [role] });

    draft().pickPlace('private');
    draft().pickPlace('atrium');
    await reads.readCandidates.at(-1).answer(OFFERED);
    await reads.readCandidates.at(-2).fail();
    expect(draft()).toMatchObject({ candidateStatus: 'ready', candidates: [chen, role] });
  });

  test('reads no candidates and sends nothing if the person may not manage the permissions', async () => {
    const { draft, reads } = await open({ may_manage: false });
    draft().pickPlace('private');
    expect([draft().status, draft().saveFields(), reads.readCandidates.calls]).toEqual(['ready', {}, []]);
  });

  test('selecting another place shows its initial list, and selecting the saved place restores the saved list', async () => {
    const { draft } = await open();
    draft().remove(role);
    draft().pickPlace('private');
    expect(draft().saveFields()).toEqual({ grants: [], place: 'private' });
    draft().pickPlace('atrium');
    expect(draft().saveFields()).toEqual({ grants: [sent(chen), sent(role)] });
  });

  test('a new owner disappears from the list and the candidates, in every place', async () => {
    const { draft } = await open();
    draft().pickOwner({ id: 'chen', name: '陳' });
    expect(draft().candidates).toEqual([grantOf('user', 'lin'), role]);
    draft().pickPlace('private');
    draft().pickPlace('atrium');
    expect(draft().saveFields()).toEqual({ grants: [sent(role)], owner_id: 'chen' });
  });

  test('a person who was chosen as owner by mistake keeps their permissions', async () => {
    const { draft } = await open();
    const before = draft().grants;
    draft().pickOwner({ id: 'chen', name: '陳' });
    expect(draft().grants).not.toEqual(before);
    draft().pickOwner({ id: 'lin', name: '林' });
    expect(draft().grants).toEqual(before);
  });

  test('for a new item, the place is always sent, and there is no question about moving', async () => {
    const { draft } = await open({ grants: [] }, true);
    expect(draft().saveFields()).toEqual({ grants: [], place: 'atrium' });
    draft().pickPlace('private');
    expect({
      moves: draft().moves,
      mayChangeOwner: draft().mayChangeOwner,
      place: draft().saveFields().place,
    }).toEqual({ moves: false, mayChangeOwner: false, place: 'private' });
  });

  test('an added person is marked as a member or not, and lists that did not change keep their objects', async () => {
    const { draft } = await open({ grants: [] });
    const before = draft();
    draft().add(chen);
    draft().add(grantOf('user', 'wu'));
    expect(draft().grants.map(({ member }) => member)).toEqual([true, false]);
    for (const list of ['people', 'kinds', 'candidates', 'candidateKinds', 'permissionOptions'] as const) {
      expect(draft()[list]).toBe(before[list]);
    }
  });
});

describe('the permissions in a form', () => {
  function open() {
    const reads = handReads();
    const form = createFormPermission(reads);
    const show = (key: string, paneShown: boolean, more = {}) =>
      form.see({ key, address: `/${key}`, paneShown, eager: false, ...more });
    const asked = () => reads.readPermissions.calls.map(({ args }) => args[0]);
    return { ...form, reads, show, asked, state: form.draft.getState };
  }

  test('are read once when their pane is first shown, and again after a save', async () => {
    const { show, asked, reads, afterSave } = open();
    show('a', false);
    afterSave();
    expect(asked()).toEqual([]);
    show('a', true);
    await reads.answer();
    show('a', false);
    show('a', true, { address: '/other' });
    expect(asked()).toEqual(['/a']);
    afterSave();
    expect(asked()).toEqual(['/a', '/other']);
  });

  test('are only sent if they were edited, and keep what others have changed in the list', async () => {
    const { show, reads, fields, state, store } = open();
    show('a', true);
    await reads.answer();
    expect(fields()).toEqual({});
    state().remove(role);
    expect([changedFor('a')(store.getState()), changedFor('b')(store.getState())]).toEqual([true, false]);
    const { grants } = fields();
    const made = typeof grants === 'function' ? grants() : undefined;
    const wu = grantOf('user', 'wu');
    await reads.answer({ grants: [role, wu] });
    expect(await made).toEqual([sent(wu)]);
    show('b', false);
    expect([fields(), store.getState().changed]).toEqual([{}, false]);
  });

  test('are read again after a failure, unless an edit would be lost', async () => {
    const { show, reads, asked, state } = open();
    const reopen = () => [false, true].forEach((paneShown) => show('a', paneShown));
    reopen();
    await reads.readPermissions.at(0).fail();
    reopen();
    await reads.readPermissions.at(1).answer(permissionAnswerWith({ grants: [role] }));
    await reads.readCandidates.at(0).fail();
    state().remove(role);
    reopen();
    expect(asked()).toHaveLength(2);
    state().add(role);
    reopen();
    expect(asked()).toHaveLength(3);
  });

  test('of a new row are read at once, and its first save contains the place and the list', async () => {
    const { show, reads, store, fields } = open();
    show('new', false, { eager: true });
    expect(newFieldsFor('new')(store.getState())).toBeNull();
    await reads.answer({ grants: [] });
    const first = { place: 'atrium', grants: [] };
    expect([newFieldsFor('new')(store.getState()), fields()]).toEqual([first, first]);
  });
});
