/*
 * Checks on a test database that `waitForLocalRows` keeps waiting for a row whose required
 * attachments are still absent.
 */
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { expect, onTestFinished, test } from 'vitest';
import { type AwaitedRow, waitForLocalRows } from './wait-for-local-rows';

test('a row that needs its attachments only counts as arrived when they were synced too', async () => {
  const database = await createTestStore().openLocal();
  onTestFinished(() => database.close());
  const { signal } = new AbortController();
  const wait = (...rows: AwaitedRow[]) => waitForLocalRows(database, rows, 'ai_messages', signal);
  const reply = { id: 'reply', needsAttachments: false };
  let whole = false;
  const both = wait({ id: 'prompt', needsAttachments: true }, reply).then(() => (whole = true));
  const replyAlone = wait(reply);

  // The prompt has no metadata yet, so only the wait for the reply can end.
  await fillSynced(database, 'ai_messages', [{ id: 'prompt' }, { id: 'reply' }]);
  await replyAlone;
  expect(whole).toBe(false);

  // Filling the same id again changes the table, which makes the pending wait look once more.
  await fillSynced(database, 'ai_messages', [{ id: 'prompt', metadata: '{"files":[{"id":1}]}' }]);
  await both;
});
