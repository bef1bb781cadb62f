/*
 * Runs each message through the table flattening and compares the whole resulting string, line
 * breaks included.
 */
import { expect, it } from 'vitest';
import { tablesAsWords } from './tables-as-words';

// The last case has no separator row, so its pipes must stay.
it.each([
  [
    '報價如下：\n| 品名 | 金額 |\n| --- | --: |\n| 層架 | 1,200 |\n|  | 30<br>50 |\n\n謝謝',
    '報價如下：\n品名 金額\n層架 1,200\n30 50\n\n謝謝',
  ],
  ['a | b\n--- | ---\n1 | 2', 'a b\n1 2'],
  ['| --- | --- |\n| 牛奶 | 2 |', '牛奶 2'],
  ['| 品名 | 數量 | | --- | --- | | 牛奶 | 2 |', '品名 數量 牛奶 2'],
  ['一樓 3,000 元\v二樓 2,500 元', '一樓 3,000 元\n二樓 2,500 元'],
  ['週一 | 週二\n10:00 | 11:00', '週一 | 週二\n10:00 | 11:00'],
])('shows %j as text', (text, words) => expect(tablesAsWords(text)).toBe(words));
