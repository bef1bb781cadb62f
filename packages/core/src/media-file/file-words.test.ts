/*
 * Pins the byte counts at which the shown unit changes, and how a file name is read from an
 * address.
 */
import { expect, test } from 'vitest';
import { fileNameOfAddress, formatFileSize } from './file-words';

test('a size is shown in a suitable unit, and the name of a file is read from its address', () => {
  expect([1023, 1024, 1048575, 1048576].map(formatFileSize)).toEqual([
    '1023 B',
    '1.0 KB',
    '1024.0 KB',
    '1.0 MB',
  ]);
  expect(fileNameOfAddress('https://files.example/a/%E5%A0%B1%E5%91%8A.pdf?sig=a/b#c')).toBe('報告.pdf');
  // `%.t` is no valid escape, so `decodeURIComponent` throws and the raw name is returned.
  expect(fileNameOfAddress('/files/100%.txt')).toBe('100%.txt');
  expect(fileNameOfAddress('https://files.example')).toBe('檔案');
  expect(fileNameOfAddress('https://files.example/a/')).toBe('檔案');
});
