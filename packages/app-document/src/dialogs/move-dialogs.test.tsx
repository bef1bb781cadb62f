/*
 * Exercises the two places where a page move is confirmed: the dialog that picks a new parent, and
 * the question asked before a page tree changes place. The dialog tests share one helper, which
 * mounts the real dialog with a document store whose sidebar watch is a mock. Each test then
 * delivers rows or a read failure by hand, so it decides when loading ends. The last test renders
 * the question directly with prepared permission lists and needs no store.
 */
import { sidebarListsOf } from '@velmora/hooks/document/tree/sidebar-lists';
import { PageServicesContext, usePageServices } from '@velmora/hooks/page/page-services-context';
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import type { TreeRow } from '@velmora/sync/document/sidebar-watch';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { snapshotOf, treeRow } from '@velmora/test-kit/document/page-records';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { GRANTEE_KINDS, grantOf } from '@velmora/test-kit/permission-records';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { MovePageDialog } from './move-page-dialog';
import { PageTreeMoveConfirm } from './page-tree-move-confirm';

/**
 * The moved page sits under 筆記, has 子頁 below it and has `inherits: 0`, a permission list of its
 * own. Its empty title appears as Untitled in the question. The other rows cover a project with
 * two levels and two pages owned by somebody else.
 */
const ROWS = [
  treeRow('筆記'),
  treeRow('moved', { title: '', parent_id: '筆記', inherits: 0 }),
  treeRow('子頁', { parent_id: 'moved' }),
  treeRow('手冊', { project_id: 'shop' }),
  treeRow('第一週', { project_id: 'shop', parent_id: '手冊' }),
  treeRow('唯讀', { owner_id: 'chen', share_root_id: '唯讀' }),
  treeRow('可寫', { owner_id: 'chen', share_root_id: '可寫', parent_id: '唯讀' }),
];
/**
 * The ids match the `share_root_id` of the two rows owned by chen. The word `view` makes 唯讀
 * visible but disabled, while `edit` lets 可寫 be picked.
 */
const REACH = {
  trees: [],
  people: [],
  projects: [{ id: 'shop', name: '門市營運' }],
  share_roots: [
    { id: '唯讀', word: 'view' as const, can_delete: false },
    { id: '可寫', word: 'edit' as const, can_delete: false },
  ],
};

/** The pages are being read until the test calls `bring` or `fail`. The site refuses every move. */
async function openDialog() {
  const watchSidebar = vi.fn<DocumentStoreOverWorkspace['watchSidebar']>(() => () => {});
  const [onMove, onClose] = [vi.fn(), vi.fn()];
  // Filled in when the store is opened, since the id of the signed-in user is not known before
  // that. Snapshots are built after this point, so rows not owned by chen get that id and count as
  // the user's own pages.
  let meId = '';
  const snapshot = (rows: TreeRow[]) =>
    snapshotOf(
      rows.map((row) => (row.owner_id === 'chen' ? row : { ...row, owner_id: meId })),
      { reach: REACH },
    );

  function Host() {
    const real = usePageServices();
    const [error, setError] = useState<string | null>(null);
    // Kept in state so that the context value stays the same object when `setError` renders the
    // host again.
    const [services] = useState(() => ({
      ...real,
      documentStore: async () => ({
        ...(await real.documentStore()),
        open: async (id: string) => void (meId = id),
        connect: async () => {},
        watchSidebar,
      }),
    }));
    return (
      <PageServicesContext value={services}>
        <MovePageDialog
          pageId="moved"
          pages={() => sidebarListsOf(snapshot(ROWS), meId).pages}
          busy={false}
          error={error}
          onMove={(parentId) => {
            // Records the call and then refuses at once, so a test can check both what was asked
            // for and how the dialog shows the refusal.
            onMove(parentId);
            setError('不能移到這裡。');
          }}
          onClose={onClose}
        />
      </PageServicesContext>
    );
  }

  await openApp({ app: Host });
  // The watch starts some time after mounting. Reading `lastCall` before then would give
  // undefined, and the destructuring below would throw.
  await expect.poll(() => watchSidebar).toHaveBeenCalled();
  const [tell, fail] = watchSidebar.mock.lastCall!;
  const bring = (rows: TreeRow[], caughtUp = true) => tell({ ...snapshot(rows), caughtUp });
  return { onMove, onClose, fail: fail!, bring };
}

const button = (name: string | RegExp) => screen.getByRole('button', { name, exact: true });
const offered = () =>
  screen
    .getByTestId('tree-pick')
    .elements()
    .map((pick) => pick.getAttribute('data-page-id'));

test('offers every page except for the moved one and its descendants, and only editable pages can be picked', async () => {
  const { bring, onMove } = await openDialog();
  // Before the first sync, the local database has no pages.
  bring([], false);
  // Gives the dialog time to render the empty snapshot. Otherwise the loading text could still be
  // the one from before `bring`, and the check would prove nothing.
  await nextFrames();
  await expect.element(screen.getByText('載入中…')).toBeVisible();
  bring(ROWS);
  // Two of the seven rows are left out: the moved page and 子頁, its descendant. 唯讀 stays in the
  // list even though it is disabled.
  await expect.poll(offered).toEqual(['手冊', '第一週', '唯讀', '可寫', '筆記']);
  await expect.element(screen.getByTestId('tree-project')).toHaveTextContent('門市營運');
  // The only child of 筆記 is the moved page, which is left out, so 筆記 has nothing to collapse.
  expect(button('收合「筆記」').query()).toBeNull();
  expect(screen.getByRole('button', { pressed: true }).query()).toBeNull();
  await expect.element(button('移動')).toBeDisabled();
  await expect.element(button('唯讀')).toBeDisabled();

  await button('收合「手冊」').click();
  expect(offered()).not.toContain('第一週');
  await button('可寫').click();
  await button('移動').click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('不能移到這裡。');
  // A refusal keeps the choice, so the user can try again or pick another place without starting
  // over.
  await expect.element(button('可寫')).toHaveAttribute('aria-pressed', 'true');
  await expectAccessible();
  await button('最上層').click();
  await button('移動').click();
  // The top level is passed on as null. It is a real choice, different from having picked nothing,
  // which left 移動 disabled above.
  expect(onMove.mock.calls).toEqual([['可寫'], [null]]);
});

test('marks hidden characters in the title of a page, and shows the title at any depth', async () => {
  const { bring } = await openDialog();
  // Builds a single chain: depth 0 has no parent, and depth 49 has 49 ancestors. The width check
  // below fails if indentation squeezes the deepest title to 100 pixels or less.
  const pages = Array.from({ length: 50 }, (_, depth) =>
    treeRow(`第 ${depth} 層`, { parent_id: depth > 0 ? `第 ${depth - 1} 層` : null }),
  );
  bring([treeRow('moved'), treeRow('薪資\u202E表'), ...pages]);
  await expect.element(button('薪資[U+202E]表')).toBeVisible();
  expect((await screen.getByText('第 49 層').findElement()).clientWidth).toBeGreaterThan(100);
});

test('asks before a move that clears a permission list, and Escape closes only the question', async () => {
  const { bring, onMove, onClose } = await openDialog();
  const question = screen.getByRole('dialog', { name: '要把「Untitled」移到「第一週」底下嗎？' });
  bring(ROWS);
  await button('第一週').click();
  await button('移動').click();
  await expect.element(question).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  expect(onClose).not.toHaveBeenCalled();
  expect(onMove).not.toHaveBeenCalled();

  // Dismissing the question kept the picked parent, so pressing 移動 again asks again. The answer is
  // looked up inside the question because the dialog behind it has a button with the same name.
  await button('移動').click();
  await question.getByRole('button', { name: '移動' }).click();
  expect(onMove.mock.calls).toEqual([['第一週']]);
});

test('if there is no other page, the top level can still be picked, but after a failed read nothing can', async () => {
  const { bring, fail } = await openDialog();
  bring([treeRow('moved')]);
  await expect.element(screen.getByText('沒有其他可以選擇的文件。')).toBeVisible();
  await button('最上層').click();
  await expect.element(button('移動')).toBeEnabled();

  // The read fails after rows had already arrived, and even so the top level is no longer offered.
  fail();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('無法載入文件');
  expect(button('最上層').query()).toBeNull();
});

test('the question before a page tree is moved names everybody who loses access', async () => {
  // The two people come from different sources: 陳柏宇 from the saved list of the page, 吳思潔 from
  // `other_lists_lose` under the key `private`, which is the value of the chosen place. The line
  // must name both.
  const [own, other] = [grantOf('user', 'chen', '陳柏宇'), grantOf('user', 'wu', '吳思潔')];
  const place = { value: 'private', label: '私人', candidates: '/candidates', grants: [] };
  const draft = {
    moves: true,
    handsOver: false,
    place,
    kinds: GRANTEE_KINDS,
    grants: [],
    savedGrants: [own],
  };
  await openApp({
    app: (
      <PageTreeMoveConfirm
        question={{ destination: '私人', losers: { agent: [], workflow: [] } }}
        draft={draft}
        fields={{ follows: false, parent_list: null, other_lists_lose: { private: [other] } }}
        follow={{ followedList: null }}
        onCancel={() => {}}
        onConfirm={() => {}}
      />
    ),
  });
  await expect
    .element(screen.getByTestId('permission-move-list'))
    .toHaveTextContent('會從清單拿掉：陳柏宇、吳思潔。');
  await expect.element(screen.getByTestId('permission-move-none')).toBeVisible();
});
