/*
 * Checks how history records are read, put into words and requested. Most records are parsed by
 * the real shape first, so the functions for words get the same defaults as with a response. The
 * requests run against a fake client that notes each path and body.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import type { HttpClient } from '../http/http-client';
import { historyRecordShape, recordIsTrue, recordText, recordWords } from './history-record';
import { recordMadeBy, recordRestoredFrom, recordWho } from './history-record-words';
import type { ViewRef } from '../table-view/view-ref';
import { historyRequestsOver } from './history-requests';

/**
 * Parsing fills in the missing keys, so a case names only what matters to it.
 */
const recordWith = (more: object) => v.parse(historyRecordShape, { id: 1, ...more });
const [lin, chen] = [{ name: '林' }, { name: '陳' }];

test.each([
  { record: { starting: true, person: lin }, who: '起點', madeBy: '' },
  { record: { people: [lin, chen], person: lin, workflow: chen }, who: '林、陳', madeBy: '工作流：陳' },
  { record: { people: [chen], person: lin, agent: lin, workflow: chen }, who: '林', madeBy: 'AI Agent：林' },
  { record: {}, who: '', madeBy: '' },
])('a history record shows "$who" and "$madeBy"', ({ record, who, madeBy }) => {
  expect([recordWho(recordWith(record)), recordMadeBy(recordWith(record))]).toEqual([who, madeBy]);
});

test("a record that was made by a restore names the time of the restored version, in the device's time zone", () => {
  const restored = recordWith({ id: 2, restored_from: 1 });
  // Month 6 is July. The date is built in local time and shown in local time again, so the test
  // passes in any time zone.
  const source = recordWith({ created_at: new Date(2026, 6, 5, 0, 7).toISOString() });
  expect(recordRestoredFrom(restored, [source])).toBe('從 7/5 00:07 的版本還原');
  expect(recordRestoredFrom(restored, [])).toBe('從一筆已經刪除的版本還原');
});

test('content in an older form counts as empty', () => {
  // `on` is 1, which is truthy but not `true`, so it does not count.
  const record = { content: { name: 3, tools: ['a', 1, 'b'], on: 1 } };
  expect([
    recordText(record, 'name'),
    recordWords(record, 'tools'),
    recordWords(record, 'name'),
    recordIsTrue(record, 'on'),
  ]).toEqual(['', ['a', 'b'], [], false]);
});

test.each<{ through: ViewRef | null; keys: object; search: string }>([
  { through: null, keys: {}, search: '' },
  {
    through: { kind: 'board', id: 'a b' },
    keys: { view_kind: 'board', view_id: 'a b' },
    search: '?view_kind=board&view_id=a+b',
  },
])('the requests for a record and its restore with the view $through', async ({ through, keys, search }) => {
  const sent: unknown[] = [];
  const json: HttpClient['json'] = async (path, options) => {
    sent.push([path, options?.json]);
    // One object answers both requests: the record is read from `data`, the restore from `record`
    // and `body`. It has no `skipped`, which is why the restore must fill in an empty list.
    return { data: { id: 1, content: {}, gone_fields: 2 }, record: null, body: 'kept' };
  };
  const requests = historyRequestsOver({ json } as HttpClient, () => through);
  // The slash in the id must be encoded as %2F, or it would split the path into another segment.
  expect(await requests.record('/rows/1', 'a/b')).toMatchObject({ gone_fields: 2 });
  expect(await requests.restore('/rows/1', '5')).toMatchObject({ skipped: [], body: 'kept' });
  // The view travels in the query of the GET but in the body of the POST. Without a view, the path
  // gets no "?" and the body is an empty object.
  expect(sent).toEqual([
    [`/rows/1/history/a%2Fb${search}`, undefined],
    ['/rows/1/history/5/restore', keys],
  ]);
});
