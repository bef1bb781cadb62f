/*
 * Checks the dialog of a row in the dataset page and its actions, without a site or React.
 * `openPage` connects the row box to a small grid store, and to requests and list reads that the
 * tests answer by hand, so late and failed answers can be placed exactly. Each opening of the
 * dialog has a key, which a save hands back with its response. By that key the box decides whether
 * the response belongs to the dialog that is open now, while the grid takes the row in either
 * case.
 */
import { customDataRowShape, type CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { TABLE_VIEW_SHAPES } from '@velmora/core/table-view/table-view';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { handHttp } from '@velmora/test-kit/hand-http';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { createTrashedRowBoxStore } from '../../custom-data/trashed-row-box';
import { createDatasetRowBox } from './row-box';
import { createRowBoxControls } from './row-box-controls';

/**
 * Parsed with the real shape, so a row that the program would refuse fails here. The title is the
 * id unless another is given.
 */
const row = (id: string, title = id, table = 't'): CustomDataRow =>
  v.parse(customDataRowShape, { id, title, custom_table_id: table });
const viewOf = (id: string, table: string) =>
  v.parse(TABLE_VIEW_SHAPES.dataset, { id, name: id, custom_table_id: table, is_mine: true });

/** A page that shows the view v of the table t, with the rows a and b. There is another view w of the table u. */
function openPage() {
  const { http, requests } = handHttp();
  const grid = createStore(() => ({ rows: [row('a'), row('b')] }));
  // This object is changed during a test. The functions below read it when they are called, so a
  // new view or state takes effect without a new box.
  const page = { view: viewOf('v', 't'), state: 'rows' as RowState, lists: handCalls<[], void>() };
  const listed = [page.view, viewOf('w', 'u')];
  const trashedBox = createTrashedRowBoxStore({
    steps: { restore: async () => {}, forceDelete: async () => {} },
    run() {},
  });
  const setRows = (change: (rows: CustomDataRow[]) => CustomDataRow[]) =>
    grid.setState(({ rows }) => ({ rows: change(rows) }));

  const box = createDatasetRowBox({
    http,
    rows: {
      rows: () => grid.getState().rows,
      subscribe: grid.subscribe,
      change: {
        // Swaps the row with the same id and changes nothing if the grid has none.
        replace: (fresh) => setRows((rows) => rows.map((held) => (held.id === fresh.id ? fresh : held))),
        // Puts the row in front without looking for one with the same id, so a second call for one
        // row would show it twice.
        created: (created) => setRows((rows) => [created, ...rows]),
      },
    },
    viewId: () => page.view.id,
    tableId: () => page.view.custom_table_id,
    views: { open: () => page.view, listed: () => listed, projects: () => [] },
    shownState: () => page.state,
    trashedBox,
    // The owner of a new row, which the first test finds again in the draft.
    owner: () => ({ id: 'lin', name: '林怡君' }),
    link: {
      ensureLoaded: page.lists,
      lists: (id) => listed.some((view) => view.id === id),
      // Following a link changes the view of the page, and with it the table that `tableId`
      // returns. The view must be one of the listed ones.
      async shown(id) {
        page.view = listed.find((view) => view.id === id)!;
      },
    },
  });
  box.start();
  // Records changes only, a closing as null. A dialog that passes directly from one row to the
  // next leaves no null between them.
  const openRows: (string | null)[] = [];
  box.store.subscribe(({ openRowId }, before) => {
    if (openRowId !== before.openRowId) openRows.push(openRowId);
  });
  return {
    page,
    box,
    trashedBox,
    requests,
    openRows,
    titles: () => grid.getState().rows.map(({ title }) => title),
    key: () => box.store.getState().key,
    opened: () => box.store.getState().openRowId,
  };
}

test('the dialog of a new row stays open when it was saved, and the row is read again when the dialog closes', async () => {
  const { box, requests, titles, key, opened } = openPage();
  box.open.draft();
  const opening = key();
  expect(box.row()).toMatchObject({ id: null, custom_table_id: 't', owner: { name: '林怡君' } });
  // A second request while the new row is open begins no new opening, as the unchanged key below
  // shows.
  box.open.draft();
  box.copies.saved(row('new', ''), opening);
  // The first save gave the draft its id and put it in the grid. This one has the same key and
  // replaces that row, so the grid has three rows and not four.
  box.copies.saved(row('new', '潮'), opening);
  expect([opened(), key(), titles()]).toEqual(['new', opening, ['潮', 'a', 'b']]);

  box.close.quietly();
  // Closing the dialog has sent a read of the row. Its answer still reaches the grid, although the
  // dialog is gone.
  await requests.at(0).answer(row('new', '潮間帶'));
  expect([opened(), titles()]).toEqual([null, ['潮間帶', 'a', 'b']]);
});

test('the response to a save of a closed dialog is not taken for the new row that is open', () => {
  const { box, titles, key } = openPage();
  box.open.line(row('a'));
  const before = key();
  box.close.quietly();
  box.open.draft();
  // The key is that of the closed dialog. The title goes to row a in the grid, but the open draft
  // keeps its null id instead of becoming row a.
  box.copies.saved(row('a', '晚到的標題'), before);
  expect([box.row()?.id, titles()]).toEqual([null, ['晚到的標題', 'b']]);
});

test('a row that is moved to another table is shown in a view of that table, or closed', () => {
  const { box, opened, key } = openPage();
  box.open.line(row('a'));
  // Table u has the listed view w, so the dialog stays open and shows the row in that view.
  box.copies.saved(row('a', 'a', 'u'), key());
  expect([opened(), box.store.getState().boxView?.id]).toEqual(['a', 'w']);
  // No listed view belongs to this table, so there is nothing to show the row in.
  box.copies.saved(row('a', 'a', 'unlisted'), key());
  expect(opened()).toBeNull();

  // Created in another table, it is neither in the grid nor in the address.
  box.open.draft();
  // The page still shows table t, and the draft was saved in u. The row stays open but is marked
  // as created elsewhere.
  box.copies.saved(row('away', '', 'u'), key());
  expect(box.store.getState()).toMatchObject({ openRowId: 'away', createdElsewhere: true });
});

test('a link opens its row in its view, unless something else was opened meanwhile', async () => {
  const { page, box, requests, openRows, opened } = openPage();
  box.open.line(row('a'));
  const followed = box.openFromLink('far', 'w');
  // The link waits for the lists first, and asks for the row after that. The answers have to be
  // given in this order.
  await page.lists.at(0).answer();
  await requests.at(0).answer(row('far', '遠', 'u'));
  expect([await followed, openRows]).toEqual(['opened', ['a', 'far']]);
  // The row is already open, so the link succeeds without another answer from the test.
  expect(await box.openFromLink('far', null)).toBe('opened');

  const late = box.openFromLink('b', 'v');
  // Closing the dialog while the lists are being read counts as something the person did, so the
  // link gives up. `unreadKey` stays null, as nothing has failed.
  box.close.quietly();
  await page.lists.at(1).answer();
  expect([await late, opened(), box.store.getState().unreadKey]).toEqual(['unread', null, null]);

  const gone = box.openFromLink('gone', 'v');
  await page.lists.at(2).answer();
  // The latest request is the one for this row. Its failure is a real one, so the key is kept in
  // `unreadKey`.
  await requests.at(-1).fail();
  expect([await gone, box.store.getState().unreadKey]).toEqual(['unread', 'gone']);
});

test('a row in the trash has its own dialog, and is not opened by links', async () => {
  const { page, box, trashedBox, opened } = openPage();
  page.state = 'trash';
  box.open.line(row('a'));
  expect([opened(), trashedBox.getState().trashedRow?.id]).toEqual([null, 'a']);
  // Row b is in the grid, but the page shows the trash, so the address opens no dialog and b is
  // noted as unread.
  await box.open.fromAddress('b', () => true);
  expect([opened(), box.store.getState().unreadKey]).toEqual([null, 'b']);
});

test('丟到垃圾桶 first saves what was typed, and reports a refusal', async () => {
  const { box, opened } = openPage();
  const log: string[] = [];
  let isRefused = false;
  const step = (name: string) => async (rowId: string) => {
    // Logged before the refusal is thrown, so a refused step also leaves its line, with the row
    // that the dialog showed at that moment.
    log.push(`${name} ${rowId}, box on ${opened()}`);
    if (isRefused) throw new Error('沒有權限');
  };
  const { leave } = createRowBoxControls({
    steps: {
      pin: step('pin'),
      unpin: step('unpin'),
      archive: step('archive'),
      unarchive: step('unarchive'),
      trash: step('trash'),
    },
    rowBox: box,
    // Just sends. The error that `leave` throws on for the real page comes back through here and
    // is caught in `leave`.
    takeOff: (rowId, send) => send(rowId),
    onRefused: (error) => log.push(String(error)),
  });
  // The comma expression writes the log line first and then returns whether the edits were sent.
  const sendEdits = (isSent: boolean) => async () => (log.push(`edits, box on ${opened()}`), isSent);

  // No row is open yet, so the action ends before it asks for the edits, and the log stays empty.
  await leave.trash(sendEdits(true));
  box.open.line(row('a'));
  // The edits could not be sent, so the step is not taken and the dialog stays on row a.
  await leave.trash(sendEdits(false));
  expect(log).toEqual(['edits, box on a']);
  isRefused = true;
  await leave.trash(sendEdits(true));
  // The first line is from the attempt before. The rest shows the order: edits are sent with the
  // dialog open, the dialog closes, the step runs, and then the refusal is reported.
  expect(log.slice(1)).toEqual(['edits, box on a', 'trash a, box on null', 'Error: 沒有權限']);
});
