/*
 * Renders the sidebar alone, on a hand-made tree, and checks its sections, folding, creating,
 * restoring, dragging and scrolling. `openSidebar` wires it to a real tree store and open-page
 * store, but all writes are mocks, so a test sees which write was asked for while the tree itself
 * stays as it was. Changes by colleagues are played in through `sync`, which takes the full list
 * of rows. Drags go through `pickUp`, and `shown` reads the drop markers that are visible at that
 * moment.
 */
import { LAST_POSITION } from '@velmora/core/document/tree/page-drop';
import { newPageRow } from '@velmora/core/document/tree/new-page-row';
import { earlyIds } from '@velmora/core/http/early-ids';
import { createOpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import type { PageTreeWrites } from '@velmora/hooks/document/tree/page-tree-writes';
import type { SidebarSnapshot } from '@velmora/sync/document/sidebar-watch';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { ME, treeRow } from '@velmora/test-kit/document/page-records';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { stopTime } from '@velmora/test-kit/pass-time';
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { createStore } from 'zustand/vanilla';
import { DocumentSidebar } from './document-sidebar';

/**
 * The first argument of `treeRow` is both the id and the title. 手冊 has `inherits: 0`, so it has a
 * permission list of its own, which the question about a move depends on. 舊稿 is archived and 廢稿
 * deleted, so each fills one of the last two sections.
 */
const PAGES = [
  treeRow('手冊', { project_id: 'shop', inherits: 0 }),
  treeRow('第一週', { project_id: 'shop', parent_id: '手冊' }),
  treeRow('目錄', { project_id: 'shop', position: 1 }),
  treeRow('檢討', { project_id: 'shop', position: 2, updated_at: '2026-07-03 08:00:00' }),
  treeRow('官網', { project_id: 'web' }),
  treeRow('食譜', { updated_at: '2026-07-02 08:00:00' }),
  treeRow('舊稿', { archived_at: '2026-07-02 08:00:00' }),
  treeRow('廢稿', { deleted_at: '2026-07-02 08:00:00', parent_id: '食譜' }),
];
/**
 * The project `new` has no page in `PAGES`, so there is also an empty group.
 */
const SYNCED: Partial<SidebarSnapshot> = {
  favoritePageIds: ['目錄'],
  reach: {
    share_roots: [],
    trees: [],
    people: [],
    projects: [
      { id: 'shop', name: 'A 門市' },
      { id: 'web', name: 'B 網站' },
      { id: 'new', name: 'C 新案' },
    ],
  },
};
/**
 * A stored '0' means unfolded. Without an entry, these groups start folded and their trees have no
 * rows. The keys contain the person's id, as in `document:u${ME}:project:shopCollapsed`.
 */
const UNFOLDED = Object.fromEntries(
  [`u${ME}:project:shop`, `u${ME}:project:web`, `u${ME}:project:new`, `u${ME}:private`].map((key) => [
    `document:${key}Collapsed`,
    '0',
  ]),
);

async function openSidebar({ rows = PAGES, online = true, memory = UNFOLDED } = {}) {
  // Stands for the connection: the sidebar counts as offline while `isCutOff` is true.
  const gate = createStore(() => ({ isCutOff: !online }));
  const { tree, sync } = await openHandTree(rows, SYNCED);
  // Selecting a page changes only this store, as `writeAddress` does nothing.
  const openPage = createOpenPageStore({ tree, writeAddress() {} });
  // Makes a new mock for each write, so that their calls are counted separately.
  const done = () => vi.fn(async () => {});
  // `satisfies` checks the object against `PageTreeWrites` but keeps the mock types, which later
  // lines need for `mock.calls` and `mockRejectedValueOnce`.
  const writes = {
    create: vi.fn(async () => ({ id: 'made' })),
    move: done(),
    remove: done(),
    unarchive: done(),
    restore: done(),
    forceDelete: done(),
  } satisfies PageTreeWrites;
  const told = { openNew: vi.fn(async () => {}), onParentChanged: vi.fn() };
  const app = await openApp({
    memory,
    app: (
      <main className="flex h-full w-64 flex-col bg-surface-4">
        <DocumentSidebar {...{ tree, openPage, writes, gate }} currentUserId={ME} {...told} />
      </main>
    ),
  });
  await expect.element(screen.getByRole('navigation', { name: '文件列表' })).toBeVisible();
  // `openId` is a function because the selection changes during a test, and each call has to read
  // the current one.
  return { ...app, ...told, tree, sync, writes, openPage, openId: () => openPage.getState().selectedId };
}

const ROWS = '[data-test=page-tree-row]';
/**
 * Gives null for a row that isn't rendered, despite the `!`. Several tests rely on this to see
 * that a row is gone.
 */
const row = (id: string) => document.querySelector<HTMLElement>(`${ROWS}[data-page-id="${id}"]`)!;
const inRow = (id: string, name: string) =>
  screen.elementLocator(row(id)).getByRole('button', { name, exact: true });
const listOf = (key: string) => document.querySelector(`[data-group-key="${key}"] [data-page-tree]`)!;
const button = (name: string | RegExp) => screen.getByRole('button', { name, exact: true });
/**
 * Returns the ids in the order of the document, so the order of the rows can be compared too.
 */
const idsIn = (hook: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-test=${hook}] [data-page-id]`)].map(
    (at) => at.dataset.pageId,
  );
const sectionKeys = () =>
  screen
    .getByTestId('sidebar-section')
    .elements()
    .map((at) => at.getAttribute('data-section-key'));
/** Returns every visible drop marker. */
const shown = () =>
  [...document.querySelectorAll<HTMLElement>('[data-drop-place], div > [data-test=page-drop-line]')].map(
    ({ dataset }) => (dataset.dropPlace ? `${dataset.dropPlace} ${dataset.pageId}` : 'last'),
  );

test('lists the sections, remembers which are folded, and opens a page by its row but not by its fold button', async () => {
  const { openId } = await openSidebar({ memory: {} });
  expect(sectionKeys()).toEqual([
    'favorite',
    'recent',
    'project:shop',
    'project:web',
    'project:new',
    'private',
    'archived',
    'trash',
  ]);
  expect(idsIn('sidebar-favorite')).toEqual(['目錄']);
  // 檢討 and 食譜 have the newest dates and come first. Six pages are neither archived nor deleted,
  // but five are listed: 官網 is left out.
  expect(idsIn('sidebar-recent')).toEqual(['檢討', '食譜', '手冊', '第一週', '目錄']);
  // With an empty memory every group is folded, so no tree row exists yet.
  expect(document.querySelector(ROWS)).toBeNull();

  await button('C 新案').click();
  await expect.element(screen.getByText('No pages yet')).toBeVisible();
  await button('A 門市').click();
  await button('收合「手冊」').click();
  // 第一週 is missing because its parent 手冊 was folded just before.
  expect(idsIn('sidebar-group-project')).toEqual(['手冊', '目錄', '檢討']);
  // The presses so far hit only sections and fold buttons, and none of them may open a page.
  expect(openId()).toBeNull();
  expect(localStorage.getItem(`document:u${ME}:project:shopCollapsed`)).toBe('0');
  // Folds the section and unfolds it again. 手冊 must still be folded afterwards, so the fold of a
  // row outlasts that of its section.
  await button('A 門市').click();
  await button('A 門市').click();
  await expect.element(button('展開「手冊」')).toBeVisible();

  await inRow('目錄', '目錄').click();
  await expect.element(inRow('目錄', '目錄')).toHaveAttribute('aria-current', 'page');
  await expectAccessible();
});

test('what a colleague adds, deletes or moves shows at once, also while the pointer is in the list', async () => {
  const { sync } = await openSidebar();
  await userEvent.hover(row('食譜'));
  // With the time stopped, a change that waited for a timer would not show.
  stopTime();
  const others = PAGES.filter(({ id }) => id !== '檢討');
  sync(others, SYNCED);
  await expect.poll(() => row('檢討')).toBeNull();
  expect(idsIn('sidebar-recent')).not.toContain('檢討');
  // Position -1 puts the page before 手冊 in its project, and the newest date puts it first among
  // the recent ones.
  const added = treeRow('新人', { project_id: 'shop', position: -1, updated_at: '2026-07-04 08:00:00' });
  sync([added, ...others], SYNCED);
  await expect.poll(() => idsIn('sidebar-group-project')[0]).toBe('新人');
  expect(idsIn('sidebar-recent')[0]).toBe('新人');
});

test('each "+" creates its page in its own place', async () => {
  const { openNew } = await openSidebar();
  await button('新增文件').click();
  await button('在「B 網站」新增頁面').click();
  // 手冊 is folded first, so that the visible 第一週 at the end proves that adding a child unfolds the
  // parent.
  await button('收合「手冊」').click();
  await inRow('手冊', 'Add child page').click();

  // The arguments are the parent and the project: neither for the general button, only the project
  // for a group, and only the parent for a row.
  expect(openNew.mock.calls).toEqual([[null], [null, 'web'], ['手冊']]);
  expect(row('第一週')).toBeVisible();
});

test('restores pages from 封存 and 已刪除, and asks before one is deleted for good', async () => {
  const { writes, asked, openId } = await openSidebar({ memory: {} });
  await button(/^封存/).click();
  await button(/^已刪除/).click();
  await expect.element(button('廢稿')).toBeDisabled();

  await screen.getByTestId('sidebar-archived').getByRole('button', { name: '還原' }).click();
  expect(writes.unarchive).toHaveBeenCalledWith('舊稿');
  await screen.getByTestId('sidebar-trash').getByRole('button', { name: '還原' }).click();
  expect(writes.restore).toHaveBeenCalledWith('廢稿');
  // Restoring a page from 已刪除 also opens it, although its row could not be pressed before.
  expect(openId()).toBe('廢稿');

  await button('永久刪除').click();
  expect(writes.forceDelete).not.toHaveBeenCalled();
  // `asked` collects the questions of the app. The page is only deleted once this one is answered
  // with yes.
  asked[0]!.answer(true);
  await expect.poll(() => writes.forceDelete).toHaveBeenCalledWith('廢稿');
});

test('offline, rows can be opened, but nothing can be created, restored or dragged', async () => {
  // The trash is unfolded as well. Otherwise its buttons would be missing just because the section
  // is closed.
  const { writes, openId } = await openSidebar({
    online: false,
    memory: { ...UNFOLDED, 'document:trashCollapsed': '0' },
  });
  await expect.element(button(/新增|Add child|還原|永久刪除/)).not.toBeInTheDocument();
  const mouse = await pickUp(row('檢討'));
  await mouse.moveTo(row('手冊'));
  // Offline, a row shows no marker even over a place that would take it online.
  expect(shown()).toEqual([]);
  await mouse.release();
  expect(writes.move).not.toHaveBeenCalled();
  await inRow('目錄', '目錄').click();
  expect(openId()).toBe('目錄');
});

test('a page can be dragged into a page of another project, and a marker is only shown where it can be dropped', async () => {
  const { writes } = await openSidebar();
  const mouse = await pickUp(row('手冊'));
  // Each stop is an element, how far down its height the pointer is, and the expected markers.
  // Over a row, 0.1 means before it, 0.5 inside and 0.9 after it.
  const stops: [Element, number, string[]][] = [
    [row('目錄'), 0.5, ['inside 目錄']],
    [row('目錄'), 0.9, ['after 目錄']],
    [row('目錄'), 0.1, []], // The page is already there.
    [row('檢討'), 0.1, ['before 檢討']],
    [row('第一週'), 0.5, []], // This is its own descendant.
    [listOf('project:shop'), 0.98, ['last']],
    [row('官網'), 0.5, ['inside 官網']],
    [row('官網'), 0.1, []], // This is the top level of another project.
    [listOf('project:new'), 0.5, []],
    [row('食譜'), 0.5, []], // This is another group.
    [row('官網'), 0.5, ['inside 官網']],
    [await screen.getByTestId('sidebar-recent').findElement(), 0.5, []],
  ];
  // A single drag visits all stops, so each marker must also disappear again. The last stop
  // follows one with a marker for this reason.
  for (const [target, down, marks] of stops) {
    await mouse.moveTo(target, down);
    await expect.poll(shown).toEqual(marks);
  }
  // The pointer is over the recent pages now, where nothing can be dropped, so the release must
  // not use the marker of an earlier stop.
  await mouse.release();
  expect(writes.move).not.toHaveBeenCalled();
});

test('the page is moved to the position of the marker, and its parents are updated', async () => {
  const { writes, onParentChanged, openId } = await openSidebar();
  // The last column is the new parent and the position under it. At the top level of the project,
  // 手冊 is 0, 目錄 is 1 and 檢討 is 2, so a drop before 目錄 gives 1 and one after it gives 2. A drop
  // inside a page gives 0.
  const drops: [Element, number, string, [string | null, number]][] = [
    [row('目錄'), 0.1, 'before 目錄', [null, 1]],
    [row('目錄'), 0.5, 'inside 目錄', ['目錄', 0]],
    [row('目錄'), 0.9, 'after 目錄', [null, 2]],
    [row('官網'), 0.5, 'inside 官網', ['官網', 0]],
    [listOf('project:shop'), 0.98, 'last', [null, LAST_POSITION]],
  ];
  // The writes are mocks, so 第一週 is still under 手冊 at the start of each round, which is why the
  // old parent below stays the same.
  for (const [target, down, mark, [parentId, position]] of drops) {
    const mouse = await pickUp(row('第一週'));
    await mouse.moveTo(target, down);
    await expect.poll(shown).toEqual([mark]);
    await mouse.release();
    await expect.poll(() => writes.move).toHaveBeenLastCalledWith('第一週', parentId, position);
    expect(onParentChanged).toHaveBeenLastCalledWith('第一週', '手冊', parentId);
    expect(shown()).toEqual([]);
  }
  expect(writes.move).toHaveBeenCalledTimes(drops.length);
  // Releasing the mouse after a drag must not count as a click on a row.
  expect(openId()).toBeNull();
});

test('a page that a colleague adds during a drag shows after the drop, so that no other row slides under the pointer', async () => {
  const { sync, writes } = await openSidebar();
  const mouse = await pickUp(row('手冊'));
  await mouse.moveTo(row('檢討'));
  await expect.poll(shown).toEqual(['inside 檢討']);
  // Position -1 would insert the row at the top of the project and push 檢討 down, away from the
  // pointer.
  sync([treeRow('新人', { project_id: 'shop', position: -1 }), ...PAGES], SYNCED);
  // Leaves time for the new row to be rendered, if it weren't held back until the drop.
  await nextFrames();
  await mouse.release();
  await expect.poll(() => row('新人')).not.toBeNull();
  // The pointer hasn't moved since the marker appeared, so the page must go into 檢討.
  expect(writes.move.mock.calls).toEqual([['手冊', '檢討', 0]]);
});

test('a drop that would clear a permission list asks first, and a refused move updates no parent', async () => {
  const { writes, onParentChanged, expectError } = await openSidebar();
  // The question arises because 手冊 has its own permission list and 官網 belongs to another project.
  const question = screen.getByRole('dialog', { name: '要把「手冊」移到「官網」底下嗎？' });
  async function drop() {
    const mouse = await pickUp(row('手冊'));
    await mouse.moveTo(row('官網'));
    await mouse.release();
    await expect.element(question).toHaveTextContent('它的權限清單會清空。');
  }
  await drop();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  expect(writes.move).not.toHaveBeenCalled();

  // Only the next move is refused. It must be set up before the drop is confirmed.
  writes.move.mockRejectedValueOnce(new Error('refused'));
  await drop();
  await button('移動').click();
  expect(writes.move).toHaveBeenCalledWith('手冊', '官網', 0);
  await expectError(/a write of the sidebar failed/);
  // Parents are updated after a move that succeeded, so a refused one must leave them alone.
  expect(onParentChanged).not.toHaveBeenCalled();
});

test('dragging a section over a tree changes the order of the sections and moves no page', async () => {
  const { writes } = await openSidebar();
  const mouse = await pickUp(screen.getByTestId('sidebar-favorite').getByTestId('section-grip'));
  await mouse.moveTo(row('檢討'));
  expect(shown()).toEqual([]);
  await mouse.release();
  // 檢討 belongs to `project:shop`, so the section that was dropped on it now follows that project.
  await expect.poll(() => sectionKeys().slice(0, 3)).toEqual(['recent', 'project:shop', 'favorite']);
  expect(writes.move).not.toHaveBeenCalled();
});

test('of 5,000 pages only those near the view are rendered, and a drag continues when its first row is unmounted', async () => {
  const rows = Array.from({ length: 5000 }, (_, position) => treeRow(`p${position}`, { position }));
  const { writes } = await openSidebar({ rows });
  const column = document.querySelector('[data-test=sidebar-section]')!.parentElement!;
  const { scrollHeight } = column;
  // Rows are 32 pixels high, and the column keeps the space of all 5,000, which is at least
  // 160,000 pixels, although few are rendered.
  expect(scrollHeight).toBeGreaterThan(5000 * 32);

  const mouse = await pickUp(row('p0'));
  await mouse.moveTo(row('p2'));
  // Scrolling to the end unmounts p0, the row where the drag began. The drag must not depend on
  // that element.
  column.scrollTop = scrollHeight;
  await expect.poll(() => row('p4999')).not.toBeNull();
  expect(row('p0')).toBeNull();
  expect(document.querySelectorAll(ROWS).length).toBeLessThan(70);
  // The height must not change when other rows are rendered, or the scroll position would jump.
  expect(column.scrollHeight).toBe(scrollHeight);
  await mouse.moveTo(row('p4990'), 0.1);
  await expect.poll(shown).toEqual(['before p4990']);
  await mouse.release();
  // p4990 has index 4990 while p0 is in the list. Without the dragged page everything moves up by
  // one, so the place before p4990 is 4989.
  await expect.poll(() => writes.move).toHaveBeenCalledWith('p0', null, 4989);

  // The drag has ended. A file from outside gets no marker, and the browser must not open it.
  const { x, y } = row('p4995').getBoundingClientRect();
  // The event has to be cancelable, or `defaultPrevented` would stay false. 16 pixels down is the
  // middle of a row, where a page would get an "inside" marker.
  const file = new DragEvent('dragover', {
    bubbles: true,
    cancelable: true,
    clientX: x,
    clientY: y + 16,
    dataTransfer: new DataTransfer(),
  });
  row('p4995').dispatchEvent(file);
  expect(file.defaultPrevented).toBe(true);
  // Scrolls to the middle, at 80,000 pixels, and back, so that the rows at the end are mounted
  // anew. None of them may show a marker left over from the drag.
  column.scrollTop = 2500 * 32;
  await expect.poll(() => row('p2500')).not.toBeNull();
  column.scrollTop = scrollHeight;
  await expect.poll(() => row('p4995')).not.toBeNull();
  expect(shown()).toEqual([]);
});

test('in a long tree the open page is scrolled into view, and Tab continues after the rendered rows', async () => {
  // p290 gets the newest date, so it can be pressed among the recent pages while its own row in
  // the tree is far out of view.
  const rows = Array.from({ length: 300 }, (_, position) =>
    treeRow(`p${position}`, { position, ...(position === 290 && { updated_at: '2026-12-01 08:00:00' }) }),
  );
  // Offline, the rows have no "+" buttons, so each of these rows is a single stop for Tab. The
  // counting below relies on this.
  const { tree, openPage, openId } = await openSidebar({ rows, online: false });
  const column = document.querySelector('[data-test=sidebar-section]')!.parentElement!;
  await screen.getByTestId('sidebar-recent').getByRole('button', { name: 'p290' }).click();
  await expect.poll(openId).toBe('p290');
  // A page that was opened by a press in the sidebar doesn't scroll the list away from the
  // pointer. A selection from elsewhere, as in the next step, does scroll.
  expect(column.scrollTop).toBe(0);

  openPage.getState().select('p200');
  await expect.element(screen.getByRole('button', { name: 'p200' })).toBeInViewport();

  (await inRow('p200', 'p200').findElement()).focus();
  // 40 presses from p200 lead to p240, and 70 back from there to p170. A gap at the edge of the
  // rendered rows would give another page.
  await userEvent.keyboard('{Tab>40/}{Enter}');
  expect(openId()).toBe('p240');
  await userEvent.keyboard('{Shift>}{Tab>70/}{/Shift}{Enter}');
  expect(openId()).toBe('p170');

  // The page has a temporary id until the site has created it, and can already be shown and
  // selected with it.
  const early = newPageRow({ id: earlyIds.take(), parentId: null, personId: ME }, tree.getState());
  tree.getState().showNew({ ...early, title: '新的一頁', updated_at: PAGES[0]!.updated_at });
  openPage.getState().select(early.id);
  await expect.element(screen.getByRole('button', { name: '新的一頁' })).toBeInViewport();
  column.scrollTop = 0;
  // The site creates the page only after the person has scrolled on.
  await earlyIds.create(early.id, async () => 'made');
  await expect.poll(openId).toBe('made');
  await nextFrames();
  // The selection has changed from the temporary id to the final one. It is still the same page,
  // so the list must not scroll to it a second time.
  expect(column.scrollTop).toBe(0);
});
