import { expect, test } from 'vitest';
import { HttpError } from '../../http/http-client';
import {
  EDIT_REFUSED,
  SAVE_FAILED,
  tableEditBodyOf,
  tableEditSaveBlocked,
  tableEditSaveShown,
  tableSaveErrorLine,
  type TableEditPart,
} from './table-edit-save';

const part = (marks: string, piece = {}): TableEditPart => ({
  editable: () => marks.includes('e'),
  changed: () => marks.includes('c'),
  piece: () => piece,
  ...(marks.includes('i') && { incomplete: () => true }),
});

test('a save carries what the reader may change and did', () => {
  const parts = [
    part('ec', { name: '新名', title_label: '一' }),
    part('ec', { title_label: '二' }),
    part('e', { content_label: '三' }),
    part('ci', { content_label: '四' }),
  ];
  expect(tableEditBodyOf(parts)).toEqual({ name: '新名', title_label: '二' });
  expect([tableEditSaveShown(parts), tableEditSaveBlocked(parts)]).toEqual([true, false]);
  expect(tableEditSaveBlocked([...parts, part('ei')])).toBe(true);
  expect([tableEditSaveShown([part('c')]), tableEditBodyOf([part('c')])]).toEqual([false, {}]);
});

test.each([
  [422, { errors: { name: ['請輸入名稱。', '二'], fields: ['三'] } }, true, '請輸入名稱。'],
  [403, null, true, EDIT_REFUSED],
  [403, null, false, SAVE_FAILED],
  [500, { message: '內部錯誤' }, true, SAVE_FAILED],
])('a save that fails with %i %j reads so', (status, data, isEdit, line) => {
  expect(tableSaveErrorLine(new HttpError(status, '', data), isEdit)).toBe(line);
  expect(tableSaveErrorLine(new TypeError('Failed to fetch'), isEdit)).toBe(SAVE_FAILED);
});
