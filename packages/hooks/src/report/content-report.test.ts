/*
 * Drives the report store with a stubbed sender and checks which of four submits reach it.
 */
import { expect, test, vi } from 'vitest';
import { createContentReport, type SendContentReport } from './content-report';

test('a report is sent with a reason, and only one at a time', async () => {
  const send = vi.fn<SendContentReport>(async () => ({ kind: 'already', words: '還在處理。' }));
  const { store, setReason, submit } = createContentReport(send);
  await submit();
  expect(send).not.toHaveBeenCalled();
  setReason('rights');
  // The first call sets `sending` before it awaits, so the second returns at once. The later one
  // finds `done`.
  await Promise.all([submit(), submit()]);
  await submit();
  expect(send.mock.calls).toEqual([[{ reason: 'rights', note: '' }]]);
  expect(store.getState()).toMatchObject({ phase: 'done', words: '還在處理。' });
});
