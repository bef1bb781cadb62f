import { NoResponseError } from '@velmora/core/http/request-failures';
import { HttpError } from '@velmora/core/http/http-client';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { describe, expect, test } from 'vitest';
import { createCustomLinkStore } from './custom-link-store';
import { createPublicBoxStore } from './public-box-store';

const TAKEN = new HttpError(422, '', { errors: { slug: ['這個連結已經有人使用。'] } });

describe('the switch 公開分享', () => {
  test('shows the new value at once, then the one that the site has stored', async () => {
    const save = handCalls<[boolean], boolean>();
    const { store, toggle } = createPublicBoxStore(false, save, () => true);
    const result = toggle(true);
    expect(store.getState()).toEqual({ value: true, saving: true, error: '' });
    await save.at(0).answer(false);
    expect([await result, store.getState()]).toEqual([true, { value: false, saving: false, error: '' }]);
  });

  test.each([
    { reread: null, backOn: false },
    { reread: true, backOn: true },
  ])(
    'returns to the last known value $backOn after a refusal, if a read meanwhile gave $reread',
    async ({ reread, backOn }) => {
      const save = handCalls<[boolean], boolean>();
      const { store, toggle, follow } = createPublicBoxStore(false, save, () => true);
      const result = toggle(true);
      if (reread !== null) follow(reread);
      await save.at(0).fail(new HttpError(500, ''));
      expect(await result).toBe(false);
      expect(store.getState()).toEqual({ value: backOn, saving: false, error: '存不起來，請再試一次。' });
    },
  );

  test.each(['before', 'after'])(
    'shows no error if a reread %s a lost response proves that it was saved',
    async (when) => {
      const save = handCalls<[boolean], boolean>();
      const { store, toggle, follow } = createPublicBoxStore(false, save, () => true);
      void toggle(true);
      if (when === 'before') follow(true);
      await save.at(0).fail(new NoResponseError());
      if (when === 'after') follow(true);
      expect(store.getState()).toEqual({ value: true, saving: false, error: '' });
    },
  );

  test('is not turned back by the late row of an earlier press, but by another device', async () => {
    const { store, toggle, follow } = createPublicBoxStore(
      false,
      async (next) => next,
      () => true,
    );
    await toggle(true);
    await toggle(false);
    const shown = [true, false, true].map((row) => {
      follow(row);
      return store.getState().value;
    });
    expect(shown).toEqual([false, false, true]);
  });
});

describe('the custom link', () => {
  function open(initial: string | null = null) {
    const timers = createHandTimers();
    const persist = handCalls<[string], string | null>();
    const told: (string | null)[] = [];
    const link = createCustomLinkStore(initial, persist, (saved) => told.push(saved), timers);
    const enter = (text: string) => {
      link.type(text);
      link.save();
    };
    const sent = () => persist.calls.map(({ args }) => args[0]);
    return { ...link, timers, persist, told, enter, sent, state: link.store.getState };
  }

  test('is saved after a pause or at once, and never twice with the same text', async () => {
    const { type, enter, timers, sent } = open('old');
    enter(' old ');
    type('a');
    await timers.pass(499);
    type('ab');
    await timers.pass(500);
    enter('');
    await timers.pass(500);
    expect(sent()).toEqual(['ab', '']);
  });

  test('a refused text stays in the input and can be sent again', async () => {
    const { enter, save, persist, state, sent } = open();
    enter('x');
    await persist.at(0).fail(TAKEN);
    expect(state()).toEqual({ draft: 'x', saved: '', error: '這個連結已經有人使用。' });
    save();
    expect([sent(), state().error]).toEqual([['x', 'x'], null]);
  });

  test('a refusal is shown until a later save succeeds', async () => {
    const { enter, persist, state, told } = open();
    for (const text of ['a', 'b', 'c']) enter(text);
    await persist.at(0).answer('a');
    await persist.at(1).fail();
    expect(state()).toMatchObject({ saved: 'a', error: '無法儲存連結' });
    await persist.at(2).answer('c');
    expect(state()).toMatchObject({ saved: 'c', error: null });
    expect(told).toEqual(['a', 'c']);
  });

  test('a link from elsewhere replaces saves that were sent before, but not the typed text', async () => {
    const { follow, enter, persist, state, told } = open('old');
    follow('theirs');
    expect(state().draft).toBe('theirs');
    enter('mine');
    follow('newer');
    await persist.at(0).answer('mine');
    expect([state().draft, state().saved, told]).toEqual(['mine', 'newer', ['mine']]);
  });

  test('a link that the site has stored although its response was lost is not an error', async () => {
    const { enter, follow, persist, state } = open();
    enter('team');
    await persist.at(0).fail();
    expect(state().error).toBe('無法儲存連結');
    follow('team');
    expect(state()).toEqual({ draft: 'team', saved: 'team', error: null });
  });

  test('closing waits until the last text was saved, and the dialog stays open once if the site refuses it', async () => {
    const { enter, type, settle, persist, sent } = open();
    enter('team');
    type('team-a');
    const mayClose = settle();
    await persist.at(0).answer('team');
    await persist.at(1).fail(TAKEN);
    expect([await mayClose, await settle(), sent()]).toEqual([false, true, ['team', 'team-a']]);
  });

  test('the dialog closes if the site has stored the link in another form', async () => {
    const { enter, settle, persist } = open();
    enter('Team');
    await persist.at(0).answer('team');
    expect(await settle()).toBe(true);
  });
});
