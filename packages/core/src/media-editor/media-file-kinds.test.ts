/*
 * Checks the rules that decide what happens to a picked file: which kind it is, whether it is
 * uploaded unchanged, how large it may be and what a converted copy is called. The files are plain
 * objects with only the fields that the rules read, so no real file content is needed.
 */
import { expect, test } from 'vitest';
import { isHeicFile, isImageFile } from '../media-file/picture-file-kinds';
import { formatFileSize, mostBytesFor, tooLargeWordsFor } from './asset/asset-upload-limits';
import {
  convertedName,
  isSvgAddress,
  isSvgSourceFile,
  splitUploadPicks,
  svgFileNameOf,
  takesUploadAsIs,
} from './media-file-kinds';

test('the type decides the kind of a file, and its name is only used if there is no type', () => {
  const kinds = (name: string, type: string) => [isHeicFile({ name, type }), isImageFile({ name, type })];
  expect(kinds('IMG_1.HEIC', '')).toEqual([true, true]);
  expect(kinds('photo', 'image/HEIC')).toEqual([true, true]);
  // A general type is still a type, so the ending .heic is not looked at.
  expect(kinds('IMG_1.heic', 'application/octet-stream')).toEqual([false, false]);
  expect(kinds('a.png', 'image/png')).toEqual([false, true]);

  // Here either the name or the type is enough, unlike in the checks above. A name without a dot,
  // such as "pdf", has no ending to match.
  expect(isSvgSourceFile({ name: 'logo.AI', type: 'application/postscript' })).toBe(true);
  expect(isSvgSourceFile({ name: 'deck', type: 'application/pdf' })).toBe(true);
  expect(isSvgSourceFile({ name: 'pdf', type: '' })).toBe(false);
});

test('only pictures and clips are uploaded, in the order in which they were picked', () => {
  const file = (name: string, type = '') => ({ name, type });
  const { pictures, clips, others } = splitUploadPicks([
    file('b.png', 'image/png'),
    file('c.mp4', 'video/mp4'),
    file('d.txt', 'text/plain'),
    file('a.heif'),
    file('e.ai'),
  ]);
  // `a.heif` has no type and is recognised by its name. `e.ai` is listed as a picture because the
  // site converts it to SVG.
  expect(pictures.map(({ name }) => name)).toEqual(['b.png', 'a.heif', 'e.ai']);
  expect(clips.map(({ name }) => name)).toEqual(['c.mp4']);
  expect(others.map(({ name }) => name)).toEqual(['d.txt']);
});

test('an SVG is recognised by the path of its address or by the type in a data URL', () => {
  for (const svg of [
    'https://a.example/x.SVG?v=1',
    '/x.svg#a',
    'data:image/svg+xml;base64,PHN2',
    'DATA:image/svg+xml,x',
  ]) {
    expect(isSvgAddress(svg), svg).toBe(true);
  }
  // The ending must close the path, a data URL counts only by its type, and the query is cut off
  // before the check.
  for (const other of ['/x.svgz', 'data:image/png;base64,x.svg', '/x.png?from=a.svg']) {
    expect(isSvgAddress(other), other).toBe(false);
  }
});

test('a converted file gets the ending of its new type', () => {
  // In ".ai" nothing is left before the dot, so the name "file" is used.
  expect(['deck.pdf', 'a.b.ai', '.ai', 'plan'].map(svgFileNameOf)).toEqual([
    'deck.svg',
    'a.b.svg',
    'file.svg',
    'plan.svg',
  ]);
  expect(convertedName('photo.JPEG', 'png')).toBe('photo.png');
  // Only the endings png, jpg and jpeg are removed, so .webp stays in the name.
  expect(convertedName('photo.webp', 'jpeg')).toBe('photo.webp.jpg');
});

test('small pictures, SVGs, GIFs and WebPs are uploaded unchanged', () => {
  // The limit of 2 * 1024 * 1024 = 2097152 bytes is itself still allowed.
  expect(takesUploadAsIs({ type: 'image/png', size: 2097152 })).toBe(true);
  expect(takesUploadAsIs({ type: 'image/png', size: 2097153 })).toBe(false);
  // These are far above the limit and pass by their type alone.
  expect(takesUploadAsIs({ type: 'image/svg+xml', size: 9e6 })).toBe(true);
  expect(takesUploadAsIs({ type: 'image/gif', size: 9e6 })).toBe(true);
  expect(takesUploadAsIs({ type: 'image/webp', size: 9e6 })).toBe(true);
});

test('a picture may have 50 MB and any other file 200 MB, and a size is shown in a suitable unit', () => {
  expect([mostBytesFor('image'), mostBytesFor('video')]).toEqual([52428800, 209715200]);
  expect([tooLargeWordsFor('image'), tooLargeWordsFor('file')]).toEqual([
    '圖片最大 50 MB。',
    '檔案最大 200 MB。',
  ]);
  // 1048575 bytes are one short of a megabyte, so they stay in KB, and 1023.999 is rounded to
  // 1024.0.
  expect([1023, 1024, 1048575, 1048576].map(formatFileSize)).toEqual([
    '1023 B',
    '1.0 KB',
    '1024.0 KB',
    '1.00 MB',
  ]);
});
