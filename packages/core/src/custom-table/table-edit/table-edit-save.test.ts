/*
 * Checks which message a person sees after a failed save, by status, response body and whether a
 * table was being changed or made.
 */
import { expect, test } from 'vitest';
import { OFFLINE_WORDS } from '../../http/failure-lines';
import { HttpError } from '../../http/http-client';
import { OfflineError } from '../../http/request-failures';
import { EDIT_REFUSED, EDITED_GONE, SAVE_FAILED, tableSaveErrorLine } from './table-edit-save';

test.each([
  [422, { errors: { name: ['請輸入名稱。', '二'], fields: ['三'] } }, true, '請輸入名稱。'],
  [403, null, true, EDIT_REFUSED],
  [403, null, false, SAVE_FAILED],
  [404, null, true, EDITED_GONE],
  [500, { message: '內部錯誤' }, true, SAVE_FAILED],
])('the message for a save that fails with %i %j', (status, data, isEdit, line) => {
  // The 422 case shows only the first sentence of the first field. A 403 is explained only for a
  // change.
  expect(tableSaveErrorLine(new HttpError(status, '', data), isEdit)).toBe(line);
  // This error carries no HTTP status, so the general message is used.
  expect(tableSaveErrorLine(new TypeError('Failed to fetch'), isEdit)).toBe(SAVE_FAILED);
  expect(tableSaveErrorLine(new OfflineError(), isEdit)).toBe(OFFLINE_WORDS);
});
