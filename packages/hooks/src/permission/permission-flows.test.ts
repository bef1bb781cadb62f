import { HttpError } from '@velmora/core/http/http-client';
import type { MovingDraft } from '@velmora/core/permission/move-question';
import type { NamedPerson } from '@velmora/core/permission/permission-answer';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { describe, expect, test } from 'vitest';
import { createHeldMove, heldQuestion } from './held-move';
import { createPersonFinderStore } from './person-finder-store';
import { createViewDeletionFlow } from './view-deletion-flow';

describe('finding a person', () => {
  function open() {
    const timers = createHandTimers();
    const read = handCalls<[string], NamedPerson | null>();
    const refusalOf = ({ id }: NamedPerson) => (id === 'owner' ? '是擁有者' : null);
    const finder = createPersonFinderStore({ read: () => read, isOn: () => true, refusalOf }, timers);
    async function ask(text: string) {
      finder.search(text);
      await timers.pass(300);
      return read.at(-1);
    }
    return { ...finder, timers, read, ask, state: finder.store.getState };
  }

  test('searches for a complete email address after a pause in the typing, and continues if the input is emptied', async () => {
    const { search, ask, read, state, dispose, timers } = open();
    search('a@b.tw');
    await ask('a@b');
    expect(state().status).toBe('partial');
    search('a@b.co');
    search(' a@b.com ');
    await ask('');
    expect(state().status).toBe('searching');
    search('gone@b.com');
    dispose();
    await timers.pass(300);
    expect(read.calls.map(({ args }) => args[0])).toEqual(['a@b.com']);
  });

  test('shows the result of the newest search, and lists each person once', async () => {
    const { ask, state } = open();
    const overtaken = await ask('old@b.tw');
    await (await ask('wu@b.tw')).answer({ id: 'wu', name: '吳' });
    await overtaken.answer({ id: 'old', name: '舊' });
    await (await ask('wu@b.tw')).answer({ id: 'wu', name: '吳' });
    await (await ask('x@b.tw')).answer(null);
    expect(state().status).toBe('none');
    await (await ask('owner@b.tw')).answer({ id: 'owner', name: '林' });
    expect(state()).toMatchObject({ status: 'refused', refusal: '是擁有者' });
    await (await ask('y@b.tw')).fail();
    expect(state()).toMatchObject({ status: 'failed', found: [{ id: 'wu', email: 'wu@b.tw' }] });
  });
});

test('a save that would move an item is kept until the person agrees', () => {
  const place = { value: 'private', label: '私人', candidates: '' };
  const draft: MovingDraft = { moves: true, handsOver: false, place, kinds: [], grants: [], savedGrants: [] };
  const move = createHeldMove<{ place?: string }>();
  const question = () => heldQuestion(move.store.getState())?.destination;

  expect([move.asks({}, draft), question()]).toEqual([false, undefined]);
  expect([move.asks({ place: 'private' }, draft), question()]).toEqual([true, '私人']);
  expect([move.confirm(), question()]).toEqual([{ place: 'private' }, undefined]);
  move.asks({ place: 'private' }, draft);
  move.cancel();
  expect(move.confirm()).toBeNull();
});

test('a change that would delete views asks once, and every other failure is passed on', async () => {
  const views = { named: [], unseen_count: 2 };
  const refusal = new HttpError(422, 'stranded', { stranded_views: views });
  const sent: unknown[] = [];
  const flow = createViewDeletionFlow(async (change: string, deletesViews) => {
    sent.push([change, deletesViews]);
    throw change === 'roles' ? refusal : new HttpError(403, 'forbidden');
  });

  await flow.send('roles');
  expect(flow.store.getState().stranded).toEqual({ target: 'roles', views });
  await expect(flow.confirm()).rejects.toBe(refusal);
  await flow.confirm();
  await expect(flow.send('other')).rejects.toThrow('forbidden');
  expect(sent).toEqual([
    ['roles', false],
    ['roles', true],
    ['other', false],
  ]);
});
