/*
 * Runs the history store and the restore store together, with requests that stay open until a test
 * answers or fails them by hand. Each test starts from `openOnA`, where record `a` has already
 * been read, so its own reads of records begin at index 1. The test then decides in which order
 * responses arrive. The callbacks of the restore store write to `told`, which shows their order,
 * while errors are read from the status of the history store.
 */
import type { HistoryRecord, RestoreAnswer, WholeHistoryRecord } from '@velmora/core/history/history-record';
import { HttpError } from '@velmora/core/http/http-client';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, test } from 'vitest';
import { createHistoryRestoreStore } from './history-restore-store';
import { createHistoryStore, type BeforeRestore } from './history-store';

const recordOf = (id: string) => ({ id, content: {} }) as WholeHistoryRecord;

async function openOnA(beforeRestore?: BeforeRestore) {
  const requests = {
    list: handCalls<[string], HistoryRecord[]>(),
    record: handCalls<[string, string], WholeHistoryRecord>(),
    restore: handCalls<[string, string], RestoreAnswer>(),
  };
  const told: string[] = [];
  const history = createHistoryStore({ requests, basePath: () => '/x', beforeRestore });
  const flow = createHistoryRestoreStore({
    history,
    onRestored: (_, { id }) => told.push(`restored ${id}`),
    onClose: () => told.push('closed'),
  }).getState;
  void flow().choose('a');
  await requests.record.at(0).answer(recordOf('a'));
  // The history store awaits `beforeRestore` before it sends the request, even if there is none,
  // so the call does not exist yet right after the button was pressed and has to be polled for.
  async function restoreSent() {
    await expect.poll(() => requests.restore.calls).toHaveLength(1);
    return requests.restore.at(0);
  }
  return { requests, told, history: history.getState, flow, restoreSent };
}

test('the record that was selected last is shown, and if it cannot be read, the previous one stays', async () => {
  const { flow, requests, history } = await openOnA();
  // These are the reads 1 to 3. Only `d` is still the newest when its response arrives, so the
  // late `c` is dropped and the failure of `b` sets no error.
  for (const id of ['b', 'c', 'd']) void flow().choose(id);
  await requests.record.at(3).answer(recordOf('d'));
  await requests.record.at(2).answer(recordOf('c'));
  await requests.record.at(1).fail();
  expect(history()).toMatchObject({ picked: { id: 'd' }, status: { error: '' } });
  void flow().choose('e');
  await requests.record.at(4).fail();
  expect(history()).toMatchObject({ picked: { id: 'd' }, status: { error: '讀不到這個版本。' } });
});

test('a record to which newer changes were added shows their time in the list', async () => {
  const { flow, requests, history } = await openOnA();
  void history().load();
  await expect.poll(() => requests.list.calls).toHaveLength(1);
  await requests.list.at(0).answer([{ ...recordOf('b'), created_at: '13:07' }]);
  void flow().choose('b');
  await requests.record.at(1).answer({ ...recordOf('b'), created_at: '13:11' });
  expect(history().records).toMatchObject([{ id: 'b', created_at: '13:11' }]);
});

test('the question restores the record for which it was asked, whatever is read behind it', async () => {
  const { flow, requests, told, restoreSent } = await openOnA();
  void flow().choose('b');
  // The record `b` is still being read, so `a` is remembered for the question. The response for
  // `b` then changes `picked`, but not what is restored.
  await flow().pressRestore(false, '有些欄位不會還原');
  await requests.record.at(1).answer(recordOf('b'));
  void flow().answerAsking(true);
  const restore = await restoreSent();
  await restore.answer({ record: recordOf('made'), skipped: ['技能'] });
  expect([restore.args[1], told]).toEqual(['a', ['restored a']]);
  expect(flow()).toMatchObject({ asking: false, skipped: ['技能'], nothingToDo: false });
  // `choose` clears the outcome before it requests the record, so this read needs no response.
  void flow().choose('a');
  expect(flow().skipped).toEqual([]);
});

test('closing waits for a running restore', async () => {
  const { flow, told, restoreSent } = await openOnA();
  void flow().pressRestore(false);
  flow().requestClose();
  await (await restoreSent()).answer({ record: recordOf('made'), skipped: [] });
  expect(told).toEqual(['restored a', 'closed']);
});

test('the reason of a refused restore stays visible, even if closing has waited for it', async () => {
  const { flow, history, told, restoreSent } = await openOnA();
  void flow().pressRestore(false);
  flow().requestClose();
  await (await restoreSent()).fail(new HttpError(422, '', { message: '名稱重複。' }));
  // A failed restore gives null instead of an answer, so the dialog stays open and the wait for
  // closing is forgotten. The next request to close finds no running restore and closes at once.
  expect([history().status.error, told]).toEqual(['名稱重複。', []]);
  flow().requestClose();
  expect(told).toEqual(['closed']);
});

test.each([
  { failure: new HttpError(422, '', { message: '名稱重複。' }), line: '名稱重複。' },
  { failure: new HttpError(500, '', { message: 'Server Error' }), line: '還原失敗' },
])('a refused restore shows $line', async ({ failure, line }) => {
  const { flow, history, told, restoreSent } = await openOnA();
  void flow().pressRestore(false);
  await (await restoreSent()).fail(failure);
  expect([history().status, told]).toEqual([{ busy: false, error: line }, []]);
});

test('`beforeRestore` can prevent the request', async () => {
  const { flow, history, requests } = await openOnA(() => Promise.reject(new Error('內文還沒存起來。')));
  // This can be awaited, because the refusal ends the restore before there is a request that the
  // test would have to answer.
  await flow().pressRestore(false);
  expect([history().status.error, requests.restore.calls]).toEqual(['內文還沒存起來。', []]);
});
