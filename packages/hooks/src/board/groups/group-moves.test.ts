/*
 * Tests moving cards between the columns of a grouped board, and which columns remain when the
 * cards are read before, during or after a save. `columns()` gives the count and the titles of a
 * column in one string, such as '2: A B', so a wrong count shows up as well as a misplaced card.
 * The tests share the rows below, except the last one, which needs a field with several people.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { openBoard } from '@velmora/test-kit/custom-data/open-board';
import { makeRowBox } from '@velmora/test-kit/custom-data/open-row-box';
import { expect, test } from 'vitest';

/**
 * The last row of a group is shown first, so 未付 reads A B. X has no value and therefore appears in
 * 未填.
 */
const ROWS = [
  { title: 'C', values: { 狀態: '已付' } },
  { title: 'B', values: { 狀態: '未付' } },
  { title: 'A', values: { 狀態: '未付' } },
  { title: 'X' },
];

test('after two refused moves, each card is where the site has it, even if nothing can be read', async () => {
  const { stores, site, columns, groupBy, tokenOf, cardTitled, warnings } = await openBoard({ rows: ROWS });
  await groupBy('狀態');
  const before = { 未付: '2: A B', 已付: '1: C', 未填: '1: X' };
  expect(columns()).toEqual(before);

  // With the reads cut, the old columns cannot come from the site. They have to be restored from
  // what the page itself knows.
  site.disturb({ method: 'GET', path: '/custom-data/api/rows*', cut: true });
  const message = '這一欄已經滿了。';
  site.disturb({
    path: rowEndpoints.saveValues.path,
    lateMs: 20,
    answer: { status: 422, body: { message: '沒有存好', errors: { values: [message] } } },
  });
  const { move } = stores.groupMoves;
  const moves = [move(cardTitled('A').id, tokenOf('已付')), move(cardTitled('B').id, tokenOf('已付'))];
  // Neither save has been answered yet. A goes above C and then B above A, and the counts change
  // along with the cards.
  expect(columns()).toEqual({ 未付: '0: ', 已付: '3: B A C', 未填: '1: X' });
  await Promise.all(moves);
  // The person sees the message given for `values`, once for each refused move, and not the
  // general one of the response.
  expect([columns(), warnings]).toEqual([before, [message, message]]);
  expect(stores.cards.store.getState().rowCount).toBe(4);
});

test('a card that is dragged again during its first move ends where the last save has put it', async () => {
  const { stores, site, columns, groupBy, tokenOf, cardTitled, warnings } = await openBoard({ rows: ROWS });
  await groupBy('狀態');
  const { id } = cardTitled('A');
  const { move, accepts } = stores.groupMoves;
  // The first save is slow but succeeds, and the second is refused. The card must therefore end in
  // 已付, and not in 未付, where the first drag began.
  site.disturb({ path: rowEndpoints.saveValues.path, lateMs: 30, times: 1 });
  site.disturb({ path: rowEndpoints.saveValues.path, times: 1, answer: { status: 403 } });
  const moves = [move(id, tokenOf('已付')), move(id, tokenOf('未填'))];
  // The card is already shown in 未填 while both saves are running, so that column does not accept
  // it again.
  expect(accepts(id, tokenOf('未填'))).toBe(false);
  await Promise.all(moves);
  await expect.poll(columns).toEqual({ 未付: '1: B', 已付: '2: A C', 未填: '1: X' });

  // Somebody else has moved the card back, and the next move starts from its current column.
  site.services.customData.edit(id, { values: { 狀態: '未付' } });
  await stores.cards.rereadLoaded();
  const saves = site.askedFor(rowEndpoints.saveValues).length;
  await move(id, tokenOf('未付'));
  // After the reread the card is in 未付 already, so no save is sent. A move that still started from
  // 已付 would add a request here.
  expect(site.askedFor(rowEndpoints.saveValues).length).toBe(saves);

  // If only the response was lost, the move has not failed, and no message is shown.
  warnings.length = 0;
  site.disturb({ path: rowEndpoints.saveValues.path, loseResponse: true, times: 1 });
  await move(id, tokenOf('已付'));
  expect([columns(), warnings]).toEqual([{ 未付: '1: B', 已付: '2: A C', 未填: '1: X' }, []]);
});

test('a card that was just dragged stays in its new column if the board is read before the save', async () => {
  const { stores, site, columns, groupBy, tokenOf, cardTitled } = await openBoard({ rows: ROWS });
  await groupBy('狀態');
  // Held before the site has stored the value, so a read in the meantime still finds A under 未付.
  const saved = site.hold(rowEndpoints.saveValues);
  stores.inUse.props.onPointerDownCapture();
  const moving = stores.groupMoves.move(cardTitled('A').id, tokenOf('已付'));
  await saved.arrived();
  // The first pass reads while the save is held, the second after it has ended. Both must show the
  // same columns.
  for (const isSaved of [false, true]) {
    if (isSaved) saved.release();
    if (isSaved) await moving;
    await stores.cards.rereadLoaded();
    expect(columns()).toEqual({ 未付: '1: B', 已付: '2: A C', 未填: '1: X' });
  }
});

test('a new card is only in its own column, even if the cards were read before the site had its value', async () => {
  const { stores, site, http, columns, groupBy, tableId, fieldIds, viewId, view } = await openBoard({
    rows: ROWS,
  });
  await groupBy('狀態');
  const value = stores.groupField()!.options!.find(({ name }) => name === '未付')!.id;
  const overrides = [{ fieldId: fieldIds.狀態!, value }];
  stores.rowBox.openNew(view(), { overrides });
  const { openCount } = stores.rowBox.store.getState();
  const { modal } = await makeRowBox({
    http,
    tableId,
    viewId,
    unsaved: stores.unsaved,
    row: () => stores.rowBox.store.getState().row!,
    overrides: () => overrides,
    onUpdated: (fresh) => stores.rowBox.updated(fresh, openCount),
  });
  modal.open();
  // The site has created the row, but the page does not know about it until this response is
  // released.
  const created = site.hold(rowEndpoints.create, { at: 'response' });
  const saved = site.hold(rowEndpoints.saveValues);
  modal.saves.title.type('急件');
  // Not awaited here, because it cannot finish before both held requests are released.
  const sent = modal.saves.flushEverything();
  await created.arrived();
  await stores.cards.rereadLoaded();
  // The row has neither its title nor its value yet, so it is read into 未填. Its empty title leaves
  // the space after X.
  expect(columns()).toMatchObject({ 未填: '2: X ' });

  created.release();
  await saved.arrived();
  const { rereadLoaded } = stores.cards;
  // 未填 must be back at one card, otherwise the new card would be in two columns.
  const expectInPlace = () => expect(columns()).toEqual({ 未付: '3: 急件 A B', 已付: '1: C', 未填: '1: X' });
  // Reads once while the value is still being saved and, further down, once after it was saved.
  await rereadLoaded();
  expectInPlace();
  saved.release();
  await sent;
  await rereadLoaded();
  expectInPlace();
});

test('hiding a group reads nothing, and its cards appear when it is shown again', async () => {
  const { stores, site, columns, groupBy, tokenOf } = await openBoard({ rows: ROWS });
  await groupBy('狀態');
  const paid = tokenOf('已付');
  const reads = () => site.askedFor(rowsListEndpoints.groups).length;
  stores.toggleHiddenGroup(paid);
  expect(reads()).toBe(1);
  await stores.cards.load();
  // The column keeps its count of 1 but has no titles, because the cards of a hidden group are
  // left out of the read.
  expect(columns()).toMatchObject({ 已付: '1: ' });
  stores.toggleHiddenGroup(paid);
  await expect.poll(columns).toMatchObject({ 已付: '1: C' });
  // The two reads come from grouping and from `load`. Showing the column again does not read the
  // groups once more.
  expect(reads()).toBe(2);
});

test('cards cannot be moved if they are grouped by a field with several people, nor in 封存', async () => {
  const { stores, list, groupBy } = await openBoard({
    fields: {
      狀態: { type: 'select', choices: { 未付: 'orange' } },
      負責: { type: 'user', is_multiple: true },
    },
    rows: [{ title: 'A', values: { 負責: ['lin', 'chen'] } }],
  });
  await groupBy('狀態');
  const movable = () => list().rows.map(({ id }) => stores.groupMoves.movable(id));
  expect(movable()).toEqual([true]);
  await groupBy('負責');
  expect(movable()).toEqual([false]);

  // Gives 封存 a card to ask about. With an empty list, `movable()` would return [] and not [false].
  await stores.cards.actions.archive(list().rows[0]!);
  stores.rowState.getState().pick('archive');
  await groupBy('狀態');
  await expect.poll(movable).toEqual([false]);
});
