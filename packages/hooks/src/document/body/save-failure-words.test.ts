/*
 * Checks which message saveLineOf picks when several facts hold at once. Each case spreads its
 * facts over NOTHING, so whatever it leaves out counts as no failure.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { OfflineError } from '@velmora/core/http/request-failures';
import { expect, test } from 'vitest';
import { BODY_READ_FAILED, CUT_OFF, PAGE_SAVE_FAILED, saveLineOf } from './save-failure-words';

const failed = (status: number, message?: string) => ({ error: new HttpError(status, '', { message }) });
const NOTHING = { body: null, title: null, read: null, isCutOff: false, isCreatedLate: false };

// A refusal wins over the lost connection, as the 422 row shows. The 503 rows can be tried again,
// so they fall through to the later checks.
test.each([
  ['the end of the sign-in', { body: failed(401) }, '登入已經結束。'],
  ["the site's reason", { body: failed(422, '內容太長。'), isCutOff: true }, '內容太長。'],
  ['a lock, if the site gives no reason', { body: failed(403) }, '頁面已鎖定或移除，或你已沒有編輯權限。'],
  ['the lost connection before a failed read', { read: failed(503), isCutOff: true }, CUT_OFF],
  ['the failed read before an unsent title', { read: failed(503), title: failed(503) }, BODY_READ_FAILED],
  ['a save that is repeated', { body: failed(503) }, PAGE_SAVE_FAILED],
])('the line below the title tells of %s', (_what, facts, words) => {
  // Only a part is compared, because a refused body puts EDITS_REFUSED before the reason.
  expect(saveLineOf({ ...NOTHING, ...facts })).toContain(words);
});

test('after a long gap of the connection, no line tells of a failure while the words from before are being sent', () => {
  const unsent = { error: new OfflineError() };
  expect(saveLineOf({ ...NOTHING, body: unsent, title: unsent, isCutOff: true })).toBe(CUT_OFF);
  // An OfflineError does not count as failed, so once isCutOff is false there is no line.
  expect(saveLineOf({ ...NOTHING, body: unsent, title: unsent })).toBeNull();
});
