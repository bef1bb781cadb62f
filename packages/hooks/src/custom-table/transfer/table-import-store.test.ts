/*
 * Runs the import store against checks and starts that the test settles by hand, in whatever order
 * a case needs. `openImport` keeps the pending checks by file name and the starts in call order,
 * and counts the calls of `onStarted`. The cases cover answers that arrive after another file was
 * selected, and what a failure leaves behind. The last test covers the transfer store, which holds
 * the import of a tab.
 */
import { NoResponseError } from '@velmora/core/http/request-failures';
import type { ImportFacts } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { transferEndpoints } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { START_UNSURE } from '@velmora/core/custom-table/transfer/transfer-words';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createTableImportStore, importSettingsOf, mayStartImport } from './table-import-store';
import { createTableTransferStore } from './table-transfer-store';

const fileOf = (name: string, size = 1) => new File(['x'.repeat(size)], name);
const factsOf = (import_id: string, known_fields = ['標題']) =>
  v.parse(transferEndpoints.check.answer, { import_id, known_fields, row_count: 1 });

function answerLater<Value>() {
  let resolve!: (value: Value) => void;
  let reject!: (reason: Error) => void;
  // The executor runs before the constructor returns, so both functions are assigned by the time
  // they are handed out.
  const promise = new Promise<Value>((...settle) => ([resolve, reject] = settle));
  return { promise, resolve, reject };
}

function openImport() {
  const checks = new Map<string, ReturnType<typeof answerLater<ImportFacts>>>();
  const starts: (ReturnType<typeof answerLater<void>> & { id: string })[] = [];
  let told = 0;
  const store = createTableImportStore({
    check: ({ name }) => {
      const answer = answerLater<ImportFacts>();
      checks.set(name, answer);
      return answer.promise;
    },
    start: (id) => {
      const answer = { id, ...answerLater<void>() };
      starts.push(answer);
      return answer.promise;
    },
    onStarted: () => told++,
  });
  // With the initial modes this gives options 'ignore' and people ['email', 'name'].
  const settings = () => importSettingsOf(store.getState(), true);
  return { state: store.getState, checks, starts, told: () => told, settings };
}

test('only the shown file can be imported', async () => {
  const { state, checks } = openImport();
  const { take } = state();
  const takes = [take(fileOf('a.csv'), null), take(fileOf('b.csv'), null)];
  checks.get('b.csv')!.resolve(factsOf('b'));
  await takes[1];
  // The late answer for a.csv finds b.csv held, so it must change neither `checked` nor `busy`.
  checks.get('a.csv')!.resolve(factsOf('a'));
  await takes[0];
  expect(state()).toMatchObject({ fileName: 'b.csv', checked: { import_id: 'b' }, busy: false });

  // 2000 bytes exceed the limit of 1 KB, so the file is refused before any request. Its name is
  // still shown, and the facts of b.csv are cleared so that they cannot be imported under it.
  await take(fileOf('big.csv', 2000), 1);
  expect(state()).toMatchObject({ fileName: 'big.csv', checked: null });
  expect(state().why).toContain('最多只能匯入');
  expect(checks.has('big.csv')).toBe(false);

  const failed = take(fileOf('c.csv'), null);
  checks.get('c.csv')!.reject(new TypeError('Failed to fetch'));
  await failed;
  expect(state()).toMatchObject({ why: '無法檢查這個檔案，請再試一次。', busy: false });
  await take(null, null);
  expect(state()).toMatchObject({ fileName: '', why: '' });
});

test('a file that is dropped while the import of another one starts is kept', async () => {
  const { state, checks, starts, told, settings } = openImport();
  const taken = state().take(fileOf('a.csv'), null);
  checks.get('a.csv')!.resolve(factsOf('a'));
  await taken;
  expect(mayStartImport(state())).toBe(true);

  const failed = state().startImport(settings());
  // `startImport` calls `start` before its first await, so the entry already exists here.
  starts[0]!.reject(new NoResponseError());
  await failed;
  // The checked facts stay after a failed start, so the same file can be started again without
  // another check.
  expect(state()).toMatchObject({ why: START_UNSURE, checked: { import_id: 'a' } });

  const started = state().startImport(settings());
  // Returns at once because `running` is already true, which is why `starts` ends with two entries
  // and not three.
  await state().startImport(settings());
  const next = state().take(fileOf('b.csv'), null);
  // b.csv has no known column, so `mayStartImport` stays false even after `running` has ended.
  checks.get('b.csv')!.resolve(factsOf('b', []));
  await next;
  starts[1]!.resolve();
  await started;
  expect(starts.map(({ id }) => id)).toEqual(['a', 'a']);
  // The finished start clears the selection only if its own file is still held. Here b.csv has
  // replaced it and must survive.
  expect(state()).toMatchObject({ fileName: 'b.csv', started: true, running: false });
  expect([told(), mayStartImport(state())]).toEqual([1, false]);
});

test('the row count and the size limit are read once', async () => {
  const { getState } = createTableTransferStore();
  let reads = 0;
  const read = () => Promise.resolve({ count: ++reads, import_max_kb: null });
  getState().open(read);
  // A second read would make the count 2.
  getState().open(read);
  await expect.poll(() => getState().info).toEqual({ count: 1, import_max_kb: null });
  expect(reads).toBe(1);
});
