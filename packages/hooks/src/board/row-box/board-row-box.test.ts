/*
 * Tests the dialog of a row together with the list of cards behind it. Each opening has a number,
 * which callers hand back with `updated` and `close`, so late answers and late closings can be
 * told apart from those of the row that is open now. The tests change the order of saving, closing
 * and opening, and then compare the open row with the listed titles.
 */
import { updateRow } from '@velmora/core/custom-data/row/row-requests';
import { createRowMaker } from '@velmora/core/custom-data/row/create-row';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { openBoard } from '@velmora/test-kit/custom-data/open-board';
import { expect, test } from 'vitest';
import { createBoardNewRowRequest } from '../page/board-new-row-request';

const LIN = { id: 'lin', name: '林怡君' };

async function openBox() {
  const board = await openBoard({ rows: [{ title: 'B' }, { title: 'A' }] });
  const { rowBox } = board.stores;
  const count = () => rowBox.store.getState().openCount;
  const row = () => {
    // Null means that nothing is open, and `new` that the open row has no id yet. An empty string
    // is a saved row without a title.
    const open = rowBox.row();
    return open && (open.id === null ? 'new' : open.title);
  };
  return { ...board, rowBox, count, row };
}

test('a late response to a save of the row that was open before does not change the new row', async () => {
  const { http, tableId, rowBox, count, row, view, cardTitled, titles } = await openBox();
  rowBox.openCard(cardTitled('A'), view());
  const [id, first] = [cardTitled('A').id, count()];
  rowBox.closeRow();
  rowBox.openDraftNote(view(), LIN);
  const second = count();
  // The answer carries the number of the first opening. The card in the list takes the new title,
  // while the dialog keeps the new row.
  rowBox.updated(await updateRow(http, id, { title: '潮間帶' }), first);
  expect([row(), titles()]).toEqual(['new', ['潮間帶', 'B']]);

  // Back does not close a new row. Its dialog stays the same when the row gets its id.
  rowBox.closeRow();
  rowBox.updated(await createRowMaker(http)(tableId, null), second);
  expect([rowBox.store.getState().openRowId === null, count(), titles()]).toEqual([
    false,
    second,
    ['', '潮間帶', 'B'],
  ]);
  const { openRowId } = rowBox.store.getState();
  // This edit bypasses the dialog, so the board does not know the title yet.
  await updateRow(http, openRowId!, { title: '新的' });
  // The number belongs to an earlier opening, so the open row must stay.
  rowBox.close(first);
  expect(row()).toBe('');
  rowBox.close(second);
  await expect.poll(titles).toEqual(['新的', '潮間帶', 'B']);
});

test('a new row that is saved after its dialog was closed is still added to the board, once', async () => {
  const { http, tableId, rowBox, count, row, view, titles } = await openBox();
  rowBox.openDraftNote(view(), LIN);
  const opening = count();
  rowBox.close(opening);
  const made = await createRowMaker(http)(tableId, null);
  rowBox.updated(made, opening);
  // The second answer must replace the card that the first one added, so three titles are expected
  // and not four.
  rowBox.updated(await updateRow(http, made.id, { title: '晚到' }), opening);
  expect([row(), titles()]).toEqual([null, ['晚到', 'A', 'B']]);
});

test('新增看板資料 in the menu waits until the open row was closed', async () => {
  const { stores, rowBox, row, view, count, warnings } = await openBox();
  const request = createBoardNewRowRequest(stores, {
    settling: () => false,
    warn: (line) => warnings.push(line),
  });
  // The draft gets a preset value, so the end of the test can show that the next new row does not
  // inherit it.
  rowBox.openDraftNote(view(), LIN, [{ fieldId: 1, value: 'x' }]);
  const opening = count();
  request.getState().ask();
  await expect.poll(() => request.getState().listsLoaded).toBe(true);
  expect([row(), count()]).toEqual(['new', opening]);
  // With 封存 picked, the request must also go back to the rows before it starts.
  stores.rowState.getState().pick('archive');
  rowBox.close(opening);
  // Closing alone does not tell the request to look again, so `settle` is called. The new row then
  // gets the next opening number.
  request.getState().settle();
  expect([row(), count(), stores.rowState.getState().picked]).toEqual(['new', opening + 1, 'rows']);
  expect(rowBox.store.getState().draftOverrides).toEqual([]);
});

test('a link opens its row in a view that shows it, unless something else was opened meanwhile', async () => {
  const { stores, site, rowBox, row, view, viewId, cardTitled } = await openBox();
  const { customData } = site.services;
  const other = customData.makeTable({ name: '書', views: ['board'], rows: [{ title: '別的表' }] });
  // This table has just a `dataset` view, so the board has no view in which to open its row.
  const unlisted = customData.makeTable({ name: '帳', views: ['dataset'], rows: [{ title: '沒有看板' }] });
  await stores.lists.reload();
  // The view in the link belongs to another table, so the row opens in the board view of its own
  // table.
  expect(await rowBox.openRowFromLink(other.rowIds[0]!, viewId)).toBe('opened');
  expect([row(), rowBox.store.getState().openView?.id]).toEqual(['別的表', other.viewIds.board]);
  expect(await rowBox.openRowFromLink(unlisted.rowIds[0]!, null)).toBe('no-view');

  // Holding the answer leaves time to open another card while the link is still being read.
  const held = site.hold(rowEndpoints.read);
  const link = rowBox.openRowFromLink(unlisted.rowIds[0]!, null);
  await held.arrived();
  rowBox.openCard(cardTitled('B'), view());
  held.release();
  expect([await link, row()]).toEqual(['unread', 'B']);
  expect(await rowBox.openRowFromLink('gone', null)).toBe('unread');
  // A failed link keeps the open row and records the key that could not be read.
  expect([row(), rowBox.store.getState().unreadKey]).toEqual(['B', 'gone']);
});

test('封存 in the dialog first saves what was typed, and a pin set there is shown on the card', async () => {
  const { rowBox, row, view, cardTitled, titles, list } = await openBox();
  rowBox.openCard(cardTitled('B'), view());
  // Not awaited yet, because the card must show the pin before the save is answered.
  const pinned = rowBox.modal.togglePin();
  expect(list().rows.find(({ title }) => title === 'B')?.pinned_at).not.toBeNull();
  await pinned;
  expect(titles()).toEqual(['B', 'A']);
  // The function saves what was typed. When it returns false, the row must stay open and
  // unarchived.
  await rowBox.modal.archive(async () => false);
  expect([row(), titles()]).toEqual(['B', ['B', 'A']]);
  // Returns true just if the row is still open during the save, which proves that saving comes
  // before closing.
  await rowBox.modal.archive(async () => row() === 'B');
  expect([row(), titles()]).toEqual([null, ['A']]);
});
