/*
 * Drives the table list store through reads that the test answers by hand, so that resets and
 * saves can fall in the middle of a request. `openList` queues each request in `waiting`, and
 * `answer` settles the oldest one. The last test goes through `tableListReadsOver` instead, with a
 * fake client that counts its reads.
 */
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableListAnswer } from '@velmora/core/custom-table/table/table-endpoints';
import type { HttpClient } from '@velmora/core/http/http-client';
import { expect, test } from 'vitest';
import { createTableListStore, tableListReadsOver } from './table-list-store';

const table = (name: string, id = name, fields: unknown[] = []) => ({ id, name, fields }) as CustomTable;

function openList() {
  const waiting: { resolve(answer: TableListAnswer): void; reject(error: Error): void }[] = [];
  const read = () => new Promise<TableListAnswer>((resolve, reject) => waiting.push({ resolve, reject }));
  const list = createTableListStore();
  // A table whose id differs from its name is shown with both, so name A with id 2 becomes 'A2'.
  const names = () => list.getState().tables.map(({ name, id }) => (name === id ? name : `${name}${id}`));
  const answer = (...data: CustomTable[]) => waiting.shift()!.resolve({ data, projects: [] });
  return { list, state: list.getState, waiting, read, answer, names };
}

test('callers share one read, and if it fails, the list stays as it was', async () => {
  const { state, waiting, read, answer, names } = openList();
  const both = Promise.all([state().reload(read), state().ensureLoaded(read)]);
  expect(waiting).toHaveLength(1);
  answer(table('A'));
  await both;
  await state().ensureLoaded(read);
  expect(waiting).toHaveLength(0);

  const failed = state().reload(read);
  waiting.shift()!.reject(new Error('offline'));
  await expect(failed).rejects.toThrow('offline');
  expect([names(), state().loaded]).toEqual([['A'], true]);

  // `reset` lets go of the running read, so the next `reload` sends its own request. The first
  // answer then belongs to the forgotten read and must leave the list empty.
  const forgotten = state().reload(read);
  state().reset();
  const next = state().reload(read);
  answer(table('A'));
  await forgotten;
  expect([names(), state().loaded]).toEqual([[], false]);
  answer(table('B'));
  await next;
  expect(names()).toEqual(['B']);
});

test('a table has the position that the site gives it, and an older response does not change that', async () => {
  const { state, waiting, read, answer, names } = openList();
  const first = state().reload(read);
  answer(table('A'), table('C'));
  await first;
  state().add(table('B'));
  // Equal names are ordered by id, and '2' sorts before 'A', so this table comes first.
  state().add(table('A', '2'));
  state().put(table('D'));
  expect(names()).toEqual(['A2', 'A', 'B', 'C']);

  const again = state().reload(read);
  const saved = table('B', 'B', [{ id: 1 }]);
  state().put(saved);
  expect(state().tables[2]).toBe(saved);
  answer(table('A'), table('B'));
  // The save replaced the `tables` array during the read, so `load` drops this answer and asks
  // again. The second request is sent a few microtasks later, hence the poll.
  await expect.poll(() => waiting.length).toBe(1);
  expect(state().tables[2]).toBe(saved);
  answer(saved);
  await again;
  expect(state().tables).toEqual([saved]);
});

test('a list that was read offline is read again by the next app', async () => {
  const { list, state } = openList();
  let [online, siteIsGone, reads] = [false, false, 0];
  const http = {
    async json() {
      reads += 1;
      // Going offline in the middle of the read makes `wasOnline` true but the second check false,
      // which still marks the list as read from the device.
      if (siteIsGone) online = false;
      return { data: [] };
    },
  } as unknown as HttpClient;
  const { ensureLoaded, leave } = tableListReadsOver(list, http, () => online);
  await ensureLoaded();
  leave();
  expect(state().loaded).toBe(false);
  [online, siteIsGone] = [true, true];
  await ensureLoaded();
  leave();
  expect(state().loaded).toBe(false);
  [online, siteIsGone] = [true, false];
  await ensureLoaded();
  leave();
  await ensureLoaded();
  // The first two lists expire on `leave`. The third was read online throughout, so the fourth
  // `ensureLoaded` sends nothing.
  expect(reads).toBe(3);
});
