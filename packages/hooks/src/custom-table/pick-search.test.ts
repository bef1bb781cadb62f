/*
 * Drives the search of a choice input with timers and answers that the tests release by hand, so
 * that the order of typing, pauses, answers and loss of focus is exact. The first two tests
 * compare the words that were sent with the options that the list shows. The last one covers the
 * searches of the filters, which have stores of their own.
 */
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createPersonFilterSearch, createRowFilterRowSearch } from './filter-searches';
import { createPickSearch, pickListShown } from './pick-search';

interface Option {
  id: string;
}

const options = (...ids: string[]) => ids.map((id) => ({ id }));

function openBox() {
  const timers = createHandTimers();
  const search = handCalls<[string], Option[]>();
  // The search asks for these values when it needs them, so a test can change them while a request
  // is pending.
  const box = { ready: true, focused: true, picked: ['p'] };
  const store = createPickSearch<Option>(
    { search, ready: () => box.ready, pickedIds: () => box.picked, holdsFocus: () => box.focused },
    timers,
  );
  // Null means that no list is shown, while an empty array is a list without options.
  const listed = () => {
    const state = store.getState();
    return pickListShown(state) ? state.results.map(({ id }) => id) : null;
  };
  return { timers, search, box, store, listed, asked: () => search.calls.map(({ args: [words] }) => words) };
}

test('a search is sent after a pause in the typing, and only the newest result is shown', async () => {
  const { timers, search, store, listed, asked } = openBox();
  store.type('a');
  await timers.pass(200);
  store.type(' ab ');
  await timers.pass(300);
  store.type('abc');
  await search.at(0).answer(options('old'));
  // Typing `abc` made the search for `ab` outdated, so its late answer opens nothing.
  expect([asked(), listed()]).toEqual([['ab'], null]);

  await timers.pass(300);
  await search.at(1).answer(options('x', 'p'));
  expect([asked(), listed()]).toEqual([['ab', 'abc'], ['x']]);

  store.type('nobody');
  await timers.pass(300);
  await search.at(2).fail();
  expect(listed()).toEqual([]);
  // Other words have not been searched yet.
  store.type('somebody');
  expect(listed()).toBe(null);
});

test('an empty input shows its options when it gets the focus, but not if it has lost it meanwhile', async () => {
  const { search, box, store, listed, asked } = openBox();
  store.listNow();
  await search.at(0).answer(options('x', 'y'));
  store.listNow();
  // The second `listNow` sends nothing, because the list is already shown.
  expect([asked(), listed()]).toEqual([[''], ['x', 'y']]);

  store.clear();
  store.listNow();
  box.focused = false;
  await search.at(1).answer(options('x'));
  expect(listed()).toBe(null);

  box.focused = true;
  store.listNow();
  store.close();
  // `close` also outdates the pending search, so its answer cannot open the list again.
  await search.at(2).answer(options('x'));
  expect(listed()).toBe(null);

  store.type('a');
  store.listNow();
  box.ready = false;
  store.type('');
  store.listNow();
  // There are still three requests: `listNow` does nothing while `a` is typed, and the last search
  // ends before its request because the input is not ready.
  expect([asked().length, listed()]).toEqual([3, null]);
});

test('the searches of the filters show the newest result, and say if nothing was found', async () => {
  const search = handCalls<[string, string], []>();
  const people = createPersonFilterSearch({ search });
  const { search: find } = people.getState();
  void find('t', ' 林 ');
  void find('t', '林雨');
  const lin = { id: '1', name: '林雨晴', email: '', avatarUrl: null };
  await search.at(1).answer([lin] as never);
  await search.at(0).fail();
  expect(search.calls.map(({ args }) => args)).toEqual([
    ['t', '林'],
    ['t', '林雨'],
  ]);
  expect(people.getState()).toMatchObject({ found: [lin], answered: true });
  await find(null, '林');
  expect(people.getState().found).toEqual([]);

  const rows = createRowFilterRowSearch({
    search: async (_, { search: words }) => [{ id: '1', title: words, disabled: false }],
  });
  // The space is removed before the text is cut to 100 characters. The other way round, 99 would
  // be left.
  await rows.getState().search(4, ` ${'書'.repeat(150)}`);
  expect(rows.getState().found[0]?.title).toBe('書'.repeat(100));
});
