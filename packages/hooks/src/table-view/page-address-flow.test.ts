/*
 * Runs the address flow against a small model of a page: a list of selected views, an open row,
 * dialogs, stored text and a browser history kept as an array with a position. `visit` starts the
 * flow at an address, and each test then acts as the person, the browser or the site. The flow
 * hears of changes through listeners and `addressChanged`, as on a real page. Reads of the list
 * stay pending until `listRead` or `listFails`, so tests can act in between.
 */
import { createListeners } from '@velmora/core/async/listeners';
import type { RowOpening } from '@velmora/core/table-view/address-ports';
import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, test } from 'vitest';
import { createOpenBoxes } from './open-boxes';
import { createPageAddressFlow } from './page-address-flow';

interface Visit {
  at: string;
  /**
   * The raw text in the memory, which need not be valid JSON.
   */
  kept?: string;
  page?: TableViewKind;
  offline?: boolean;
  /** The result of opening each row. The default is `opened`. */
  rows?: Record<string, RowOpening>;
}

/**
 * The views that exist while online. Other ids, such as `gone`, count as missing.
 */
const LISTED = ['a', 'b', 'c'];

/** A page with views and its own browser history. The test decides when its list is read. */
function visit({ at, kept, page = 'board', offline = false, rows = {} }: Visit) {
  const memory = new Map(kept === undefined ? [] : [[`${page}:lastView`, kept]]);
  const history = [at];
  let position = 0;
  const picks = createListeners<[readonly string[]]>();
  const boxes = createListeners<[string | null]>();
  const lists = handCalls<[], void>();
  let picked: readonly string[] = [];
  let openRow: string | null = null;
  const openBoxes = createOpenBoxes();
  let closes = 0;
  let nothingFound = 0;
  const shownPath = () => history[position]!;

  const pick = (ids: readonly string[]) => {
    // Must be set before the listeners are told, because the flow reads `pickedIds` again while it
    // handles the change.
    picked = ids;
    picks.tell(ids);
  };
  const showRow = (id: string | null) => {
    if (id === openRow) return;
    openRow = id;
    boxes.tell(id);
  };
  const moved = () => flow.addressChanged(readPagePath(page, shownPath()));

  const flow = createPageAddressFlow({
    page,
    pick: {
      pickedIds: () => picked,
      choose(id) {
        pick(id === null ? [] : [id]);
        // A dataset closes its row inside `choose`, so the flow is told of the row while it is
        // still selecting the view.
        if (page === 'dataset') showRow(null);
      },
      ...(page !== 'dataset' && { tick: pick }),
      lists: (id) => offline || LISTED.includes(id),
      ensureLoaded: lists,
      subscribe: picks.on,
    },
    row: {
      opened: () => openRow,
      async open(id) {
        const opening = rows[id] ?? 'opened';
        if (opening === 'opened') showRow(id);
        return opening;
      },
      close() {
        // Counted even if no row is open, so that a test can see the flow cancel a row that is
        // still being read.
        closes++;
        showRow(null);
      },
      putAway: () => showRow(null),
      subscribe: boxes.on,
    },
    writer: {
      shownPath,
      write(path, { replace }) {
        if (path === shownPath()) return;
        // A push moves on first and then overwrites from there, dropping the entries ahead; a
        // replacement overwrites the current entry. From `/board` at 0, pushing `/board/a` gives
        // two entries and position 1.
        if (!replace) position++;
        history.splice(position, history.length, path);
        // The flow hears of its own write only after `write` has returned. Until then `shownPath`
        // is ahead of the last address it was told.
        queueMicrotask(moved);
      },
    },
    memory: { read: (key) => memory.get(key) ?? null, write: (key, value) => void memory.set(key, value) },
    opening: readPagePath(page, at),
    openBoxes,
    onNothingFound() {
      nothingFound++;
    },
  });
  const stop = flow.start();

  return {
    flow,
    stop,
    pick,
    showRow,
    history,
    memory,
    path: shownPath,
    picked: () => picked,
    openRow: () => openRow,
    closes: () => closes,
    nothingFound: () => nothingFound,
    kept: () => memory.get(`${page}:lastView`),
    settling: () => flow.store.getState().settling,
    openBox: (newViewBox = true) => openBoxes.setState({ newViewBox }),
    async listRead() {
      // Taking the calls out answers each one once. A read that starts meanwhile waits for the
      // next `listRead`.
      for (const call of lists.calls.splice(0)) await call.answer();
    },
    async listFails() {
      for (const call of lists.calls.splice(0)) await call.fail();
    },
    // Moves like Back or Forward, without the writer, so the flow does not take the change for its
    // own.
    async go(steps: number) {
      position += steps;
      moved();
      await settled();
    },
  };
}

/**
 * A timer runs after the pending microtasks, so queued address changes and row openings are
 * finished by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test.each([
  { kept: '["a"]', at: '/board', path: '/board/a', picked: ['a'] },
  { kept: '"a"', at: '/board', path: '/board/a', picked: ['a'] },
  { kept: '["a","b"]', at: '/board', path: '/board', picked: ['a', 'b'] },
  { kept: '["a","b"]', at: '/board/data/r', path: '/board/data/r', picked: ['a', 'b'] },
  { kept: '["a"]', at: '/board/data/r', path: '/board/data/r', picked: [] },
  { kept: '["a","gone"]', at: '/board', path: '/board/a', picked: ['a'], left: '["a"]' },
  { kept: '["a","gone"]', at: '/board', offline: true, path: '/board', picked: ['a', 'gone'] },
  { kept: '["gone"]', at: '/board', path: '/board', picked: [], left: '[]' },
  { kept: '["","a",7,"a"]', at: '/board', path: '/board/a', picked: ['a'], left: '["","a",7,"a"]' },
  { kept: 'a', at: '/board', path: '/board', picked: [], left: 'a' },
  { kept: '["a","b"]', page: 'dataset' as const, at: '/dataset', path: '/dataset', picked: [] },
])('with $kept stored by the last visit, $at shows $picked', async ({ path, picked, left, ...options }) => {
  const page = visit(options);
  await page.listRead();
  // A single restored view is first written to the address, and following that address waits for
  // the list again.
  await page.listRead();
  expect([page.path(), page.picked(), page.settling()]).toEqual([path, picked, false]);
  // Restoring replaces the entry, so Back does not lead to the address without the view.
  expect(page.history).toHaveLength(1);
  expect(page.kept()).toBe(left ?? options.kept);
});

test('a choice of the person replaces the views of the last visit', async () => {
  const picker = visit({ at: '/board', kept: '["a"]' });
  expect(picker.settling()).toBe(true);
  picker.pick(['b']);
  expect(picker.settling()).toBe(false);
  await picker.listRead();
  expect([picker.path(), picker.picked(), picker.kept()]).toEqual(['/board/b', ['b'], '["b"]']);

  const boxOpener = visit({ at: '/board', kept: '["a","b"]' });
  // An open dialog ends the restoring: both views are listed, yet none is ticked.
  boxOpener.openBox();
  await boxOpener.listRead();
  expect([boxOpener.picked(), boxOpener.settling()]).toEqual([[], false]);

  const leaver = visit({ at: '/board', kept: '["a","gone"]' });
  leaver.flow.leave();
  await leaver.listRead();
  expect([leaver.path(), leaver.picked(), leaver.kept()]).toEqual(['/board', [], '["a","gone"]']);
});

test('while a dialog is open, a view that others have deleted stays in the address', async () => {
  const page = visit({ at: '/board/a' });
  await page.listRead();
  page.openBox();
  // The change of address is owed, not lost: it is written when the dialog closes.
  page.pick([]);
  expect(page.path()).toBe('/board/a');
  page.openBox(false);
  expect(page.path()).toBe('/board');
});

test('an address with the settings of a view stops restoring the last visit', async () => {
  const page = visit({ at: '/board', kept: '["a"]' });
  page.history.push('/board/setting/b');
  await page.go(1);
  await page.listRead();
  expect([page.settling(), page.picked()]).toEqual([false, []]);
});

test('an address selects its view once the page has listed it', async () => {
  const page = visit({ at: '/board/a/data/r' });
  // Nothing is selected yet, but `homePath` already names the view that waits for the list.
  expect([page.settling(), page.flow.homePath()]).toEqual([true, '/board/a']);
  await page.listRead();
  expect([page.picked(), page.kept(), page.settling()]).toEqual([['a'], '["a"]', false]);
  expect(page.history).toEqual(['/board/a/data/r']);

  // Only the view is taken out of the address. The row stays, and nothing is stored, because no
  // view was selected.
  const unlisted = visit({ at: '/board/gone/data/r' });
  await unlisted.listRead();
  expect([unlisted.history, unlisted.picked(), unlisted.kept()]).toEqual([['/board/data/r'], [], undefined]);

  // A message is shown if a link opens nothing. On a board, a row can be opened without its view, but not in a dataset.
  const told = async (link: Visit) => {
    const opened = visit(link);
    await opened.listRead();
    return opened.nothingFound();
  };
  expect(unlisted.nothingFound()).toBe(0);
  expect(await told({ at: '/board/gone' })).toBe(1);
  expect(await told({ at: '/dataset/gone/data/r', page: 'dataset' })).toBe(1);

  // Whether the view exists is only known later.
  const unread = visit({ at: '/board/a' });
  await unread.listFails();
  expect([unread.path(), unread.picked(), unread.settling()]).toEqual(['/board/a', ['a'], false]);
  const offline = visit({ at: '/board/new', offline: true });
  await offline.listRead();
  expect([offline.path(), offline.picked(), offline.nothingFound()]).toEqual(['/board/new', ['new'], 0]);

  const overtaken = visit({ at: '/board/a' });
  // The choice makes the flow forget `a`, so the later answer of the list selects nothing. Two
  // views cannot be named in one address, which leaves `/board`.
  overtaken.pick(['b', 'c']);
  await overtaken.listRead();
  expect([overtaken.path(), overtaken.picked()]).toEqual(['/board', ['b', 'c']]);
});

test('selecting a view changes the address, and Back returns to the previous ones', async () => {
  const page = visit({ at: '/board' });
  await page.listRead();
  page.pick(['a']);
  page.pick(['a', 'b']);
  page.pick(['b']);
  await settled();
  // `a` gives `/board/a`, both together give `/board`, and `b` gives `/board/b`, each as its own
  // entry.
  expect(page.history).toEqual(['/board', '/board/a', '/board', '/board/b']);

  await page.go(-1);
  expect([page.picked(), page.kept()]).toEqual([[], '[]']);
  await page.go(-1);
  await page.listRead();
  expect([page.picked(), page.kept()]).toEqual([['a'], '["a"]']);
  expect(page.history).toHaveLength(4);
});

test('opening a row changes the address too, and Back closes and opens rows', async () => {
  const page = visit({ at: '/board' });
  page.pick(['a']);
  page.showRow('r1');
  await settled();
  expect(page.path()).toBe('/board/a/data/r1');
  await page.go(-1);
  expect([page.openRow(), page.path()]).toEqual([null, '/board/a']);
  await page.go(1);
  expect(page.openRow()).toBe('r1');
  page.showRow(null);
  await settled();
  // Forward returned to the entry of `r1` at position 2, and closing the row added `/board/a`
  // after it instead of going back.
  expect(page.history).toEqual(['/board', '/board/a', '/board/a/data/r1', '/board/a']);

  // When the page itself changes the address, no dialog is closed, because it may show a new row.
  expect(page.closes()).toBe(1);

  page.stop();
  page.showRow('r2');
  expect(page.path()).toBe('/board/a');
});

test('if Back is pressed while a row is being read, it does not open', async () => {
  const page = visit({ at: '/board', rows: { slow: 'unread' } });
  page.history.push('/board/data/slow');
  await page.go(1);
  // No row is open, but the address before had one, so `close` is still called.
  await page.go(-1);
  expect(page.closes()).toBe(1);
});

test('only a row that no view shows is removed from the address', async () => {
  const rows = { hidden: 'no-view', broken: 'unread' } as const;
  const hidden = visit({ at: '/board/data/hidden', rows });
  await settled();
  expect(hidden.history).toEqual(['/board']);

  const broken = visit({ at: '/board/data/broken', rows });
  await settled();
  expect(broken.path()).toBe('/board/data/broken');
});

test('if a link to another view closes a dialog, that adds no entry to the browser history', async () => {
  // `r2` never opens, so the closing of `r1` is the only change of the row after the link.
  const page = visit({ at: '/dataset/a', page: 'dataset', rows: { r2: 'unread' } });
  await page.listRead();
  page.showRow('r1');
  await settled();
  page.history.push('/dataset/b/data/r2');
  await page.go(1);
  // Selecting `b` closes `r1`. If the flow reacted to that, it would push `/dataset/b` and lose
  // `r2` from the address.
  await page.listRead();
  expect([page.picked(), page.openRow()]).toEqual([['b'], null]);
  expect(page.history).toEqual(['/dataset/a', '/dataset/a/data/r1', '/dataset/b/data/r2']);
});
