/*
 * Checks the stores behind the settings of a view and the sidebar without rendering anything. The
 * field tests build a small field list, change it through the helpers of `openFields` and compare
 * what the pick stores then report. What was chosen is remembered apart from what can be chosen at
 * the moment, so fields are hidden, removed or retyped and then brought back.
 */
import { fieldPickIndex } from '@velmora/core/table-view/picks/field-picks';
import type { PickableField, PickableFields } from '@velmora/core/table-view/picks/pickable-fields';
import { titlePickOptions } from '@velmora/core/table-view/picks/title-picks';
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { createFieldPick } from './field-pick-store';
import { createTitlePicks, titlePicksTokens } from './title-picks-store';
import { createViewPickStore } from './view-pick-store';

/**
 * Creates a field list from a text like `a:string b:select:hidden`. The fields get the ids 1, 2 and so on, except those
 * marked `new`.
 */
function openFields(text: string) {
  // An id is the position in the text plus one, and `new` uses up its number: in `a:string
  // new:string b:string`, `b` gets 3.
  const entries = text.split(' ').map((field, at): [string, PickableField] => {
    const [key = '', type = '', hidden] = field.split(':');
    return [key, { name: key, type, is_hidden: !!hidden, ...(key !== 'new' && { id: at + 1 }) }];
  });
  const store = createStore<PickableFields>(() => ({
    order: entries.map(([key]) => key),
    drafts: Object.fromEntries(entries),
    builtinHidden: { title: false, content: false },
    builtinLabels: { title: '', content: '' },
  }));
  const change = (key: string, draft: Partial<PickableField>) =>
    store.setState(({ drafts }) => ({ drafts: { ...drafts, [key]: { ...drafts[key]!, ...draft } } }));
  // Takes the key out of the order only. Its draft stays, so the removal shows only in the order.
  const remove = (key: string) =>
    store.setState(({ order }) => ({ order: order.filter((each) => each !== key) }));
  const hideTitle = (title: boolean) => store.setState({ builtinHidden: { title, content: false } });
  return { store, change, remove, hideTitle };
}

// Null gives the default 標題, while an empty list is a real choice of none. In the last case
// `field:9` does not exist, `field:3` is a relation and the second `field:2` is a duplicate, so
// `b` and `title` remain.
test.each([
  { saved: null, picked: ['title'] },
  { saved: [], picked: [] },
  { saved: ['field:2', 'title', 'field:9', 'field:3', 'field:2'], picked: ['b', 'title'] },
])('with the saved titles $saved, the settings show $picked', ({ saved, picked }) => {
  const { store } = openFields('a:string b:number c:relation');
  expect(createTitlePicks(store, saved).getState().picked).toEqual(picked);
});

test('標題 returns to its position when it is shown again, unless something else was chosen meanwhile', () => {
  const { store, hideTitle, remove } = openFields('a:string b:string');
  const titles = createTitlePicks(store, ['field:1', 'title', 'field:2']);
  const picked = () => titles.getState().picked;
  hideTitle(true);
  expect(picked()).toEqual(['a', 'b']);
  hideTitle(false);
  expect(picked()).toEqual(['a', 'title', 'b']);
  hideTitle(true);
  remove('a');
  remove('b');
  hideTitle(false);
  // The remembered choice is still a, title, b. With both fields removed, only 標題 is left of it.
  expect(picked()).toEqual(['title']);
  hideTitle(true);
  titles.getState().choose([]);
  hideTitle(false);
  expect(picked()).toEqual([]);
});

test('the fields chosen for the title are updated with the field list, including unsaved fields', () => {
  const { store, change } = openFields('a:string new:string');
  const titles = createTitlePicks(store, ['field:1']);
  const { choose } = titles.getState();
  // `gone` is no field and is dropped. The order of choice is kept, and `new` has no id, so its
  // token takes another form.
  choose(['new', 'a', 'gone']);
  expect(titlePicksTokens(titles, store)).toEqual(['new-field:1', 'field:1']);

  const { picked } = titles.getState();
  change('a', { type: 'number' });
  change('new', { name: ' ' });
  // A number can still be a title and a blank name is allowed, so the picks are equal and the
  // array must stay the same one.
  expect(titles.getState().picked).toBe(picked);
  expect(titlePickOptions(store.getState()).map(({ label }) => label)).toEqual([
    '標題',
    'a',
    '（未命名欄位）',
  ]);
  change('a', { type: 'picture' });
  expect(titles.getState().picked).toEqual(['new']);
  change('a', { type: 'string' });
  expect(titles.getState().picked).toEqual(['new', 'a']);
});

test('a field counts as not chosen while it cannot be, and is chosen again afterwards unless something else was', () => {
  const { store, change } = openFields('h:string:hidden a:select new:select');
  const open = (saved: number | null) => createFieldPick(store, ['select'], saved);
  expect(open(1).getState().picked).toBeNull();

  const color = open(2);
  const { picked, choose } = color.getState();
  expect(picked).toEqual({ key: 'a', id: 2 });
  choose('new');
  // `new` has no id to be found by. Its index counts the hidden field as well: h is 0, a is 1, new
  // is 2.
  expect(fieldPickIndex(color.getState().picked, store.getState())).toBe(2);
  choose('h');
  expect(color.getState().picked).toBeNull();
  choose('a');
  change('a', { name: '新名' });
  // The store keeps one object for each key, so `a` gives the first object again even though `new`
  // and `h` were chosen in between.
  expect(color.getState().picked).toBe(picked);
  change('a', { is_hidden: true });
  expect(color.getState().picked).toBeNull();
  change('a', { is_hidden: false });
  expect(color.getState().picked).toBe(picked);
  change('a', { is_hidden: true });
  choose(null);
  change('a', { is_hidden: false });
  expect(color.getState().picked).toBeNull();
});

test('the page is told about each change of the selected views, and about nothing else', () => {
  let listed = ['a', 'b', 'c'];
  let changes = 0;
  const store = createViewPickStore({
    views: () => listed.map((id) => ({ id })),
    isListed: (id) => listed.includes(id),
    changed: () => changes++,
    scopeOf: (viewIds) => viewIds.join(' '),
  });
  const { toggleViewFilter, setViewFilter, tickViews, dropViewsNoLongerListed, shownViews, readScope } =
    store.getState();
  const shown = () => [
    readScope(),
    shownViews()
      .map(({ id }) => id)
      .join(' '),
  ];

  expect(shown()).toEqual(['', 'a b c']);
  toggleViewFilter('b');
  toggleViewFilter('a');
  expect(shown()).toEqual(['b a', 'b a']);
  toggleViewFilter('b');
  tickViews(['c', 'a']);
  expect(dropViewsNoLongerListed()).toBe(false);
  // Three toggles and one `tickViews` make four. The drop found c and a still listed, so it does
  // not count.
  expect(changes).toBe(4);

  listed = ['a', 'b'];
  expect(dropViewsNoLongerListed()).toBe(true);
  expect([shown(), changes]).toEqual([['a', 'a'], 5]);
  // a stays selected, since nothing is dropped here. The scope leaves it out, and without a
  // selected view to show, the page falls back to all listed ones.
  listed = ['b'];
  expect(shown()).toEqual(['', 'b']);
  setViewFilter(null);
  expect(store.getState().activeViewIds).toEqual([]);
});
