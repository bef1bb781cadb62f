import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { readViews } from '@velmora/core/table-view/view-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { createLinkedRowStack } from './linked-row-stack';
import { createLinkedRowViews } from './linked-row-views';
import { openLinkedRow } from './use-linked-row-stack';

/** A board with the rows p, a, b and c, of which p is open. Another table has no board, but a dataset. */
async function openPage() {
  const { site, http } = await openSite();
  const { customData } = site.services;
  const rows = ['p', 'a', 'b', 'c'].map((id) => ({ id, title: id }));
  customData.makeTable({ name: '書', rows, views: ['board'] });
  customData.makeTable({ name: '人', rows: [{ id: 'd' }, { id: 'e' }], views: ['dataset'] });
  const board = await readViews(http, 'board');
  const told: string[] = [];
  const asked: string[] = [];
  const views = createLinkedRowViews({
    kind: 'board',
    own: { listed: () => board.data, projects: () => board.projects },
    readOther(kind) {
      // Noted before the request, so a second read of the same list would show up here.
      asked.push(kind);
      return readViews(http, kind);
    },
  });
  const stack = createLinkedRowStack({
    open: (rowId) => openLinkedRow(http, views, rowId),
    pageRowId: () => 'p',
    onLinkedRowSaved: ({ title }) => told.push(`saved ${title}`),
  });
  // By default `requestClose` leaves the entry in the stack, like a dialog that refuses to close.
  const dialogOf = (name: string, requestClose = async () => {}) => ({
    requestClose,
    async readAgain() {
      told.push(`reread ${name}`);
    },
  });
  stack.hold(null, dialogOf('p'));
  const entries = () => stack.store.getState().entries;
  return {
    site,
    http,
    stack,
    told,
    dialogOf,
    asked,
    entries,
    open: () =>
      entries()
        .map(({ row }) => row.id)
        .join(' '),
  };
}

test('the row that was pressed last opens, and pressing a row that is already open returns to it', async () => {
  const { site, stack, open, told } = await openPage();
  // The read of a is held back until b is open. When a then arrives it is no longer the newest
  // press, so it is dropped.
  const reading = site.hold(rowEndpoints.read);
  const first = stack.open('a');
  await reading.arrived();
  await stack.open('b');
  reading.release();
  await first;
  expect([await stack.open('gone'), open()]).toEqual([false, 'b']);
  const closing = stack.open('c');
  expect(stack.store.getState().isReading).toBe(true);
  stack.stopReading();
  expect([await closing, open(), stack.store.getState().isReading]).toEqual([true, 'b', false]);

  await stack.open('a');
  await stack.open('c');
  // Keys are only used up by rows that were really added: b is 1, a is 2 and c is 3. The late a,
  // the missing row and the stopped c took none.
  expect([open(), stack.isTop(null), stack.isTop(3)]).toEqual(['b a c', false, true]);
  await stack.open('b');
  expect(open()).toBe('b');
  await stack.open('p');
  // Row p is not an entry, so returning to it closes b, and the dialog under the key null reads
  // again.
  expect([open(), told, stack.isTop(null)]).toEqual(['', ['reread p'], true]);
});

test('dialogs are closed from the top, until one stays open, and the one below reads its row again', async () => {
  const { stack, open, entries, told, dialogOf } = await openPage();
  for (const id of ['a', 'b', 'c']) await stack.open(id);
  const [a, b, c] = entries().map(({ key }) => key);
  stack.hold(
    c!,
    dialogOf('c', async () => stack.closed(c!)),
  );
  stack.hold(b!, dialogOf('b'));
  stack.hold(a!, dialogOf('a'));
  await stack.closeAbove(null);
  // Dialog c closes and b is read again. Then b stays open, which ends the loop before a is asked.
  expect([open(), told]).toEqual(['a b', ['reread b']]);

  // The dialog above may have changed the row below through a link.
  stack.closed(b!);
  stack.saved(a!, { ...entries()[0]!.row, title: 'a2' });
  expect([entries()[0]!.row.title, told.slice(1)]).toEqual(['a2', ['reread a', 'saved a2']]);

  stack.empty();
  expect([open(), stack.isTop(a!)]).toEqual(['', false]);
});

test('if the page has no view for a row, it opens in a view of another kind, whose list is read once', async () => {
  const { stack, entries, asked } = await openPage();
  await stack.open('d');
  await stack.open('e');
  expect(entries().map(({ view }) => view.kind)).toEqual(['dataset', 'dataset']);
  // The page's own kind is skipped and the dataset list already has a view, so the calendar list
  // is not requested.
  expect(asked).toEqual(['dataset']);
});
