/*
 * Tests when the board reads its cards and what it keeps between reads: grouping, early reads,
 * failed reads, and saved or deleted views. Most tests open a board with two cards on the practice
 * site, act on its stores, and compare the number of requests or the listed titles. The last two
 * tests cover the colour and title settings of a view and the display settings kept on the device.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { readTables } from '@velmora/core/custom-table/table/table-requests';
import { deleteView, saveView } from '@velmora/core/table-view/view-requests';
import { openBoard } from '@velmora/test-kit/custom-data/open-board';
import { expect, test } from 'vitest';
import { viewListQuery } from '../../table-view/view-list';
import { createFieldListStore } from '../../custom-table/field-editor/field-list-store';
import { createBrowseModeStore } from '../browse-mode-store';
import { boardViewPicks } from '../view-box/board-view-picks';
import { afterBoardViewDeleted, afterBoardViewSaved } from './saved-board-view';

async function openPage() {
  // The card created last is listed first, so the tests expect 甲 before 乙. Just 乙 has a value for
  // 狀態.
  const board = await openBoard({ rows: [{ title: '乙', values: { 狀態: '未付' } }, { title: '甲' }] });
  const { site, tableId, stores } = board;
  const other = site.services.customData.makeView({ kind: 'board', tableId, name: '另一個' });
  await stores.lists.reload();
  // The first read must be over before a test starts counting requests.
  await expect.poll(() => board.list().loadingFirst).toBe(false);
  return {
    ...board,
    other,
    // Grouped and ungrouped cards come from different endpoints. Adding both up makes the count
    // independent of the grouping.
    reads: () =>
      site.askedFor(rowsListEndpoints.rows).length + site.askedFor(rowsListEndpoints.groups).length,
    cardTitles: (viewId = board.viewId) => board.list().rows.map((row) => row.board_titles?.[viewId]),
  };
}

test('cards are grouped if exactly one view is selected and the site can be reached', async () => {
  const { stores, viewId, other, list, groupBy, connection, reads, site } = await openPage();
  await groupBy('狀態');
  expect(list().isGrouped).toBe(true);
  connection.isOnline = false;
  const before = reads();
  stores.cards.readIfGroupingChanged();
  // The second call must not send another read, which is why the count below rises by one and not
  // by two.
  stores.cards.readIfGroupingChanged();
  await expect.poll(() => [list().isGrouped, list().rows.length, reads()]).toEqual([false, 2, before + 1]);

  connection.isOnline = true;
  // The first view stays selected, so there are now two, and the cards remain ungrouped although
  // the site can be reached again.
  stores.pick.getState().toggleViewFilter(other);
  await expect.poll(() => [list().isGrouped, list().loadingFirst]).toEqual([false, false]);
  // With two views selected, no field such as 狀態 is offered for the order.
  expect(stores.sortChoice().offers.map(({ label }) => label)).toEqual(['標題', '建立時間', '更新時間']);
  expect(site.askedFor(rowsListEndpoints.rows).at(-1)!.query).toMatchObject({ board_views: [viewId, other] });
  stores.pick.getState().setViewFilter(viewId);
  await expect.poll(() => list().isGrouped).toBe(true);
});

test('if the cards were read before the tables and views were known, they are read again only if a filter or an order was missing', async () => {
  const { stores, list, reads, http } = await openPage();
  const { tableList, queryClient, sort, cards, checkSentFilter } = stores;
  sort.setDirection('title', 'asc');
  await expect.poll(() => list().loadingFirst).toBe(false);
  const readEarly = async () => {
    // Without the tables, the next read goes out before the filter and the order are known.
    tableList.getState().reset();
    await cards.load();
    checkSentFilter();
    // Counted after the early read, so the result contains just the reads that follow once the
    // lists are in.
    const before = reads();
    await tableList.getState().ensureLoaded(() => readTables(http));
    await queryClient.fetchQuery(viewListQuery(http, 'board'));
    checkSentFilter();
    // Checking twice must not read twice.
    checkSentFilter();
    await expect.poll(() => list().loadingFirst).toBe(false);
    return reads() - before;
  };
  // The order by title was missing from the early read, so one more read is needed. After
  // `sort.clear()` the early read was already right, and the result is 0.
  expect(await readEarly()).toBe(1);
  sort.clear();
  await expect.poll(() => list().loadingFirst).toBe(false);
  expect(await readEarly()).toBe(0);
});

test('after a failed read, the cards stay, unless another Row State or search was requested', async () => {
  const { stores, site, titles, list, timers } = await openPage();
  // Without `times`, the failure lasts until `stop` is called.
  const stop = site.disturb({ path: rowsListEndpoints.rows.path, answer: { status: 500 } });
  await stores.cards.load();
  expect([titles(), list().readFailed]).toEqual([['甲', '乙'], '讀取看板的資料失敗，請再試一次。']);
  stores.rowState.getState().pick('trash');
  await stores.cards.load();
  // The old cards belong to another Row State, so they must not stay under 垃圾桶 when its read
  // fails.
  expect(titles()).toEqual([]);
  stop();
  stores.rowState.getState().pick('rows');
  await stores.cards.retry();
  expect([titles(), list().readFailed]).toEqual([['甲', '乙'], '']);

  site.disturb({ path: rowsListEndpoints.rows.path, answer: { status: 500 }, times: 1 });
  stores.search.getState().typed('乙');
  // The typed search is not sent at once, so the timers of the test have to move on first.
  await timers.pass(2000);
  await expect.poll(() => list().readFailed).not.toBe('');
  expect(titles()).toEqual([]);
  // The retry must still carry the search, so 甲 is missing from the result.
  await stores.cards.retry();
  expect(titles()).toEqual(['乙']);
});

test('a view that somebody has deleted is deselected, even if the tables cannot be read', async () => {
  const { stores, site, http, other, list } = await openPage();
  stores.pick.getState().setViewFilter(other);
  await deleteView(http, 'board', other);
  // The list of tables fails while the list of views can still be read, and that is enough to
  // deselect the view.
  site.disturb({ path: tableEndpoints.list.path, answer: { status: 500 } });
  await stores.rereadLists();
  expect(stores.pick.getState().activeViewIds).toEqual([]);
  await expect.poll(() => list().loadingFirst).toBe(false);
});

test('after the settings of a view were saved, the cards are read once, and only if they may have changed', async () => {
  const { stores, http, viewId, other, fieldIds, reads, cardTitles, list } = await openPage();
  // Kept from before the saves, because `afterBoardViewSaved` compares this table with the saved
  // one.
  const opened = stores.lists.tableOf(stores.pick.getState().shownViews()[0]!.custom_table_id)!;
  const before = reads();
  /** The number of times that the cards were read since `before`. */
  const expectReads = (count: number) => expect.poll(() => reads() - before).toBe(count);
  const save = async (body: Parameters<typeof saveView>[3]) =>
    afterBoardViewSaved(stores, await saveView(http, 'board', viewId, body), null, false);
  // A new name and colour field change no card titles, so this save must not read the cards. The
  // count of 1 below belongs to the next save.
  await save({ name: '新名', board_color_field_id: fieldIds.狀態! });
  await save({ board_title_picks: [`field:${fieldIds.狀態}`] });
  // 甲 is listed first and has no 狀態, so its title is null.
  await expect.poll(cardTitles).toEqual([null, '未付']);
  await expectReads(1);

  const hidden = await saveView(http, 'board', viewId, { table: { content_hidden: true } });
  // Passing the opened table makes the function read the lists again and compare the two tables.
  // Hiding the content changes the cards, which gives the second read.
  await afterBoardViewSaved(stores, hidden, opened, false);
  await expectReads(2);

  // This view is not selected, so deleting it adds no read. Deleting the selected view afterwards
  // gives the third.
  await deleteView(http, 'board', other);
  afterBoardViewDeleted(stores, { id: other, custom_table_id: opened.id });
  await deleteView(http, 'board', viewId);
  afterBoardViewDeleted(stores, { id: viewId, custom_table_id: opened.id });
  expect(stores.pick.getState().activeViewIds).toEqual([]);
  await expect.poll(() => list().loadingFirst).toBe(false);
  await expectReads(3);
});

test('the settings of a view send only changed values, and refer to the colour field by its index if the same save also sends the fields', async () => {
  const { stores, fieldIds } = await openPage();
  const [view] = stores.pick.getState().shownViews();
  const fields = createFieldListStore();
  fields.getState().load(stores.lists.tableOf(view!.custom_table_id)!);
  // Passed below as a function, so the same picks can be asked for both kinds of save.
  let sendsFields = false;
  const openedView = { ...view!, board_color_field_id: fieldIds.狀態! };
  const picks = boardViewPicks({ fields, sendsFields: () => sendsFields, editable: () => true, openedView });
  const color = picks.colorField.getState();
  const key = color.picked!.key;
  expect([picks.part.dirty(), picks.piece()]).toEqual([false, {}]);
  color.choose(null);
  expect([picks.part.dirty(), picks.piece()]).toEqual([true, { board_color_field_id: null }]);
  sendsFields = true;
  // The choice is still null, but it is sent under the other key once the save also sends the
  // fields.
  expect(picks.piece()).toEqual({ board_color_field_index: null });
  // Choosing the original field again leaves the colour unchanged, so the piece below contains
  // just the title picks.
  color.choose(key);
  picks.titlePicks.getState().choose([key, 'title']);
  expect(picks.piece()).toEqual({ board_title_picks: [`field:${fieldIds.狀態}`, 'title'] });
});

test('the device stores how cards are shown, and reads the settings of older versions', () => {
  const kept = new Map([['board:cardMode', 'masonry']]);
  const written: string[] = [];
  const open = () =>
    createBrowseModeStore({
      read: (key) => kept.get(key) ?? null,
      write(key, word) {
        written.push(key);
        // Imitates a full storage for the word `off`. The key is noted before the error, so
        // `written` also counts failed attempts.
        if (word === 'off') throw new DOMException('full');
        kept.set(key, word);
      },
      forget: (key) => void kept.delete(key),
    });
  expect(open().getState()).toMatchObject({ previewContent: true, autoHeight: true });
  const again = open();
  again.getState().setAutoHeight(true);
  // Changing a setting replaces the old key with the new ones, in two writes.
  expect([kept.has('board:cardMode'), written.length]).toEqual([false, 2]);
  again.getState().setAutoHeight(false);
  // The choice must hold for the open page even though it could not be stored.
  expect(again.getState().autoHeight).toBe(false);
});
