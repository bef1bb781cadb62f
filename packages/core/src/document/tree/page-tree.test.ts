/*
 * Checks the functions behind the page tree on small hand-made lists of rows: nesting, walks up
 * and down the tree, sidebar sections, and the place where a dragged page lands. `pageRow` builds
 * a row from an id and the fields that matter to the case. Many results are reduced to ids or
 * short tuples, so that one comparison covers content and order. The drop tests share the list
 * PAGES, and their expected values depend on its parents, projects and positions.
 */
import { pageRow } from '@velmora/test-kit/document/page-records';
import { expect, test } from 'vitest';
import { maySavePageSlug } from '../page-share-rules';
import { changedLinkTargets } from './changed-link-targets';
import { LAST_POSITION, resolveContainerDrop, resolveDrop, type DropPlace } from './page-drop';
import { flagOf } from './page-settings';
import { buildBreadcrumb, giveSameTree, isSelfOrDescendant, nestByParent, subtreeOf } from './page-tree';
import type { SidebarPageRow } from './page-rows';
import { sidebarGroupsOf } from './sidebar-groups';
import { headingAddLabel, headingPlace } from './sidebar-sections';

/**
 * Joins the ids in their order, so a wrong order fails like a missing row.
 */
const ids = (rows: { id: string }[]) => rows.map(({ id }) => id).join(' ');
const inProject = (id: string) => ({ group: 'project' as const, project: { id, name: id } });

test('pages are nested and sorted by position, and a page whose parent is hidden is at the top level', () => {
  // The parent `a` comes after its children here. That works because nestByParent has every node
  // in its map before it links the first one. `z` and `y` share position 1 and stay in this order,
  // because the sort is stable.
  const roots = nestByParent([
    pageRow('z', { parent_id: 'a', position: 1 }),
    pageRow('y', { parent_id: 'a', position: 1 }),
    pageRow('x', { parent_id: 'a' }),
    pageRow('orphan', { parent_id: 'unseen', position: 5 }),
    pageRow('a'),
  ]);
  expect([ids(roots), ids(roots[0]!.children)]).toEqual(['a orphan', 'x z y']);
});

test('a save while a person types leaves the tree as it is, unlike a change that the tree shows', () => {
  const before = [pageRow('a'), pageRow('b')];
  const after = (change: Partial<SidebarPageRow>) => [pageRow('a', change), pageRow('b')];
  // The two `a` rows are different objects, so their data is compared, with `updated_at` set to
  // null on both sides.
  expect(giveSameTree(before, after({ updated_at: '2026-03-01' }))).toBe(true);
  const shown = [
    { title: '新' },
    { position: 7 },
    { parent_id: 'b' },
    inProject('P'),
    { my_role: 'view' as const },
  ];
  // Keeps the changes that wrongly count as the same tree, so a failure shows which ones they are.
  expect(shown.filter((change) => giveSameTree(before, after(change)))).toEqual([]);
  expect([giveSameTree(before, before.slice(1)), giveSameTree(before, [])]).toEqual([false, false]);
});

test('parents that form a loop do not cause an endless loop', () => {
  const loop = [pageRow('a', { parent_id: 'b' }), pageRow('b', { parent_id: 'a' })];
  // The walk goes from `a` up to `b` and stops when it meets `a` again. The reversal then puts `b`
  // first.
  expect(ids(buildBreadcrumb(loop, 'a'))).toBe('b a');
  expect(ids(subtreeOf(loop, loop[0]!))).toBe('a b');
  expect(isSelfOrDescendant(loop, 'c', 'a')).toBe(false);
  expect(buildBreadcrumb(loop, null)).toEqual([]);
});

test('the sections are the projects by name, 與我共用 only if it has pages, and a "+" only where the person may add pages', () => {
  // Two projects have the name A, so their keys decide: `project:1` comes before `project:2`,
  // although the input has them the other way round.
  const projects = [
    { id: '3', name: 'B' },
    { id: '2', name: 'A' },
    { id: '1', name: 'A' },
  ];
  expect(sidebarGroupsOf([], projects).map(({ key }) => key)).toEqual([
    'project:1',
    'project:2',
    'project:3',
    'private',
  ]);

  const mine = projects.slice(0, 1);
  // Project C is not in `mine`, so its heading comes from page `p` alone. It is shown and has a
  // place, but no label for a "+".
  const groups = sidebarGroupsOf(
    nestByParent([pageRow('s', { group: 'shared' }), pageRow('p', inProject('C'))]),
    mine,
  );
  expect(
    groups.map((each) => [ids(each.roots), headingAddLabel(each, mine, true), headingPlace(each)]),
  ).toEqual([
    ['', '在「B」新增頁面', '3'],
    ['p', null, 'C'],
    ['s', null, null],
    ['', '新增私人頁面', 'private'],
  ]);
  expect(groups.some((each) => headingAddLabel(each, mine, false))).toBe(false);
});

/**
 * Project P has `a` (with `a1` and `a2` below it) and `b` at its top level. The empty title of `a`
 * and the `follows: false` of `a2` matter for the question that is tested further down.
 */
const PAGES = [
  pageRow('a', { ...inProject('P'), title: '' }),
  pageRow('a1', { ...inProject('P'), parent_id: 'a' }),
  pageRow('a2', { ...inProject('P'), parent_id: 'a', position: 1, follows: false }),
  pageRow('q', inProject('Q')),
  pageRow('b', { ...inProject('P'), position: 1 }),
  pageRow('own'),
];
const drop = (id: string, place: DropPlace, targetId: string) => {
  const target = PAGES.find((page) => page.id === targetId)!;
  return resolveDrop(PAGES, id, target, place, target.group);
};

// The last column is the new parent and the index among its children, counted without the moved
// page. For `a1` after `a2`, the list without `a1` is just `a2`, so `a1` gets 1. Null covers drops
// that change nothing (`a2` after `a1`), drops of a page on itself or below itself, and a private
// page dropped into a project.
test.each<[string, DropPlace, string, [string | null, number] | null]>([
  ['a2', 'after', 'a1', null],
  ['a1', 'before', 'a2', null],
  ['a1', 'inside', 'a', null],
  ['a', 'inside', 'a1', null],
  ['a', 'after', 'a1', null],
  ['a', 'inside', 'a', null],
  ['a', 'after', 'q', null],
  ['own', 'inside', 'a', null],
  ['a2', 'inside', 'a', ['a', 0]],
  ['a1', 'after', 'a2', ['a', 1]],
  ['a', 'after', 'b', [null, 1]],
  ['a2', 'before', 'b', [null, 1]],
  ['a', 'inside', 'b', ['b', 0]],
  ['b', 'inside', 'q', ['q', 0]],
])(
  '%s dropped %s %s gets the parent and position %j (null if it stays), and no question is asked',
  (id, place, target, moved) => {
    expect(drop(id, place, target)).toEqual(moved && { parentId: moved[0], position: moved[1], asks: null });
  },
);

test('pages with equal positions can be dragged past each other', () => {
  // With equal positions, the order of the list decides. `c` after `b` is where `c` already is,
  // hence null.
  const pages = ['a', 'b', 'c'].map((id) => pageRow(id));
  expect(resolveDrop(pages, 'c', pages[0]!, 'before', 'private')?.position).toBe(0);
  expect(resolveDrop(pages, 'c', pages[1]!, 'after', 'private')).toBeNull();
});

test('a move to another project asks first if a page below the moved one has its own Grant List', () => {
  // `b` moves to the same project without a question in the table above, as it has no pages below
  // it.
  expect(drop('a', 'inside', 'q')?.asks).toEqual({
    title: '要把「Untitled」移到「q」底下嗎？',
    line: '它的權限清單會清空。',
  });
});

test('only pages of the same section can be dropped on its empty area', () => {
  expect(resolveContainerDrop(PAGES, 'a1', 'project', 'P')).toMatchObject({
    parentId: null,
    position: LAST_POSITION,
  });
  expect(resolveContainerDrop(PAGES, 'a1', 'project', 'Q')).toBeNull();
  expect(resolveContainerDrop(PAGES, 'a1', 'private', null)).toBeNull();
});

test('links are drawn again after a change of the title, the Custom Link or the list of pages, but not after a lock', () => {
  const before = ['title', 'slug', 'lock', 'gone'].map((id) => pageRow(id));
  const after = [
    pageRow('title', { title: '新' }),
    pageRow('slug', { slug: 's' }),
    pageRow('lock', { locked: true }),
    pageRow('new'),
  ];
  // The order counts too: first the changed and new pages in the order of `after`, then the page
  // that is gone.
  expect([...changedLinkTargets(before, after)]).toEqual(['title', 'slug', 'new', 'gone']);
});

test('a boolean setting is read in the same way as at the site', () => {
  // The string '0' and the empty list and object are truthy in JavaScript, so a plain
  // `Boolean(value)` would get these three wrong.
  for (const locked of [null, false, 0, '', '0', [], {}]) expect(flagOf({ locked }, 'locked')).toBe(false);
  for (const locked of [true, 1, 'false', [0], { a: 0 }]) expect(flagOf({ locked }, 'locked')).toBe(true);
  // `toString` is inherited by every plain object, so reading the key without `Object.hasOwn`
  // would find a function and return true.
  expect(flagOf({}, 'toString')).toBe(false);
});

test('the Custom Link can only be changed by people who may edit, on a page that is neither locked nor archived', () => {
  expect(maySavePageSlug(pageRow('a', { my_role: 'edit' }))).toBe(true);
  for (const own of [{ my_role: 'view' as const }, { locked: true }, { archived: true }])
    expect(maySavePageSlug(pageRow('a', own))).toBe(false);
});
