/*
 * Runs row actions against the bare store, without React, and looks at the busy rows, the error
 * and the open question while actions are pending and after they end.
 */
import { expect, test } from 'vitest';
import { createRowActs } from './row-acts';

interface Row {
  id: number;
}

const failing = () => Promise.reject(new Error('no answer'));

test('actions on two rows run at the same time, and a failure is shown', async () => {
  const acts = createRowActs<Row>();
  let respond = () => {};
  const slow = acts.run({ id: 1 }, () => new Promise<void>((done) => (respond = done)), '核准失敗');
  const failed = acts.run({ id: 2 }, failing, '移除失敗');
  // Both ids are there before anything is awaited, because `run` marks its row synchronously.
  expect([...acts.store.getState().busyIds]).toEqual([1, 2]);
  expect(await failed).toBe(false);
  expect(acts.store.getState()).toMatchObject({ busyIds: new Set([1]), error: '移除失敗' });
  respond();
  expect(await slow).toBe(true);
  expect(acts.store.getState().busyIds.size).toBe(0);
  // Each run clears the old error when it starts, so a success leaves none.
  await acts.run({ id: 1 }, async () => {}, '');
  expect(acts.store.getState().error).toBe('');
});

test('a question is closed before its action starts, and the action needs an open question', async () => {
  const acts = createRowActs<Row>();
  const seen: unknown[] = [];
  const act = async (row: Row) => void seen.push(row.id, acts.store.getState().asking);
  expect(await acts.runAsked(act, '')).toBe(false);
  acts.ask({ id: 3 });
  expect(await acts.runAsked(act, '')).toBe(true);
  // The null shows that the question was already closed when the action read the store.
  expect(seen).toEqual([3, null]);
});
