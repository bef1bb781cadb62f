/*
 * Runs the dialog for a single row against a simulated site, on a board and on a 資料集. Each opening
 * has a number, read with `count`, which is handed back with a save or a close so that a late
 * answer can be matched to its dialog. The tests compare the open row and the titles on the page
 * separately, because a result can concern one without the other.
 */
import { createRowMaker } from '@velmora/core/custom-data/row/create-row';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { updateRow } from '@velmora/core/custom-data/row/row-requests';
import { openBoard } from '@velmora/test-kit/custom-data/open-board';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { expect, test } from 'vitest';
import { createNewRowRequestOn } from './new-row-request';
import type { RowBox } from './row-box';

/**
 * Reads the state anew at each call. An open row without an id gives `new`, a saved row without a
 * title gives an empty string, and null means that no row is open.
 */
const lookAt = ({ store }: RowBox<'board'> | RowBox<'dataset'>) => ({
  count: () => store.getState().openCount,
  row() {
    const { row } = store.getState();
    return row && (row.id === null ? 'new' : row.title);
  },
});

/**
 * The row added last comes first on the page, so the titles start as A, B here and as B, A in
 * `openGrid`.
 */
async function openCards() {
  const board = await openBoard({ rows: [{ title: 'B' }, { title: 'A' }] });
  const { rowBox } = board.stores;
  return { ...board, rowBox, ...lookAt(rowBox) };
}

async function openGrid() {
  const dataset = await openDataset({ rows: [{ title: 'A' }, { title: 'B' }] });
  const { rowBox } = dataset.stores;
  return { ...dataset, rowBox, ...lookAt(rowBox) };
}

test('a late response to a save of the row that was open before does not change the new row', async () => {
  const { http, tableId, rowBox, count, row, view, cardTitled, titles } = await openCards();
  rowBox.open(cardTitled('A'), view());
  const [id, first] = [cardTitled('A').id, count()];
  rowBox.addressRow.close();
  rowBox.openNew(view());
  const second = count();
  // `first` is the number of the dialog that was closed. The answer still changes the card, but
  // not the new row that is open now.
  rowBox.updated(await updateRow(http, id, { title: '潮間帶' }), first);
  expect([row(), titles()]).toEqual(['new', ['潮間帶', 'B']]);

  // Back does not close a new row. Its dialog stays the same when the row gets its id.
  rowBox.addressRow.close();
  rowBox.updated(await createRowMaker(http)(tableId, null), second);
  expect([row(), count(), titles()]).toEqual(['', second, ['', '潮間帶', 'B']]);
  await updateRow(http, rowBox.addressRow.opened()!, { title: '新的' });
  // An outdated number closes nothing.
  rowBox.close(first);
  expect(row()).toBe('');
  // `新的` was saved without calling `updated`, so the page learns it only after the close, and the
  // test has to poll.
  rowBox.close(second);
  await expect.poll(titles).toEqual(['新的', '潮間帶', 'B']);
});

test('a new row that is saved after its dialog was closed is still added to the page, once', async () => {
  const { http, tableId, rowBox, count, row, view, titles } = await openCards();
  rowBox.openNew(view());
  const opening = count();
  rowBox.close(opening);
  const made = await createRowMaker(http)(tableId, null);
  rowBox.updated(made, opening);
  // The second answer carries the same id and must replace the row that the first one added.
  rowBox.updated(await updateRow(http, made.id, { title: '晚到' }), opening);
  expect([row(), titles()]).toEqual([null, ['晚到', 'A', 'B']]);
});

test('新增看板資料 in the menu waits until the open row was closed', async () => {
  const { stores, rowBox, row, view, count, warnings } = await openCards();
  const request = createNewRowRequestOn(stores, {
    settling: () => false,
    warn: (line) => warnings.push(line),
  });
  rowBox.openNew(view(), { overrides: [{ fieldId: 1, value: 'x' }] });
  const opening = count();
  request.getState().ask();
  await expect.poll(() => request.getState().listsLoaded).toBe(true);
  // The request has its lists by now, yet the dialog keeps its number: nothing was opened over it.
  expect([row(), count()]).toEqual(['new', opening]);
  stores.rowState.getState().pick('archive');
  rowBox.close(opening);
  request.getState().settle();
  // After the close, the number rises by one and the page goes from the archive back to `rows`.
  // The overrides of the first dialog are not carried over.
  expect([row(), count(), stores.rowState.getState().picked]).toEqual(['new', opening + 1, 'rows']);
  expect(rowBox.store.getState().seed.overrides).toEqual([]);
});

test('a link opens its row in a view that shows it, unless something else was opened meanwhile', async () => {
  const { stores, site, rowBox, row, view, viewId, cardTitled } = await openCards();
  const { customData } = site.services;
  const other = customData.makeTable({ name: '書', views: ['board'], rows: [{ title: '別的表' }] });
  const unlisted = customData.makeTable({ name: '帳', views: ['dataset'], rows: [{ title: '沒有看板' }] });
  await stores.lists.reload();
  // The link names a view of the wrong table, so the row is opened in the board view of its own
  // table.
  expect(await rowBox.openLinked(other.rowIds[0]!, viewId)).toBe('opened');
  expect([row(), rowBox.store.getState().view?.id]).toEqual(['別的表', other.viewIds.board]);
  expect(await rowBox.openLinked(unlisted.rowIds[0]!, null)).toBe('no-view');

  // Holding the read makes sure that B is opened while the link is still waiting. Without that,
  // the same link would end in `no-view`, as above.
  const held = site.hold(rowEndpoints.read);
  const link = rowBox.openLinked(unlisted.rowIds[0]!, null);
  await held.arrived();
  rowBox.open(cardTitled('B'), view());
  held.release();
  expect([await link, row()]).toEqual(['unread', 'B']);
  expect(await rowBox.openLinked('gone', null)).toBe('unread');
  expect([row(), rowBox.store.getState().unreadKey]).toEqual(['B', 'gone']);
});

test('a link to a row of the 資料集 waits for its view, and does not open a row of another table or in the trash', async () => {
  const { stores, site, rowBox, row, rowIds, viewId, tableId } = await openGrid();
  const { customData } = site.services;
  const other = customData.makeView({ kind: 'dataset', tableId, name: '另一個' });
  const elsewhere = customData.makeTable({ name: '書', rows: [{ title: '別的表' }] });
  await stores.lists.reload();
  const unread = () => rowBox.store.getState().unreadKey;

  // Not awaited yet, because the link resolves only once `other` is shown, which the next line
  // does.
  const waiting = rowBox.openLinked(rowIds[1]!, other);
  await stores.pickedView.show(other);
  expect([await waiting, row()]).toEqual(['opened', 'B']);
  // Another view that is selected closes the row, and the link that waits for the first one is not opened.
  const left = rowBox.openLinked(rowIds[0]!, viewId);
  await stores.pickedView.select(other);
  await stores.pickedView.select(null);
  // A link given up for another view leaves `unreadKey` null, unlike the rows below, which could
  // not be opened and leave their id there.
  expect({ left: await left, row: row(), unread: unread() }).toEqual({
    left: 'unread',
    row: null,
    unread: null,
  });

  await stores.pickedView.select(viewId);
  expect([await rowBox.openLinked(elsewhere.rowIds[0]!, viewId), unread()]).toEqual([
    'unread',
    elsewhere.rowIds[0],
  ]);
  stores.rowState.getState().pick('trash');
  // Changed directly in the tables of the site, so the rows have to be loaded again before the
  // page has it.
  site.tables.customRows.patch(rowIds[0]!, { trashedAt: site.time() });
  await stores.rows.load();
  stores.pressRow(stores.rows.store.getState().rows[0]!);
  expect([row(), stores.trashedBox.getState().trashedRow?.title]).toEqual([null, 'A']);
  expect([await rowBox.openLinked(rowIds[0]!, viewId), unread()]).toEqual(['unread', rowIds[0]]);
});

test('a row that is moved to another table is shown in a view of that table, or closed', async () => {
  const { stores, site, http, rowBox, row, count, rowTitled } = await openGrid();
  const { customData } = site.services;
  const other = customData.makeTable({ name: '書', views: ['dataset'] });
  const unlisted = customData.makeTable({ name: '帳' });
  await stores.lists.reload();
  stores.pressRow(rowTitled('A'));
  const { id } = rowTitled('A');
  rowBox.updated(await updateRow(http, id, { custom_table_id: other.tableId }), count());
  expect([row(), rowBox.store.getState().view?.id]).toEqual(['A', other.viewIds.dataset]);
  // 帳 was made without a view, so there is nowhere to show the row and the dialog closes.
  rowBox.updated(await updateRow(http, id, { custom_table_id: unlisted.tableId }), count());
  expect(row()).toBeNull();
});

test('封存 in the dialog first saves what was typed, and a pin set there is shown on the card', async () => {
  const { rowBox, row, view, cardTitled, titles, list } = await openCards();
  rowBox.open(cardTitled('B'), view());
  const pinned = rowBox.togglePin();
  // Checked before `pinned` is awaited: the pin must show without waiting for the answer.
  expect(list().rows.find(({ title }) => title === 'B')?.pinned_at).not.toBeNull();
  await pinned;
  expect(titles()).toEqual(['B', 'A']);
  // A callback that resolves to false stops everything: the dialog stays open and the row is not
  // archived.
  await rowBox.leave.archive(async () => false);
  expect([row(), titles()]).toEqual(['B', ['B', 'A']]);
  // The callback must run while B is still open. If the dialog were closed first, it would return
  // false and the row would stay.
  await rowBox.leave.archive(async () => row() === 'B');
  expect([row(), titles()]).toEqual([null, ['A']]);
});

test('if 丟到垃圾桶 is refused, the dialog is closed, and the row stays in the 資料集 with a warning', async () => {
  const { stores, site, rowBox, row, titles, rowTitled, warnings } = await openGrid();
  stores.pressRow(rowTitled('A'));
  // Refuses one request only, so the second attempt below gets through.
  site.disturb({ path: rowEndpoints.trash.path, answer: { status: 403 }, times: 1 });
  await rowBox.leave.trash(async () => row() === 'A');
  expect([row(), titles(), warnings]).toEqual([null, ['B', 'A'], ['你沒有權限這麼做。']]);
  stores.pressRow(rowTitled('A'));
  await rowBox.leave.trash(async () => true);
  expect(titles()).toEqual(['B']);
});
