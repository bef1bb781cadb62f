/*
 * Checks how a batched list merges the site's responses with rows that are created, removed or
 * changed while reads are running. `openList` builds the list around a reader whose calls stay
 * pending, so a test decides when a read ends, in which order, and whether it fails. `answer` cuts
 * the response out of the complete list at the offset that the list asked for, so a wrong position
 * shows up as missing rows in `state()`. The tests therefore start a read without awaiting it,
 * respond, and then compare rows, count and tail.
 */
import { customDataRowShape, type CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { handCalls } from '@velmora/test-kit/hand-calls';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createListInUse } from '../../list-in-use/list-in-use';
import { createRowBatches, type RowBatch } from './row-batches';

const row = (id: string): CustomDataRow => v.parse(customDataRowShape, { id, custom_table_id: 't' });

/** A list that reads two rows at a time. The test responds to the reads. */
function openList(isCounted = true) {
  const reads = handCalls<[offset: number, askAnew: boolean], RowBatch>();
  const askedAgain: boolean[] = [];
  const inUse = createListInUse();
  const list = createRowBatches({
    batchSize: 2,
    positionOfCreated: () => 0,
    // Records the request without starting a read, so a test sees whether a repeat was asked for
    // and whether it was a quiet one.
    readFirstAgain: ({ quiet }) => askedAgain.push(quiet),
    read: reads,
    inUse,
  });
  return {
    list,
    inUse,
    askedAgain,
    asked: () => reads.calls.map(({ args: [offset] }) => offset),
    fail: (place = -1) => reads.at(place).fail(),
    /** Responds to a read with the rows in `ids`, one word for each. "?" is an invalid row, which is left out. */
    answer(ids: string, place = -1) {
      const all = ids.split(' ');
      const { args, answer } = reads.at(place);
      // An invalid row still takes its place here and in `sentRows`: for "a ? c d e" at offset 0,
      // two rows are sent and one arrives.
      const sent = all.slice(args[0], args[0] + 2);
      const rows = sent.filter((id) => id !== '?').map(row);
      return answer({ rows, sentRows: sent.length, rowCount: isCounted ? all.length : null });
    },
    state() {
      const { rows, rowCount, tail } = list.store.getState();
      return [rows.map(({ id }) => id).join(' '), rowCount, tail];
    },
  };
}

async function openedList(ids: string, isCounted = true) {
  const opened = openList(isCounted);
  // Not awaited, because the read cannot end before the response in the next line.
  void opened.list.readFirst();
  await opened.answer(ids);
  return opened;
}

test('reads all rows, and finds the right position if the list changes on the site', async () => {
  const { list, asked, answer, state } = await openedList('a b c d');
  expect(state()).toEqual(['a b', 4, 'more']);

  // Somebody has added a row at the top, so every row has moved down by one.
  void list.readNext();
  await answer('new a b c d');
  // Offset 2 has returned "b c". As b was already counted, `ahead` becomes 1, and with three
  // counted rows the next offset is 3 + 1 = 4. The count stays 4, because a read of later rows
  // does not update it.
  expect(state()).toEqual(['a b c', 4, 'more']);
  void list.readNext();
  await answer('new a b c d');
  expect(state()).toEqual(['a b c d', 4, 'ended']);
  expect(asked()).toEqual([0, 2, 4]);
});

test.each([true, false])('an invalid row does not end the list (counted: %s)', async (isCounted) => {
  const { list, answer, state } = await openedList('a ? c d e', isCounted);
  const count = isCounted ? 5 : null;
  expect(state()).toEqual(['a', count, 'more']);
  // The offsets are 1, 2 and 4: first "? c", then c again with d, then e. Without a count, the
  // list ends when one row is sent instead of two.
  while (list.store.getState().tail === 'more') {
    void list.readNext();
    await answer('a ? c d e');
  }
  expect(state()).toEqual(['a c d e', count, 'ended']);
});

test('only the response to the newest read is used, whatever the order', async () => {
  const { list, answer, state } = openList();
  const first = list.readFirst();
  const second = list.readFirst({ quiet: true });
  await answer('new', 1);
  await answer('old', 0);
  expect([await first, await second]).toEqual([{ kind: 'overtaken' }, { kind: 'answered' }]);
  expect(state()).toEqual(['new', 1, 'ended']);
  // The loud read set this flag but was overtaken, so the quiet read that replaced it has to clear
  // it.
  expect(list.store.getState().loadingFirst).toBe(false);
});

test('a row created here stays until the response to a read that was sent after it', async () => {
  const { list, answer, state } = await openedList('a b c');
  void list.readFirst({ quiet: true });
  // The row is noted with 2 reads sent, so the response to read 2 cannot remove it. It adds one to
  // the 3 rows that the site counts.
  list.addCreated(row('created'));
  await answer('a b c');
  expect(state()).toEqual(['created a b', 4, 'more']);

  // The position of the next rows is counted from those that the site has sent.
  void list.readNext();
  await answer('a b c');
  expect(state()).toEqual(['created a b c', 4, 'ended']);

  // Three counted rows are wanted, so a second request follows at offset 2. This is read 3, which
  // was sent after the row was created, so a response without that row now removes it.
  const reread = list.readFirst({ quiet: true, asManyAsNow: true });
  await answer('a b c d');
  await answer('a b c d');
  await reread;
  expect(state()).toEqual(['a b c d', 4, 'ended']);
});

test('after a failed read, the rows stay; if it was a background read, the end of the list stays too', async () => {
  const { list, answer, fail, state } = await openedList('a b c');
  void list.readNext();
  await fail();
  expect(state()).toEqual(['a b', 3, 'failed']);
  void list.retry();
  await answer('a b c');
  expect(state()).toEqual(['a b c', 3, 'ended']);

  void list.readFirst();
  await answer('a b c');
  void list.readFirst({ quiet: true });
  await fail();
  // A quiet failure puts back the last settled tail, which was 'more', while the loud failure
  // below sets 'ended'.
  expect(state()).toEqual(['a b', 3, 'more']);
  void list.readFirst();
  await fail();
  expect(state()).toEqual(['a b', 3, 'ended']);
});

test('later rows are read after a change has ended, and a read that may be older than it is repeated', async () => {
  const { list, asked, askedAgain, answer, state } = await openedList('a b c d');
  const changes = handCalls<[], string>();

  // The running read is ignored, and repeated when the change was saved.
  void list.readNext();
  const changed = list.change(changes);
  await answer('a b c d');
  // The ignored response settles nothing, so the tail stays 'reading' until the repeated read
  // ends.
  expect(state()).toEqual(['a b', 4, 'reading']);
  await changes.at(0).answer('saved');
  expect(await changed).toBe('saved');
  await answer('a b c d');
  expect(state()).toEqual(['a b c d', 4, 'ended']);
  expect([asked(), askedAgain]).toEqual([[0, 2, 2], []]);

  // A read was running during the first of two changes. It is repeated when both have ended.
  void list.change(changes);
  void list.change(changes);
  void list.readFirst({ quiet: true });
  await answer('a b c d');
  await changes.at(-2).answer('saved');
  expect(askedAgain).toEqual([]);
  await changes.at(-1).answer('saved');
  // Both changes plan the repeat, but it is requested once, when none is running. It is loud
  // because the response of the quiet read is already in the list.
  expect(askedAgain).toEqual([false]);
});

test('the response of a background read that began before a change does not revert it', async () => {
  const { list, answer, state, askedAgain } = await openedList('a b');
  const reread = list.readFirst({ quiet: true });
  await list.change(async () => list.remove('a'));
  expect(askedAgain).toEqual([true]);
  await answer('a b');
  expect([await reread, state()]).toEqual([{ kind: 'overtaken' }, ['b', 1, 'ended']]);
});

test('the count does not change when a row is removed that has already left the list on the site, unless it has only moved down', async () => {
  const { list, inUse, answer, state } = await openedList('a b');
  // Makes the background reads below keep the place of a, which the site no longer sends in the
  // first rows.
  inUse.setOpen(true);
  void list.readFirst({ quiet: true });
  await answer('b');
  expect(state()).toEqual(['a b', 1, 'ended']);
  list.remove('a');
  expect(state()).toEqual(['b', 1, 'ended']);

  void list.readFirst();
  await answer('a b c d');
  void list.readFirst({ quiet: true });
  await answer('b c d a');
  // The list was not read to its end, so a may still be further down and is still counted.
  // Removing it therefore lowers the count to 3.
  expect(state()).toEqual(['a b c', 4, 'more']);
  list.remove('a');
  expect(state()).toEqual(['b c', 3, 'more']);
});
