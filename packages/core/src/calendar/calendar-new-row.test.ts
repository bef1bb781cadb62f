/*
 * Checks the reason given for a disabled button in three states of reading and connection.
 */
import { expect, test } from 'vitest';
import { OFFLINE_READ_ONLY_WORDS } from '../platform/offline-words';
import { calendarNewRow } from './calendar-new-row';

test.each([
  { isKnown: true, isOnline: true, tip: '沒有可以新增資料的行事曆。' },
  { isKnown: false, isOnline: true, tip: '讀取中…' },
  { isKnown: false, isOnline: false, tip: OFFLINE_READ_ONLY_WORDS },
])('the button 新增資料 says「$tip」', ({ tip, ...known }) => {
  // Without views no row can be made, so only `isKnown` and `isOnline` decide the text.
  expect(calendarNewRow({ views: [], tables: [], rowState: 'rows', ...known }).blockedBy).toBe(tip);
});
